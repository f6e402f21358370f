/** Mibo's own screen and light blocks. Those ending in "_new" have a choice of where they print. */
import { currentLine } from '../../../lines';
import { precision, printable } from '../Common/printing';
import { defineLineBlocks, withText } from '../Controllers/controllerSet';
import { canShowConsoleOption } from '../Controllers/dropdowns';
import { cursorPlace, fontRow, penRows } from '../Controllers/looks';
import { miboOptions } from '../controllerOptions';
import { type BlockRow, choice, dropdown, nextRowToggleOf, numberInput, row } from '../defineBlocks';
import { type DeveloperVariable, precisionVariable } from '../developerVariables';
import { Mibo_Dropdowns as lists, miboPrintTargets } from './Mibo_Dropdowns';
import { colorSensor, touchLED } from './Mibo_Sensing';

const { statement } = row;

/**
 * A line that is only virtual has a single precision variable for its screen. Otherwise there is
 * one for each print target, and on the second generation the console is among them.
 */
export const getPrintPrecisionVars = (): DeveloperVariable[] =>
  currentLine.virtualOnly
    ? [{ name: 'screen_precision', type: '' }]
    : miboPrintTargets(true).map((target) => precisionVariable(target));

/**
 * Hands over the function itself, so the targets are worked out when the variables are asked for
 * and not when the block is defined. Unlike Kelda's controller blocks, it does not look at the
 * block's chosen target.
 */
const withPrecision = (each: BlockRow): BlockRow => ({ ...each, developerVariables: getPrintPrecisionVars });

export function createLooksBlocks(): void {
  // Read once for this registration and kept by the target drop-down. The generation is still
  // checked whenever the list is built, so allowConsole alone does not bring the console in.
  const allowConsole = canShowConsoleOption();
  const target = dropdown('TARGET', (name) => lists.printTargetDropdown(name, allowConsole));
  // Leaves out the second argument, so the console is not offered. It serves the blocks that go to
  // a given place: setting the cursor and clearing one row.
  const brainOnly = dropdown('TARGET', (name) => lists.printTargetDropdown(name));
  const nextRow = nextRowToggleOf('mibo');
  const light = choice('STATE', miboOptions.onOff);
  // The light rows for the touch LED and the colour sensor share one STATE choice and the same
  // wording, and differ only in type and device. In the texts, %1 is the device and %2 the value.
  defineLineBlocks('mibo', 'looks', [
    withText(
      '🎨 %1 set color %2',
      statement('looks_touchled_color', touchLED, dropdown('color', lists.colorNames)),
    ),
    withText('%1 set hue %2', statement('looks_touchled_hue', touchLED, numberInput('color'))),
    withText('set %1 light to %2', statement('looks_touchled_light', touchLED, light)),
    withText('%1 off', statement('looks_touchled_off', touchLED)),
    withText('set %1 light to %2', statement('looks_lightstate', colorSensor, light)),
    ...penRows(target),
  ]);
  // Most actions come as a pair: the plain type has no TARGET field, and the "_new" one has it.
  // Both types must stay registered with their own fields, as they are separate blocks. The print
  // and precision rows go through withPrecision in both forms, because they depend on the
  // precision variables.
  defineLineBlocks('mibo', 'console', [
    withPrecision(statement('looks_print', printable, nextRow)),
    statement('looks_set_cursor', ...cursorPlace),
    withPrecision(statement('looks_set_print_precision', precision)),
    statement('looks_clear_all_rows'),
    statement('looks_clear_row', numberInput('ROW')),
    statement('looks_next_row'),
    withPrecision(statement('looks_print_new', printable, target, nextRow)),
    statement('looks_set_cursor_new', ...cursorPlace, brainOnly),
    statement('looks_next_row_new', target),
    withPrecision(statement('looks_set_print_precision_new', precision, target)),
    statement('looks_clear_all_rows_new', target),
    statement('looks_clear_row_new', numberInput('ROW'), brainOnly),
    fontRow,
  ]);
}
