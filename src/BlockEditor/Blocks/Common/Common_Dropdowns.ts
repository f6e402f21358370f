/** Drop-downs of the common blocks, and what the lines' own drop-down modules share. */
import { drivesRobot } from '../../../lines';
import { dropdownOf } from '../defineBlocks';
import { arrows, dibbitOptions, options } from '../options';

/** @public */
export const { up: UP_TRIANGLE, down: DOWN_TRIANGLE, left: LEFT_TRIANGLE, right: RIGHT_TRIANGLE } = arrows;

/** Colours of text and drawings. */
export const colorNames = dropdownOf(drivesRobot ? dibbitOptions.textColor : options.textColor);

export const screenColors = dropdownOf(options.screenColor);
export const printPrecisions = dropdownOf(options.printPrecision);
export const mathFunctions = dropdownOf(options.mathFunction);
export const logicOperators = dropdownOf(options.logic);
export const conversionTypes = dropdownOf(options.conversion);
export const truthValues = dropdownOf(options.truth);
export const tableDirections = dropdownOf(options.tableDirection);
