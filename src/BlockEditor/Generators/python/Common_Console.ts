/** Printing as plain Python does it, and on the screen that every brain has. A line with other ways has rows of its own. */
import { BlockEditor } from '../../BlockEditorAccess';
import { decimals, NEXT_ROW, withVirtual } from '../common';
import { getClearConsoleSequence, getConsoleColorSequences } from '../consoleHelpers';
import { pythonColorForm, pythonForms, pythonPrintedAs, pythonPrintRow } from '../printing';
import { defineGenerators, field, type Slot, statement, toggle } from '../rows';
import { helperFunctions } from './Common_Helpers';

const { Python } = BlockEditor;

/**
 * A slot that declares the variable at the moment its name is written. A program that sets a
 * precision but prints nothing still gets the declaration.
 */
const declared =
  (name: string): Slot =>
  () =>
    Python.declareVariable({ name });

/** What a variable holds is known only when the program runs. */
const consoleFormat = (): string => {
  const precision = Python.declareVariable({ name: 'console_precision' });
  // Adding 0.5 and cutting down with `// 1` sends halves upwards, where Python's own formatting
  // goes to the even neighbour. At precision 0, 2.5 becomes 3.0 // 1 and prints 3, and -2.5
  // becomes -2.0 // 1 and prints -2. Whatever is no number goes through `str`.
  return Python.provideHelper('console_format', [
    `def ${Python.FUNCTION_NAME_PLACEHOLDER_}(value):`,
    '  if isinstance(value, (int, float)):',
    '    # Halves go up',
    `    factor = 10 ** ${precision}`,
    `    return "%.*f" % (${precision}, (value * factor + 0.5) // 1 / factor)`,
    '  return str(value)',
  ]);
};

/**
 * The forms are built anew for each printed block, because `consoleFormat` has to add its helper
 * during the pass. It runs before the type is looked at, so printing a text brings in the helper
 * and the precision variable as well.
 */
const consoleValue: Slot = (...slot) =>
  pythonPrintedAs({ ...pythonForms, ...pythonColorForm, Number: `${consoleFormat()}({})` })(...slot);

export function defineCommonConsoleBlocksToPython(): void {
  // Lets `ensureFunctionsInHeader` find the helper when typed text calls `console_format(`.
  helperFunctions.set('console_format', consoleFormat);
  // The precision blocks must assign the same names that printing reads: `console_precision` in
  // the helper, `screen_precision` in `pythonPrintRow`.
  defineGenerators(Python, [
    statement(withVirtual('console_print'), 'print({DATA}{end}){comment}', {
      DATA: consoleValue,
      end: toggle(NEXT_ROW, '', ', end=""'),
    }),
    statement(withVirtual('console_next_row'), 'print(){comment}'),
    statement(withVirtual('console_clear'), `print("${getClearConsoleSequence('python')}"){comment}`),
    statement(withVirtual('console_set_print_precision'), '{variable} = {PRECISION}{comment}', {
      variable: declared('console_precision'),
      PRECISION: decimals,
    }),
    statement('console_set_font_color', 'print("{COLOR}", end=""){comment}', {
      COLOR: field((color) => getConsoleColorSequences(color.toLowerCase())),
    }),

    pythonPrintRow(withVirtual('screen_print'), 'brain.screen'),
    statement(withVirtual('screen_cursor_next_row'), 'brain.screen.next_row(){comment}'),
    statement(
      withVirtual('screen_clear_all_rows'),
      'brain.screen.clear_screen(){comment}\nbrain.screen.set_cursor(1, 1){comment}',
    ),
    statement(withVirtual('screen_set_print_precision'), '{variable} = {PRECISION}{comment}', {
      variable: declared('screen_precision'),
      PRECISION: decimals,
    }),
  ]);
}
