/** The Python of the blocks that the camera robot and the drone both have. Types are written without the line's prefix. */
import { words } from '@pelmora/basics';
import { BlockEditor } from '../../../BlockEditorAccess';
import { noteLengths } from '../../../Blocks/CameraRobots/options';
import { andWait, decimals } from '../../common';
import { pythonPrinted, pythonPrintRow } from '../../printing';
import {
  field,
  fieldOf,
  type GeneratorRow,
  hat,
  input,
  lowerCase,
  type Slot,
  type Slots,
  statement,
  upperCase,
  value,
} from '../../rows';
import { helperFunctions } from '../Common_Helpers';
import { wholeNumber } from '../values';

const { Python } = BlockEditor;

/** Inputs that may have a factor put behind them. */
export const factors = (...names: string[]): Slots =>
  Object.fromEntries(names.map((name) => [name, input('MULTIPLICATIVE')]));

/** A block may be left at a size that only the other font has. */
const font: Slot = (block) => {
  const kind = fieldOf(block, 'FONT');
  const size = Number(fieldOf(block, 'SIZE'));
  return `${kind}${kind === 'PROP' ? Math.max(size, 20) : size}`;
};

interface ScreenWords {
  /** The object that has the screen. */
  owner: string;
  /** Whether the arguments of the drawing calls are written with their names. */
  named: boolean;
  /** The types that the lines name differently. */
  types: Record<'nextRow' | 'clear' | 'row' | 'column', string>;
}

export function screenRows({ owner, named, types }: ScreenWords): GeneratorRow[] {
  const screen = `${owner}.screen`;
  const count = wholeNumber('0');
  const call = (name: string, inputs: string) => {
    const keyword = (each: string) => (each === 'COLUMN' ? 'col' : each.toLowerCase());
    const names = words(inputs);
    const list = names.map((each) => (named ? `${keyword(each)}={${each}}` : `{${each}}`));
    const slots = Object.fromEntries(names.map((each) => [each, count]));
    return statement(`screen_${name}`, `${screen}.${name}(${list.join(', ')}){comment}`, slots);
  };
  const COLOR = upperCase;
  return [
    pythonPrintRow('screen_print', screen, { comment: '' }),
    statement('screen_print_at', `${screen}.print_at({DATA}, x={X}, y={Y})`, {
      DATA: pythonPrinted('screen_precision', { Boolean: '{}' }),
    }),
    call('set_cursor', 'ROW COLUMN'),
    call('set_origin', 'X Y'),
    call('draw_pixel', 'X Y'),
    call('draw_line', 'X1 Y1 X2 Y2'),
    call('draw_rectangle', 'X Y WIDTH HEIGHT'),
    call('draw_circle', 'X Y RADIUS'),
    statement(
      'screen_clear_row',
      `${screen}.clear_row({ROW}){comment}\n${screen}.set_cursor(${screen}.get_row(), 1){comment}`,
      { ROW: count },
    ),
    statement(types.nextRow, `${screen}.next_row(){comment}`),
    statement(types.clear, `${screen}.clear_screen(){comment}\n${screen}.set_cursor(1, 1){comment}`),
    value(types.row, `${screen}.get_row()`),
    value(types.column, `${screen}.get_column()`),
    statement('screen_fill_with_color', `${screen}.clear_screen({COLOR}){comment}`, { COLOR }),
    statement('screen_set_font', `${screen}.set_font({font}){comment}`, { font }),
    statement('screen_set_print_precision', 'screen_precision = {PRECISION}{comment}', {
      PRECISION: decimals,
    }),
    statement('screen_set_pen_width', `${screen}.set_pen_width({WIDTH}){comment}`),
    statement('screen_set_pen_color', `${screen}.set_pen_color({COLOR}){comment}`, { COLOR }),
    statement('screen_set_fill_color', `${screen}.set_fill_color({COLOR}){comment}`, { COLOR }),
    value('screen_pressed', `${screen}.pressing()`),
    value('screen_position', `${screen}.{AXIS}_position()`),
    hat('screen_when_pressed', { name: `${owner}_{EVENTTYPE}`, event: `${screen}.{EVENTTYPE}` }),
  ];
}

export const playNoteRow = (sound: string): GeneratorRow =>
  statement(
    'sounds_play_note',
    (read) =>
      read('NOTE') === 'rest'
        ? `${sound}.rest({DURATION}{wait}){comment}`
        : `${sound}.play_note("{NOTE}{OCTAVE}", {DURATION}{wait}){comment}`,
    { DURATION: field((length) => `${noteLengths[length as keyof typeof noteLengths]}`), wait: andWait },
  );

export const controllerAndTimerRows = (): GeneratorRow[] => [
  value('controller_pressing', 'controller.button_{BUTTON}.pressing()', 'FUNCTION_CALL', {
    BUTTON: lowerCase,
  }),
  value('controller_axis_position', 'controller.axis{AXIS}.position()'),
  value('controller_battery_level', 'controller.get_battery_level()'),
  hat(
    'controller_when_button',
    { name: 'button_{BUTTON}_{EVENTTYPE}', event: 'controller.button_{BUTTON}.{EVENTTYPE}' },
    { BUTTON: lowerCase },
  ),
  hat('controller_when_axis_changed', { name: 'axis{AXIS}_changed', event: 'controller.axis{AXIS}.changed' }),
  statement('logic_reset', 'timer.reset(){comment}'),
  value('logic_get_time', 'timer.time(SECONDS)'),
];

/** The object that the vision blocks tell of. Asking before a look, or for one too many, must not end the program. */
const seenObject = (): string =>
  Python.provideHelper('seen_object', [
    `def ${Python.FUNCTION_NAME_PLACEHOLDER_}():`,
    '  if 0 <= vision_index < len(vision_data):',
    '    return vision_data[vision_index]',
    '  return VisionObject()',
  ]);

export const seen: Slot = () => `${seenObject()}()`;

/** Each block's type, and after it the input or field that it reads. */
interface SightingTypes {
  pick: [type: string, input: string];
  exists: string;
  count: string;
  isKind: [type: string, field: string];
  isTag: [type: string, input: string];
}

export function sightingRows({ pick, exists, count, isKind, isTag }: SightingTypes): GeneratorRow[] {
  helperFunctions.set('seen_object', seenObject);
  return [
    statement(pick[0], `vision_index = int({${pick[1]}}) - 1{comment}`),
    value(exists, '{seen}.exists', 'MEMBER', { seen }),
    value(count, 'len([seen for seen in vision_data if seen.exists])'),
    value(isKind[0], `{seen}.matches({${isKind[1]}})`, 'FUNCTION_CALL', { seen }),
    value(isTag[0], `{seen}.matches(ALL_TAGS) and {seen}.id == {${isTag[1]}}`, 'LOGICAL_AND', {
      seen,
      ...factors(isTag[1]),
    }),
  ];
}

/** Several lines as one template. Two blanks at the start of a line are one level of indentation. */
export const lines =
  (...texts: string[]) =>
  (): string =>
    texts
      .map((text) => `${text.replace(/^ +/, (blanks) => Python.INDENT.repeat(blanks.length / 2))}\n`)
      .join('');
