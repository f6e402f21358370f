import { defineBlocks, dropdown, nextRowToggle, numberInput, row, value } from '../defineBlocks';
import { colorNames, printPrecisions } from './Common_Dropdowns';

const printable = ['Number', 'String', 'Boolean', 'ColorName'];

export function createCommonScreenBlocks(): void {
  defineBlocks(
    'screen',
    [
      row.statement('screen_print', value('DATA', printable), nextRowToggle),
      row.statement('screen_print_virtual', value('DATA', ['Number', 'String', 'Boolean']), nextRowToggle),
      row.statement('screen_set_cursor', numberInput('ROW'), numberInput('COLUMN')),
      row.statement('screen_cursor_next_row'),
      row.statement('screen_cursor_next_row_virtual'),
      row.statement('screen_clear_row', numberInput('ROW')),
      row.statement('screen_clear_all_rows'),
      row.statement('screen_clear_all_rows_virtual'),
      row.statement('screen_set_print_precision', dropdown('PRECISION', printPrecisions)),
      row.statement('screen_set_print_precision_virtual', dropdown('PRECISION', printPrecisions)),
      row.statement('screen_set_pen_width', numberInput('WIDTH')),
      row.statement('screen_set_pen_color', dropdown('COLOR', colorNames)),
      row.statement('screen_set_fill_color', dropdown('COLOR', colorNames)),
      row.statement('screen_draw_pixel', numberInput('X'), numberInput('Y')),
      row.statement('screen_draw_line', ...['X1', 'Y1', 'X2', 'Y2'].map(numberInput)),
      row.statement('screen_draw_rectangle', ...['X', 'Y', 'WIDTH', 'HEIGHT'].map(numberInput)),
      row.statement('screen_draw_circle', ...['X', 'Y', 'RADIUS'].map(numberInput)),
    ],
    'com_',
  );
}
