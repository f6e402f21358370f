/** Printing, the pen, and the colours that the pen and the eyes take. */
import type { OptionRow } from '../../BlockEditorAccess';
import {
  blockText,
  choice,
  defineBlocks,
  dropdown,
  listOf,
  nextRowToggle,
  row,
  value,
  wordsInput,
} from '../defineBlocks';
import { options } from '../options';
import { PG_Dropdown as lists } from './PG_Dropdown';

const { statement } = row;

/** Written RRGGBBAA. Black and white are the ends of every range that an eye can be asked about. */
export const inks = {
  red: '#E53237FF',
  orange: '#FF9429FF',
  yellow: '#FFD23FFF',
  yellow_green: '#A4D734FF',
  green: '#23AA4BFF',
  cyan: '#27C6F2FF',
  blue: '#2864EBFF',
  purple: '#9B5DE5FF',
  pink: '#FF8FC7FF',
  brown: '#8A5A33FF',
  gray: '#8793A6FF',
  black: '#000000FF',
  white: '#FFFFFFFF',
  clear_yellow: '#FFD23F66',
  clear_blue: '#2864EB55',
};

/**
 * Makes a picture row whose stored value is the colour string itself. The white patch lies beneath
 * the coloured one so that a translucent ink shows as a tint: `#FFD23F66` has alpha 0x66, which is
 * 102 of 255 or 40 percent.
 */
function swatch([name, color]: [string, string]): OptionRow {
  const patch = (fill: string) =>
    `<rect x="1" y="1" width="42" height="24" rx="7" fill="${fill}" stroke="#fff" stroke-width="2"/>`;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 44 26">${patch('#fff')}${patch(color)}</svg>`;
  // The encoding is needed because each colour starts with `#`, which would otherwise end the data
  // and begin a URL fragment.
  const src = `data:image/svg+xml,${encodeURIComponent(picture)}`;
  return [{ src, alt: blockText(`com_colors_${name}`), width: 44, height: 26 }, color];
}

export function createLooksBlocks(): void {
  // This input accepts the `Colour` type, which is what `pg_colour` below puts out.
  const color = value('COLOR', 'Colour');
  // A virtual robot has no screen of its own: these print into the console, and say so.
  const printing = (action: string, ...args: Parameters<typeof statement>[1][]) => ({
    ...statement(`kelda_looks_${action}_virtual`, ...args),
    textKey: `pg_looks_${action}`,
  });
  // `printing('print', ...)` registers `kelda_looks_print_virtual` but takes its wording from
  // `pg_looks_print`. The spread comes first in that helper so that its own `textKey` wins.
  defineBlocks('console', [
    printing('print', wordsInput('DATA', ['Number', 'String', 'Boolean', 'ColorName']), nextRowToggle),
    printing('next_row'),
    printing('clear_all_rows'),
    printing('set_print_precision', choice('PRECISION', options.printPrecision)),
    statement('pg_looks_set_print_color', dropdown('COLOR', lists.penColors)),
  ]);
  // The choices of `pg_colour` follow the order of `inks`, so red heads the list. Reordering that
  // object reorders the menu.
  defineBlocks('looks', [
    statement('pg_looks_move_pen', dropdown('POSITION', lists.penPositions)),
    statement('pg_looks_set_pen_width', dropdown('WIDTH', lists.penWidths)),
    statement('pg_looks_set_pen_color', dropdown('COLOR', lists.penColors)),
    statement('pg_looks_set_pen_color_plus', color),
    statement('pg_looks_fill_color_plus', color),
    {
      type: 'pg_colour',
      shape: 'plainText',
      output: 'Colour',
      textKey: '',
      args: [
        dropdown(
          'COLOR',
          listOf(() => Object.entries(inks).map(swatch)),
        ),
      ],
    },
  ]);
}
