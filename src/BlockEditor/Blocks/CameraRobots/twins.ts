/** Blocks that the camera robot and the drone both have, each under its own prefix. */
import type { OptionLabel, OptionRow } from '../../BlockEditorAccess';
import { drawingRows } from '../Common/Common_Screen';
import { onScreen, precision, printableButColors } from '../Common/printing';
import {
  type Argument,
  type BlockRow,
  blockText,
  choice,
  type DropdownBuilder,
  dependent,
  dontWaitToggle,
  dropdown,
  dropdownOf,
  nextRowToggle,
  numberInput,
  optionRow,
  row,
} from '../defineBlocks';
import { type Choice, options } from '../options';
import { uiPictures } from '../pictures';
import { noteLengths, sharedOptions } from './options';

/**
 * The word is itself the prefix of the block types, so `sarvik` gives `sarvik_screen_print`.
 * Changing it would rename the blocks that are built from it here.
 */
export type Twin = 'sarvik' | 'flenn';
/**
 * What remains of a label once plain text is taken away, which is the form with a picture.
 */
export type PictureOption = Exclude<OptionLabel, string>;

/**
 * `map` hands over the index as a second argument, too, so `numberInput` must not come to read
 * one.
 */
export const numbers = (...names: string[]): Argument[] => names.map(numberInput);

/** Hats are events, in whichever category of the palette they are offered. */
export const eventHat = (type: string, ...args: Argument[]): BlockRow => ({
  ...row.hat(type, ...args),
  category: 'event',
  style: 'event_blocks_hat',
});

/**
 * In `screenRows` this list serves the pen and the fill colour, while filling the whole screen
 * uses `consoleColorNames`, although that is a screen block as well.
 */
export const colorNames = dropdownOf(options.screenColor);
export const consoleColorNames = dropdownOf(options.textColor);

/**
 * The sizes for `PROP` leave out the first two rows and start at 20, which makes five; `MONO` has
 * all seven from 12 on. The cut goes by position, so a new small size at the front of `fontSize`
 * needs another number here. Any other font, the empty one included, gives undefined.
 */
export function getFontSizeOptions(font: string): OptionRow[] | undefined {
  if (font !== 'MONO' && font !== 'PROP') return undefined;
  return sharedOptions.fontSize.slice(font === 'PROP' ? 2 : 0).map(optionRow);
}

/**
 * Only the suffix `_DARK` gets into the file name: `note_whole` becomes `note_whole_DARK.svg` with
 * it and `note_whole.svg` with any other.
 */
export const getNoteImageOption = (name: string, alt: string, suffix: string): PictureOption => ({
  src: `${uiPictures}block_notes/${name}${suffix === '_DARK' ? suffix : ''}.svg`,
  alt,
  width: 32,
  height: 32,
});

/**
 * The block stores the name of the length, such as `quarter`, and not its 500 milliseconds, which
 * have to be looked up in `noteLengths`. The choices follow the order of the keys there, and each
 * key also needs a picture and a text of its name.
 */
export const noteLengthList: DropdownBuilder = (name, suffix) => ({
  type: 'field_dropdown',
  name,
  options: Object.keys(noteLengths).map((length) => [
    getNoteImageOption(`note_${length}`, blockText(`com_options_sound_note_${length}`), suffix),
    length,
  ]),
});

export const playNoteRow = (line: Twin): BlockRow =>
  row.statement(
    `${line}_sounds_play_note`,
    choice('OCTAVE', sharedOptions.octave),
    choice('NOTE', sharedOptions.note),
    dropdown('DURATION', noteLengthList),
    dontWaitToggle,
  );

/** The screen blocks whose types differ in the prefix only. */
export function screenRows(line: Twin, pictures: Argument): BlockRow[] {
  // Also goes to `drawingRows`, so the drawing blocks get the same prefix as the ones below. For a
  // font that `getFontSizeOptions` does not know, `sizes` answers with an empty list instead of
  // undefined.
  const screen = `${line}_screen`;
  // A block in the making has no font yet.
  const sizes = (font: string) => getFontSizeOptions(font || 'MONO') ?? [];
  return [
    onScreen(row.statement(`${screen}_print`, printableButColors, nextRowToggle)),
    row.statement(`${screen}_set_cursor`, ...numbers('ROW', 'COLUMN')),
    row.statement(`${screen}_clear_row`, numberInput('ROW')),
    onScreen(row.statement(`${screen}_print_at`, printableButColors, ...numbers('X', 'Y'))),
    row.statement(`${screen}_set_origin`, ...numbers('X', 'Y')),
    row.statement(`${screen}_fill_with_color`, dropdown('COLOR', consoleColorNames)),
    row.statement(`${screen}_set_font`, choice('FONT', options.fontKind), dependent('SIZE', 'FONT', sizes)),
    onScreen(row.statement(`${screen}_set_print_precision`, precision)),
    row.statement(`${screen}_set_pen_width`, numberInput('WIDTH')),
    row.statement(`${screen}_set_pen_color`, dropdown('COLOR', colorNames)),
    row.statement(`${screen}_set_fill_color`, dropdown('COLOR', colorNames)),
    row.statement(`${screen}_show_image_file`, pictures),
    ...drawingRows(screen),
    row.boolean(`${screen}_pressed`),
    row.number(`${screen}_position`, choice('AXIS', sharedOptions.screenAxis)),
    eventHat(`${screen}_when_pressed`, choice('EVENTTYPE', sharedOptions.pressEvent)),
  ];
}

/**
 * The hat and the reporter for buttons share one list, as do the two blocks for the axes, so
 * whatever can be asked for can also start an event.
 */
export const controllerRows = (
  line: Twin,
  { button, stickAxis }: Record<'button' | 'stickAxis', readonly Choice[]>,
): BlockRow[] => [
  row.boolean(`${line}_controller_pressing`, choice('BUTTON', button)),
  row.number(`${line}_controller_axis_position`, choice('AXIS', stickAxis)),
  row.number(`${line}_controller_battery_level`),
  eventHat(
    `${line}_controller_when_button`,
    choice('BUTTON', button),
    choice('EVENTTYPE', sharedOptions.pressEvent),
  ),
  eventHat(`${line}_controller_when_axis_changed`, choice('AXIS', stickAxis)),
];

/** For the blocks that look, or tell what was seen: what the camera found last, and which of these objects is meant. */
export const withSighting = (block: BlockRow): BlockRow => ({
  ...block,
  // Replaces any `developerVariables` that the block already had, so a block with others of its
  // own would lose them here. The initial values are strings that hold code: an empty list, and
  // the index of its first item.
  developerVariables: () => [
    { name: 'vision_data', initValue: '[]' },
    { name: 'vision_index', initValue: '0' },
  ],
});
