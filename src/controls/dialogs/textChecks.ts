import { i18n } from '../../i18n';
import type { TextCheck } from './bodies';

export const anyText: TextCheck = () => null;
export const notBlank: TextCheck = (text) => (text.trim() === '' ? i18n.t('Name Required') : null);

/** The text must be another than the one that the field started with. */
export const changedFrom =
  (start: string): TextCheck =>
  (text) =>
    text === start ? '' : notBlank(text);

/** Text that may stand inside a number while it is typed, but not at its end. */
export const endsWithMiddleCharacter = (text: string): boolean => /[.e]$/.test(text);
/** Words may end as they like. */
export const finishedNumber: TextCheck = (text) =>
  /^[-+]?[\d.]+e?$/.test(text.trim()) && endsWithMiddleCharacter(text) ? '' : null;

/** A check made of several: the first that refuses the text has its say. */
export const allOf =
  (checks: readonly ((text: string) => string | null | undefined)[]): TextCheck =>
  (text) => {
    for (const check of checks) {
      const complaint = check(text);
      if (typeof complaint === 'string') return complaint;
    }
    return null;
  };
