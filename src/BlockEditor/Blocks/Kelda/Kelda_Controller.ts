/** The screen and the rumble motor of a handheld controller. */
import { precision, printableButColors } from '../Common/printing';
import { defineLineBlocks } from '../Controllers/controllerSet';
import { cursorPlace } from '../Controllers/looks';
import { keldaOptions } from '../controllerOptions';
import { type BlockRow, choice, dropdown, nextRowToggle, numberInput, row } from '../defineBlocks';
import { precisionVariable } from '../developerVariables';
import { Kelda_Dropdowns, keldaPrintTargets } from './Kelda_Dropdowns';

const { statement } = row;
/**
 * One argument shared by all the rows below, so the field is named CONTROLLER in each.
 * withPrecision reads it by that name.
 */
const controller = dropdown('CONTROLLER', Kelda_Dropdowns.controllerList);

/** Each controller prints numbers with a precision of its own. */
const withPrecision = (each: BlockRow): BlockRow => ({
  ...each,
  // Keeps the print target whose second entry, the stored name, equals the block's CONTROLLER
  // field. A block set to the second of two controllers thus asks for that one's variable alone.
  // If no target has the name, the list is empty and no variable is asked for.
  ownVariables: (block) =>
    keldaPrintTargets(false)
      .filter(([, name]) => name === block.getFieldValue('CONTROLLER'))
      .map((target) => precisionVariable(target)),
});

/**
 * Printing and setting the precision both go through withPrecision, because both depend on the
 * chosen controller's precision variable. The cursor, clearing and rumble rows do without it.
 */
export function createControllerBlocks(): void {
  defineLineBlocks('kelda', 'controller', [
    withPrecision(statement('controller_print', printableButColors, controller, nextRowToggle)),
    statement('controller_set_cursor', ...cursorPlace, controller),
    statement('controller_cursor_next_row', controller),
    withPrecision(statement('controller_set_print_precision', precision, controller)),
    statement('controller_clear_all_rows', controller),
    statement('controller_clear_row', numberInput('ROW'), controller),
    statement('looks_controller_play_rumble', choice('PATTERN', keldaOptions.rumble), controller),
  ]);
}
