import { i18n } from '../i18n';

/** Arrows stand on blocks for the buttons of a controller. Voices leave them out or name the sign. */
const arrows: Record<string, string> = {
  '▲': 'up',
  '▼': 'down',
  '◀': 'left',
  '▶': 'right',
};

/** The text with words in place of arrows. */
export const correctFieldStrings = (text: string): string =>
  text.replace(/[▲▼◀▶]/g, (arrow) => ` ${i18n.t(`blockeditor:com_controller_${arrows[arrow]}_tts`)} `);
