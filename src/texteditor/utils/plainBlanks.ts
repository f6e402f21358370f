import type { TextLanguage } from '../../lines/types';
import { indentUnits } from './placeCommand';
import { remarks, strings } from './quoted';

/** PDFs and office programs also end lines with these. */
const lineEnds = /[\v\f\u0085\u2028\u2029]/g;
/** Chinese texts have a wide blank. All others look like the ordinary one. */
const blanks = /(?!\u3000)\p{Zs}/gu;

/** They join letters or pictures, or choose their shape. Between ordinary letters they do nothing. */
const joiners = String.raw`\u034f\u180b-\u180f\u200c\u200d\ufe00-\ufe0f`;
const lostJoiners = new RegExp(`(?<=[\\0-\\x7f])[${joiners}]+(?=[\\0-\\x7f])`, 'g');
/** Signs that nobody sees, such as a soft hyphen or a mark for the direction of words. Flags are made of the last ones. */
const unseen = new RegExp(
  String.raw`(?![${joiners}\u{e0020}-\u{e01ef}])\p{Default_Ignorable_Code_Point}|(?![\t\n\r])\p{Cc}`,
  'gu',
);

/** In code no sign takes another shape. Office programs write these for a blank, a minus and the marks around a text. */
const plainSigns: Record<string, string> = { '\u3000': ' ', '–': '-', '—': '-', '−': '-' };
const special = [
  `(?<sign>[${joiners}${Object.keys(plainSigns).join('')}])`,
  '[“”„‟](?<double>[^“”„‟"\\n]*)[“”‟]',
  // An apostrophe stands between letters.
  "[‘’‚‛](?<single>(?:(?<=\\p{L})’(?=\\p{L})|[^‘’‚‛'\\n])*)[‘’‛](?!\\p{L})",
].join('|');
const hasSpecial = new RegExp(special, 'u');
const specialOrQuoted = {
  python: new RegExp(`${remarks.python}|${strings.python}|${special}`, 'gu'),
  cpp: new RegExp(`${remarks.cpp}|${strings.cpp}|${special}`, 'gu'),
};

/** Words in a row outside of marks are none of a program, though somebody may be about to make a text or a remark of them. */
const isForPeople = (line: string) =>
  !/[=([{<>]|:\s*$/.test(line) &&
  /([\p{L}’']+ ){2}\p{L}|\p{Lo}{4}/u.test(line.replace(/[“„][^“”]*[“”]|‘[^’]*’/g, '“”'));

/**
 * Some keyboards, pages and files bring signs that look like a blank, or like nothing, and are refused by the language, or make a
 * word another one: the line looks right, and fails. Python also refuses a tab beside the blanks with which the editor begins the
 * next line. `before` answers what stands before the text, which may go on with a string.
 */
export function plainBlanks(text: string, language: TextLanguage, before = () => ''): string {
  const plain = text
    .replace(lineEnds, '\n')
    .replace(blanks, ' ')
    .replace(unseen, '')
    .replace(lostJoiners, '')
    .replace(/^[ \t]+/gm, (indent) => indent.replaceAll('\t', indentUnits[language]));
  if (!hasSpecial.test(plain)) return plain;
  const place = before();
  const whole = place + plain;
  const lineAt = (at: number) => whole.slice(whole.lastIndexOf('\n', at - 1) + 1).split('\n', 1)[0]!;
  const inCode = (found: string, ...more: unknown[]) => {
    const [at, , { sign, double, single }] = more.slice(-3) as [number, string, Record<string, string>];
    if (at < place.length || (found !== '\u3000' && isForPeople(lineAt(at)))) return found;
    if (double !== undefined) return `"${double}"`;
    if (single !== undefined) return `'${single}'`;
    return sign === undefined ? found : (plainSigns[sign] ?? '');
  };
  return whole.replace(specialOrQuoted[language], inCode).slice(place.length);
}
