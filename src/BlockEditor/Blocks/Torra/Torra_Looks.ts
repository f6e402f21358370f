/** Torra's own screen blocks. Those ending in "_virtual" have no choice of where they print. */
import { precision, printableButColors } from '../Common/printing';
import { defineLineBlocks } from '../Controllers/controllerSet';
import { canShowConsoleOption } from '../Controllers/dropdowns';
import { cursorPlace, fontRow, penRows } from '../Controllers/looks';
import { type BlockRow, dropdown, nextRowToggleOf, numberInput, row } from '../defineBlocks';
import { type DeveloperVariable, precisionVariable } from '../developerVariables';
import { Torra_Dropdowns, torraPrintTargets } from './Torra_Dropdowns';

const { statement } = row;

/**
 * Makes one precision variable per print target. It asks for the console whatever
 * canShowConsoleOption answers; virtual mode alone takes it away.
 */
export const getPrintPrecisionVars = (): DeveloperVariable[] =>
  torraPrintTargets(true).map((target) => precisionVariable(target));

/**
 * Hands over the function, not its result, so the targets are not fixed when the blocks are
 * registered. The row passed in stays unchanged.
 */
const withPrecision = (each: BlockRow): BlockRow => ({ ...each, developerVariables: getPrintPrecisionVars });

export function createLooksBlocks(): void {
  // Read once per registration and kept by both dropdowns below; a later change shows after the
  // blocks are registered again.
  const withConsole = canShowConsoleOption();
  // The arrow function is needed to pass the console choice along: a builder called with a name
  // alone would fall back to false.
  const target = dropdown('TARGET', (name) => Torra_Dropdowns.printTargetDropdown(name, withConsole));
  defineLineBlocks('torra', 'looks', [
    withPrecision(statement('looks_print', printableButColors, target, nextRowToggleOf('torra'))),
    withPrecision(statement('looks_print_virtual', printableButColors)),
    statement('looks_set_cursor', ...cursorPlace),
    statement('looks_next_row', target),
    statement('looks_next_row_virtual'),
    withPrecision(statement('looks_set_print_precision', precision, target)),
    withPrecision(statement('looks_set_print_precision_virtual', precision)),
    statement('looks_clear_all_rows', target),
    statement('looks_clear_all_rows_virtual'),
    statement('looks_clear_row', numberInput('ROW')),
    fontRow,
    ...penRows(dropdown('TARGET', (name) => Torra_Dropdowns.penTargetDropdown(name, withConsole))),
  ]);
}
