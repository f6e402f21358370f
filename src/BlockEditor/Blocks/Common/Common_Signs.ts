/** Operator signs as pictures. The arithmetic and comparison blocks of every line take their drop-downs from here. */
import { i18n } from '../../../i18n';
import type { OptionLabel } from '../../BlockEditorAccess';
import type { DropdownBuilder } from '../defineBlocks';
import { operators } from '../options';
import { uiPictures } from '../pictures';

/** Where people read from right to left, the signs point the other way. The stored sign stays. */
const mirrored: Record<string, string> = {
  'math-less-than': 'math-greater-than',
  'math-greater-than': 'math-less-than',
  'math-less-than-or-equal-to': 'math-greater-than-or-equal-to',
  'math-greater-than-or-equal-to': 'math-less-than-or-equal-to',
};

export function getMathImageOption(
  name: string,
  alt: string,
  themeSuffix: string,
): Exclude<OptionLabel, string> {
  const picture = i18n.dir() === 'rtl' ? (mirrored[name] ?? name) : name;
  return { src: signPicture(picture, themeSuffix), alt, width: 18, height: 18 };
}

/** Dark signs stand on the light blocks of the high-contrast theme. */
export const signPicture = (name: string, themeSuffix: string): string =>
  `${uiPictures}block_dropdowns/${name}-${themeSuffix === '_DARK' ? 'hc' : 'default'}.svg`;

const signs =
  (
    choices: readonly (typeof operators.comparison | typeof operators.arithmetic)[number][],
  ): DropdownBuilder =>
  (name, themeSuffix) => ({
    type: 'field_dropdown',
    name,
    options: choices.map(({ picture, alt, value }) => [getMathImageOption(picture, alt, themeSuffix), value]),
  });

const [equal, ...unequal] = operators.comparison;

export const selectedMathImage = signs(operators.arithmetic);
export const selectedComparisonImage = signs(unequal);
export const selectedComparisonImageExt = signs([equal, ...unequal]);
