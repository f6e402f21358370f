/** What the palettes of the camera robot and the drone share. */
import { i18n } from '../../../i18n';
import {
  controlSection,
  eventsSection,
  messageEntries,
  operatorsSection,
  printing,
} from '../Common/commonSections';
import {
  aNumber,
  aPositiveNumber,
  aValue,
  type Category,
  category,
  commentSection,
  type Entry,
  logicCategories,
  myBlocksSection,
  SEPARATOR,
  variablesSection,
} from '../toolbox';
import type { Twin } from './twins';

/**
 * A heading inside a category: an entry with a label and no block. The entries that follow it in
 * the list belong under it.
 */
export const settings: Entry = { label: 'sub_category_settings' };
export const values: Entry = { label: 'sub_category_values' };

/** A block with the numbers that it comes with, by input. */
export const withNumbers = (
  block: string,
  numbers: Record<string, number>,
  fields?: Record<string, string>,
): Entry => ({
  block,
  values: Object.fromEntries(Object.entries(numbers).map(([name, value]) => [name, aNumber(value)])),
  fields,
});

/** `own` holds the blocks that the two lines name differently, or that only one has. */
export function screenCategory(line: Twin, own: Record<'text' | 'settings' | 'values', Entry[]>): Category {
  // The place of each part of `own` matters: `text` comes before the drawing heading, `settings`
  // closes the settings, and `values` ends the category. A line without blocks for a part passes
  // an empty array. The font entry starts with size 24, which `getFontSizeOptions` offers for both
  // `MONO` and `PROP`; 12 or 15 would fit `MONO` only. The greeting is translated when this
  // function runs, so a category built earlier keeps the words of the earlier language.
  const screen = `${line}_screen`;
  return category('screen', 'category_screen', 'screen', [
    `${screen}_show_image_file`,
    printing(`${screen}_print`),
    {
      block: `${screen}_print_at`,
      values: { DATA: aValue(i18n.t('Hello')), X: aNumber(80), Y: aNumber(120) },
    },
    withNumbers(`${screen}_set_cursor`, { ROW: 1, COLUMN: 1 }),
    withNumbers(`${screen}_clear_row`, { ROW: 1 }),
    ...own.text,
    { label: 'sub_category_drawing' },
    `${screen}_fill_with_color`,
    withNumbers(`${screen}_draw_pixel`, { X: 120, Y: 120 }),
    withNumbers(`${screen}_draw_line`, { X1: 60, Y1: 60, X2: 180, Y2: 180 }),
    withNumbers(`${screen}_draw_rectangle`, { X: 80, Y: 80, WIDTH: 80, HEIGHT: 80 }),
    withNumbers(`${screen}_draw_circle`, { X: 120, Y: 120, RADIUS: 40 }),
    settings,
    { block: `${screen}_set_font`, fields: { FONT: 'MONO', SIZE: '24' } },
    `${screen}_set_print_precision`,
    withNumbers(`${screen}_set_pen_width`, { WIDTH: 3 }),
    `${screen}_set_pen_color`,
    `${screen}_set_fill_color`,
    withNumbers(`${screen}_set_origin`, { X: 0, Y: 0 }),
    ...own.settings,
    values,
    `${screen}_when_pressed`,
    `${screen}_pressed`,
    `${screen}_position`,
    ...own.values,
  ]);
}

/**
 * The endings have to match the types that `controllerRows` defines: `when_button` for `flenn`
 * becomes `flenn_controller_when_button`. Blocks in `more` come after the five common ones.
 */
export const controllerCategory = (line: Twin, more: Entry[] = []): Category =>
  category('controller', 'category_controller', 'controller', [
    ...['when_button', 'when_axis_changed', 'pressing', 'axis_position', 'battery_level'].map(
      (ending) => `${line}_controller_${ending}`,
    ),
    ...more,
  ]);

/**
 * Gives a list of categories and not one, so a caller has to spread it among its others.
 * `robotName` is needed by the operators only; the other sections manage with the prefix or with
 * nothing.
 */
export const logicCategory = (line: Twin, robotName: string): Category[] =>
  logicCategories([
    controlSection(line),
    eventsSection([
      `${line}_logic_when_started`,
      ...messageEntries(line),
      SEPARATOR,
      { block: `${line}_logic_when_timer`, values: { AMOUNT: aPositiveNumber(1) } },
      `${line}_logic_reset`,
      `${line}_logic_get_time`,
    ]),
    operatorsSection(line, robotName),
    variablesSection,
    myBlocksSection,
    commentSection(`${line}_other_comment`),
  ]);
