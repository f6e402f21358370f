/**
 * The screens of the brain and of Kelda's handheld controller, and the workcell's console. The same block has several types:
 * the one that palettes offer, older ones that begin with "looks", and twins for virtual robots.
 */
import { brainTarget, type NameRow, precisionVariable } from '../../Blocks/developerVariables';
import { decimals, NEXT_ROW } from '../common';
import { getClearConsoleSequence } from '../consoleHelpers';
import { cppPrinted, pythonColorForm, pythonPrinted } from '../printing';
import { fieldOf, isSet, quote } from '../rows';
import { getController } from './devices';
import { type DeviceRow, does, group, reads } from './family';
import { KELDA, MIBO, type Place, type Word } from './place';
import { spelt } from './vocabulary';

/** The word for the variable that holds the number of decimals there. The program then declares it. */
const precisionOf =
  (target: (place: Place) => NameRow, cppScreen?: string): Word =>
  (place) =>
    place.generator.declareVariable(precisionVariable(target(place), cppScreen));

/**
 * `screen` gives the object that the calls are made on, and `precision` the variable that holds
 * its decimals. textRows() takes the two together, so one set of rows serves the brain and the
 * controller.
 */
type Screen = Record<'screen' | 'precision', Word>;

/**
 * The brain needs no lookup, so its screen is a fixed spelling. The target is the same for every
 * block, and so the brain's print blocks share one precision variable.
 */
const brainScreen: Screen = {
  screen: spelt('Brain.Screen', 'brain.screen'),
  precision: precisionOf(() => brainTarget),
};

/**
 * Both words read the CONTROLLER field through getController(), so the precision variable belongs
 * to the same controller that the block prints on.
 */
const controllerScreen: Screen = {
  // For a controller called Controller1 this gives `Controller1.Screen` in C++ and
  // `Controller1.screen` in Python.
  screen: (place) => `${getController(place, 'CONTROLLER')}.${place.isPython ? 'screen' : 'Screen'}`,
  precision: precisionOf((place) => {
    // A NameRow is written here with three names. A controller has a single name, so it fills each
    // place.
    const name = getController(place, 'CONTROLLER');
    return [name, name, name];
  }),
};

/** What a print block hands on. Only Mibo has blocks that report colours. */
const printed =
  (precision: Word, ending = ''): Word =>
  (place, name) => {
    // Asking for the variable also declares it, so a program that prints has the variable even
    // when no block sets the precision.
    const variable = precision(place, name);
    const colors = place.line === 'mibo' ? pythonColorForm : {};
    // Both makers return a function with the same arguments, which is why one call below serves
    // both. `ending` goes to C++ only; in Python a new row has to be a statement of its own.
    const print = place.isPython ? pythonPrinted(variable, colors) : cppPrinted(variable, ending);
    return print(place.block, name, place.generator);
  };

/**
 * The number of decimals is read from the input that has the word's own name, so the key PRECISION
 * in a row's words must stay equal to the input's name.
 */
const PRECISION: Word = ({ block, generator }, name) => decimals(block, name, generator);

/**
 * The choice depends on the block, so this returns a function and not a finished template. With
 * NEXT_ROW set, the C++ print is followed by `{screen}.newLine();` on a second line; without it,
 * the print stands alone. The placeholders are still unfilled in either result, and each string
 * must bring its own semicolon where the language wants one.
 */
const andNextRow = (print: string, nextRow: string) => (place: Place) =>
  isSet(place.block, NEXT_ROW) ? `${print}\n${nextRow}` : print;

/**
 * Each action takes one block type or a list: the brain passes lists, the controller single types.
 * No key is optional, so a screen with rows of text must name a block for each of these actions.
 */
type TextTypes = Record<
  'print' | 'cursor' | 'nextRow' | 'precision' | 'clear' | 'clearRow',
  string | string[]
>;

/** What every screen with rows of text can do. */
const textRows = ({ screen, precision }: Screen, types: TextTypes): DeviceRow[] =>
  group({ words: { screen } }, [
    does(
      types.print,
      andNextRow('{screen}.print({DATA});', '{screen}.newLine();'),
      andNextRow('{screen}.print({DATA})', '{screen}.next_row()'),
      { words: { DATA: printed(precision) }, onConsole: 'console_print' },
    ),
    does(types.cursor, '{screen}.setCursor({ROW}, {COLUMN});', '{screen}.set_cursor({ROW}, {COLUMN})'),
    does(types.nextRow, '{screen}.newLine();', '{screen}.next_row()', { onConsole: 'console_next_row' }),
    does(types.precision, '{precision} = {PRECISION};', '{precision} = {PRECISION}', {
      words: { precision, PRECISION },
      onConsole: 'console_set_print_precision',
    }),
    does(
      types.clear,
      '{screen}.clearScreen();\n{screen}.setCursor(1, 1);',
      '{screen}.clear_screen()\n{screen}.set_cursor(1, 1)',
      { onConsole: 'console_clear' },
    ),
    does(
      types.clearRow,
      '{screen}.clearLine({ROW});\n{screen}.setCursor({screen}.row(), 1);',
      '{screen}.clear_row({ROW})\n{screen}.set_cursor({screen}.row(), 1)',
    ),
  ]);

/**
 * `print` becomes looks_print, looks_print_new and looks_print_virtual.
 */
const older = (ending: string) => [`looks_${ending}`, `looks_${ending}_new`, `looks_${ending}_virtual`];
/**
 * This fits only where the newer and older types share an ending. Where they differ, as with the
 * next row and the pen width, the list is written out by hand.
 */
const withOlder = (ending: string) => [`screen_${ending}`, ...older(ending)];

/** The proportional font has no size below 20: a block keeps its size when its kind is changed. */
const font: Word = ({ block, isPython }) => {
  // The small letters come first because the pattern is written in them. PROP with 15 becomes
  // prop15 and then prop20, while mono15 stays as it is.
  const name = `${fieldOf(block, 'FONT')}${fieldOf(block, 'SIZE')}`
    .toLowerCase()
    .replace(/^prop1\d$/, 'prop20');
  return isPython ? `FontType.${name.toUpperCase()}` : `fontType::${name}`;
};

/**
 * Makes a drawing row from the C++ name of the shape. `shape('Circle', 'X', 'Y', 'RADIUS')` gives
 * `{screen}.drawCircle({X}, {Y}, {RADIUS});` and `{screen}.draw_circle({X}, {Y}, {RADIUS})`. The
 * order of the inputs is the order of the arguments in both languages.
 */
const shape = (name: string, ...inputs: string[]): DeviceRow => {
  // The outer braces are plain text: X becomes `{X}`, a placeholder that is filled later.
  const list = inputs.map((each) => `{${each}}`).join(', ');
  // This one form serves the block types and the Python method, so it suits shapes of one word; a
  // name of two words would get no underscore between them.
  const lower = name.toLowerCase();
  return does(
    withOlder(`draw_${lower}`),
    `{screen}.draw${name}(${list});`,
    `{screen}.draw_${lower}(${list})`,
  );
};

/**
 * Only the brain's screen is named here, and the controller's rows do not include this list.
 * `{color}` is not among the words below because it comes from the common vocabulary.
 */
const drawingRows = group({ words: { screen: brainScreen.screen } }, [
  shape('Pixel', 'X', 'Y'),
  shape('Line', 'X1', 'Y1', 'X2', 'Y2'),
  shape('Rectangle', 'X', 'Y', 'WIDTH', 'HEIGHT'),
  shape('Circle', 'X', 'Y', 'RADIUS'),
  does(withOlder('set_font'), '{screen}.setFont({font});', '{screen}.set_font({font})', { words: { font } }),
  does(
    ['screen_set_pen_width', 'looks_set_width'],
    '{screen}.setPenWidth({WIDTH});',
    '{screen}.set_pen_width({WIDTH})',
  ),
  does(withOlder('set_pen_color'), '{screen}.setPenColor({color});', '{screen}.set_pen_color({color})', {
    onConsole: 'console_set_font_color',
  }),
  does(withOlder('set_fill_color'), '{screen}.setFillColor({color});', '{screen}.set_fill_color({color})'),
  reads('sensing_cursor_column', '{screen}.column()', '{screen}.column()', { lines: MIBO }),
  reads('sensing_cursor_row', '{screen}.row()', '{screen}.row()', { lines: MIBO }),
]);

/**
 * The next row is listed by hand because its newer type ends in `cursor_next_row` and its older
 * ones in `next_row`; withOlder() would make types such as looks_cursor_next_row instead.
 */
export const screenRows = group({ inputs: ['COMMA', 'NONE'], counts: true, commented: [...KELDA, ...MIBO] }, [
  ...textRows(brainScreen, {
    print: withOlder('print'),
    cursor: withOlder('set_cursor'),
    nextRow: ['screen_cursor_next_row', ...older('next_row')],
    precision: withOlder('set_print_precision'),
    clear: withOlder('clear_all_rows'),
    clearRow: withOlder('clear_row'),
  }),
  ...drawingRows,
]);

/**
 * The word's own name is also the name of the field, so PATTERN and SOUND cannot be renamed in the
 * rows alone. The quotes turn the stored text into a string of the program.
 */
const quotedField: Word = ({ block }, name) => quote(fieldOf(block, name));

/**
 * The cursor's column and row need a group of their own, because textRows() gives the word
 * `screen` only to the rows that it makes itself.
 */
export const keldaOutputRows = group({ inputs: ['COMMA', 'NONE'], counts: true, commented: KELDA }, [
  ...textRows(controllerScreen, {
    print: 'controller_print',
    cursor: 'controller_set_cursor',
    nextRow: 'controller_cursor_next_row',
    precision: 'controller_set_print_precision',
    clear: 'controller_clear_all_rows',
    clearRow: 'controller_clear_row',
  }),
  ...group({ words: { screen: controllerScreen.screen } }, [
    reads('sensing_controller_cursor_column', '{screen}.column()', '{screen}.column()'),
    reads('sensing_controller_cursor_row', '{screen}.row()', '{screen}.row()'),
  ]),
  does('looks_controller_play_rumble', '{CONTROLLER}.rumble({PATTERN});', '{CONTROLLER}.rumble({PATTERN})', {
    words: { CONTROLLER: getController, PATTERN: quotedField },
  }),
  does('sounds_play_sound', 'playPelmoraSound({SOUND});', 'play_pelmora_sound({SOUND})', {
    words: { SOUND: quotedField },
  }),
]);

/** An arm has no screen: its brain prints on the console. */
const armPrecision = precisionOf(() => brainTarget, 'Brain');

/**
 * The print and the precision blocks share armPrecision, so a setting reaches the prints that come
 * after it. The two languages start a new row differently: C++ puts it in the printed text, Python
 * adds a `brain.new_line()` call.
 */
export const workcellConsoleRows = group({ prefix: 'wendal' }, [
  does('console_print', 'printf({DATA});', andNextRow('brain.print({DATA})', 'brain.new_line()'), {
    words: {
      // The ending depends on the block, so printed() is called anew for each one. The doubled
      // backslash leaves a backslash and an n in the C++ text, where a real line break would split
      // the string.
      DATA: (place, name) => printed(armPrecision, isSet(place.block, NEXT_ROW) ? '\\n' : '')(place, name),
    },
  }),
  does('console_next_row_virtual', 'printf("\\n");', 'brain.new_line()'),
  does('console_clear_virtual', `printf("${getClearConsoleSequence('cpp')}");`, 'brain.clear_console()'),
  does('console_set_print_precision_virtual', '{precision} = {PRECISION};', '{precision} = {PRECISION}', {
    words: { precision: armPrecision, PRECISION },
  }),
]);
