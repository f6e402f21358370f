import { defineBlocks, dropdown, nextRowToggle, row, value } from '../defineBlocks';
import { colorNames, printPrecisions } from './Common_Dropdowns';

const printable = ['Number', 'String', 'Boolean', 'ColorName'];

/** Types ending in "_virtual" differ from their partners in their words only: a line offers one of the two. */
export function createCommonConsoleBlocks(): void {
  defineBlocks(
    'console',
    [
      row.statement('console_print', value('DATA', printable), nextRowToggle),
      row.statement('console_print_virtual', value('DATA', printable), nextRowToggle),
      row.statement('console_next_row'),
      row.statement('console_next_row_virtual'),
      row.statement('console_clear'),
      row.statement('console_clear_virtual'),
      row.statement('console_set_print_precision', dropdown('PRECISION', printPrecisions)),
      row.statement('console_set_print_precision_virtual', dropdown('PRECISION', printPrecisions)),
      row.statement('console_set_font_color', dropdown('COLOR', colorNames)),
    ],
    'com_',
  );
}
