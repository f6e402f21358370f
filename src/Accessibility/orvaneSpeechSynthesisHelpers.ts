import { i18n } from '../i18n';

/** Arrows stand on blocks for the buttons of a controller. Voices leave them out or name the sign. */
const arrows: Record<string, string> = {
  '▲': 'up',
  '▼': 'down',
  '◀': 'left',
  '▶': 'right',
};

/** Every voice says "times" in its own language for the one, and "asterisk" for the other. */
const mathSigns: Record<string, string> = { '*': '×', '/': '÷', '-': '−' };

/** The text of a block's field as voices say it best. */
export const correctFieldStrings = (text: string): string =>
  mathSigns[text] ??
  text.replace(/[▲▼◀▶]/g, (arrow) => ` ${i18n.t(`blockeditor:com_controller_${arrows[arrow]}_tts`)} `);
