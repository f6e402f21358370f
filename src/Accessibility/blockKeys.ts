import { MODALCONTROL } from '../controls/dialogs';
import { ok } from '../controls/dialogs/buttons';
import { i18n } from '../i18n';
import { describeKeys } from '../keyCombinations';

/** Keys that the block editor answers while it has the keyboard. */
const keysOf = {
  take: 'Mod+B',
  menu: 'Mod+Enter',
};

/** How a block is taken with them. */
export const takingByKeys = (): string => i18n.t('blockKeys.take', { take: describeKeys(keysOf.take) });

const steps = ['take', 'place', 'program', 'change', 'move'];

/** Tells how a program is built without a mouse. */
export function showBlockKeys(): void {
  const keys = { take: describeKeys(keysOf.take), menu: describeKeys(keysOf.menu) };
  MODALCONTROL.renderPrompt({
    title: i18n.t('Blocks with the keyboard'),
    body: { view: 'lines', lines: steps.map((step) => i18n.t(`blockKeys.${step}`, keys)), isList: true },
    buttons: [ok()],
    closeOnClick: true,
  });
}
