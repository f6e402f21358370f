/** The screen blocks that Torra and Mibo had before they took the common ones. Programs may still hold them. */

import { screenColors } from '../Common/Common_Dropdowns';
import { drawingRows } from '../Common/Common_Screen';
import { controllerOptions } from '../controllerOptions';
import { type Argument, type BlockRow, choice, dropdown, numberInput, row } from '../defineBlocks';

const { statement } = row;

export const cursorPlace = [numberInput('ROW'), numberInput('COLUMN')];

export const fontRow = statement('looks_set_font', choice('FONT', controllerOptions.font));

export const penRows = (penTarget: Argument): BlockRow[] => [
  ...drawingRows('looks'),
  statement('looks_set_width', numberInput('WIDTH')),
  statement('looks_set_pen_color', dropdown('COLOR', screenColors), penTarget),
  statement('looks_set_fill_color', dropdown('COLOR', screenColors)),
];
