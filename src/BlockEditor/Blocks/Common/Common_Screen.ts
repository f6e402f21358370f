/*
 * Declares the blocks that print, move the cursor, set fonts, pens and colours, and draw on the
 * screen. Blocks whose output depends on the precision of numbers, or that set it, pass through
 * onScreen, which adds the variable that holds it. The drawing rows are built by an exported
 * function, so that the same four shapes can be declared under another beginning.
 */
import {
  type BlockRow,
  choice,
  defineBlocks,
  dependent,
  dropdown,
  nextRowToggle,
  numberInput,
  optionRow,
  row,
} from '../defineBlocks';
import { options } from '../options';
import { colorNames, screenColors } from './Common_Dropdowns';
import { onScreen, precision, printable, printableButColors } from './printing';

/**
 * The sizes on offer follow the chosen font: "PROP" gets only options.fontSize, while any other
 * kind gets the small sizes as well, listed after them.
 */
const fontSizes = (kind: string) =>
  [...options.fontSize, ...(kind === 'PROP' ? [] : options.smallFontSize)].map(optionRow);

/** The four shapes, with types that begin so. */
export const drawingRows = (beginning: string): BlockRow[] => [
  row.statement(`${beginning}_draw_pixel`, ...['X', 'Y'].map(numberInput)),
  row.statement(`${beginning}_draw_line`, ...['X1', 'Y1', 'X2', 'Y2'].map(numberInput)),
  row.statement(`${beginning}_draw_rectangle`, ...['X', 'Y', 'WIDTH', 'HEIGHT'].map(numberInput)),
  row.statement(`${beginning}_draw_circle`, ...['X', 'Y', 'RADIUS'].map(numberInput)),
];

export function createCommonScreenBlocks(): void {
  // The virtual print block takes no colour names, unlike screen_print. The drawing rows are
  // spread into the same list and so share its "com_" beginning: drawingRows('screen') yields
  // screen_draw_pixel through screen_draw_circle.
  defineBlocks(
    'screen',
    [
      onScreen(row.statement('screen_print', printable, nextRowToggle)),
      onScreen(row.statement('screen_print_virtual', printableButColors, nextRowToggle)),
      row.statement('screen_set_cursor', numberInput('ROW'), numberInput('COLUMN')),
      row.statement('screen_cursor_next_row'),
      row.statement('screen_cursor_next_row_virtual'),
      row.statement('screen_clear_row', numberInput('ROW')),
      row.statement('screen_clear_all_rows'),
      row.statement('screen_clear_all_rows_virtual'),
      row.statement(
        'screen_set_font',
        choice('FONT', options.fontKind),
        dependent('SIZE', 'FONT', fontSizes),
      ),
      onScreen(row.statement('screen_set_print_precision', precision)),
      onScreen(row.statement('screen_set_print_precision_virtual', precision)),
      row.statement('screen_set_pen_width', numberInput('WIDTH')),
      row.statement('screen_set_pen_color', dropdown('COLOR', colorNames)),
      row.statement('screen_set_fill_color', dropdown('COLOR', screenColors)),
      ...drawingRows('screen'),
    ],
    'com_',
  );
}
