/** Drop-downs of the common blocks, and what the lines' own drop-down modules share. */
import { targetIsDibbit } from '../../../targetPlatform';
import { dropdownOf } from '../defineBlocks';
import { dibbitOptions, options } from '../options';

/** Arrows as labels. Speech reads exactly these signs as the words for up, down, left and right. */
export const UP_TRIANGLE = '▲';
export const DOWN_TRIANGLE = '▼';
export const LEFT_TRIANGLE = '◀';
export const RIGHT_TRIANGLE = '▶';

/** Colours of text and drawings. */
export const colorNames = dropdownOf(targetIsDibbit ? dibbitOptions.textColor : options.textColor);

export const printPrecisions = dropdownOf(options.printPrecision);
export const mathFunctions = dropdownOf(options.mathFunction);
export const logicOperators = dropdownOf(options.logic);
export const conversionTypes = dropdownOf(options.conversion);
export const truthValues = dropdownOf(options.truth);
export const tableDirections = dropdownOf(options.tableDirection);
