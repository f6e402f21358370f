import { defineBlocks, dropdown, nextRowToggle, row } from '../defineBlocks';
import { colorNames } from './Common_Dropdowns';
import { onConsole, precision, printable } from './printing';

/** Types ending in "_virtual" differ from their partners in their words only: a line offers one of the two. */
export function createCommonConsoleBlocks(): void {
  defineBlocks(
    'console',
    [
      onConsole(row.statement('console_print', printable, nextRowToggle)),
      onConsole(row.statement('console_print_virtual', printable, nextRowToggle)),
      row.statement('console_next_row'),
      row.statement('console_next_row_virtual'),
      row.statement('console_clear'),
      row.statement('console_clear_virtual'),
      onConsole(row.statement('console_set_print_precision', precision)),
      onConsole(row.statement('console_set_print_precision_virtual', precision)),
      row.statement('console_set_font_color', dropdown('COLOR', colorNames)),
    ],
    'com_',
  );
}
