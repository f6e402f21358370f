/**
 * The library draws every field from left to right. Words that are written from right to left would change places with
 * numbers, names and signs beside them, and with what is typed: such words are set apart, in the direction they begin with.
 */
import { Blockly } from '../library';

/** Hebrew, Arabic and their neighbours. */
const writtenFromRight = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const [startApart, endApart] = ['\u2068', '\u2069'];

export const inOwnDirection = (words: string): string =>
  writtenFromRight.test(words) ? startApart + words + endApart : words;

const field = Blockly.Field.prototype as unknown as { getDisplayText_(): string };
const { getDisplayText_: getDisplayText } = field;
field.getDisplayText_ = function () {
  return inOwnDirection(getDisplayText.call(this));
};
