/** Blocks that the first generation of the Mibo controller can't run. */
import type { Blockly } from '@pelmora/blockeditor-component';
import type { TargetGeneration } from '../../AppInfo';
import { getMainWorkspace, programBlocks } from './registry';

/**
 * The type alone decides for these, whatever their fields hold.
 */
const secondGenerationTypes = new Set([
  'mibo_sensing_inertial_calibrate',
  'mibo_sensing_inertial_acceleration',
  'mibo_sensing_inertial_gyrorate',
  'mibo_sensing_inertial_orientation',
  'mibo_console_print',
  'mibo_console_next_row',
  'mibo_console_clear',
  'mibo_console_set_print_precision',
  'mibo_console_set_font_color',
  'mibo_screen_set_font',
  'mibo_screen_set_pen_width',
  'mibo_screen_set_pen_color',
  'mibo_screen_set_fill_color',
]);

/** Types whose drop-downs can name hardware of the second generation. */
const checkedTypes = new Set([
  'mibo_sensing_calibrate_gyro',
  'mibo_sensing_set_gyro_heading',
  'mibo_sensing_set_gyro_rotation',
  'mibo_sensing_heading_of_gyro',
  'mibo_sensing_rotation_of_gyro',
  'mibo_sensing_rate_of_gyro',
  'mibo_events_gyro_changed',
  'mibo_sensing_pressing_controller',
  'mibo_events_when_controller_button',
  'mibo_events_buttonpressed',
  'mibo_looks_set_pen_color',
  'mibo_looks_print_new',
  'mibo_looks_set_cursor_new',
  'mibo_looks_next_row_new',
  'mibo_looks_clear_row_new',
  'mibo_looks_clear_all_rows_new',
  'mibo_looks_set_print_precision_new',
]);

/**
 * Field names with the values that need the second generation. They count only on blocks whose
 * type is in checkedTypes, so a new entry here may need its types added there.
 */
const secondGenerationValues: Record<string, string[]> = {
  GYRO: ['BrainInertial'],
  BUTTON: ['ButtonL3', 'ButtonR3'],
  TARGET: ['Console'],
};

/** The first generation runs this many scripts side by side. */
const mostWhenStarteds = 3;

/**
 * For example, mibo_sensing_pressing_controller matches when BUTTON is 'ButtonR3' but not when it
 * is 'ButtonEUp'. One matching field is enough.
 */
const needsSecondGeneration = (block: Blockly.Block): boolean =>
  secondGenerationTypes.has(block.type) ||
  (checkedTypes.has(block.type) &&
    Object.entries(secondGenerationValues).some(([field, values]) =>
      values.includes(block.getFieldValue(field)),
    ));

/**
 * Only asks and changes nothing. Blocks that are already disabled count too.
 */
export const hasMiboGen2Blocks = (): boolean => programBlocks().some(needsSecondGeneration);

/**
 * True means that such blocks were found, even if all of them were off before. Nothing here
 * enables them again for the second generation.
 */
export function disableMiboGen2Blocks(generation: TargetGeneration): boolean {
  if (generation !== 'First') return false;
  const found = programBlocks().filter(needsSecondGeneration);
  for (const block of found) block.setEnabled(false);
  return found.length > 0;
}

/** Disables the start hats after the first three. */
export function disableWhenStarteds(generation: TargetGeneration): boolean {
  if (generation !== 'First') return false;
  let counted = 0;
  let hasDisabled = false;
  // The list is sorted by position, so the hats that keep running are the uppermost ones, not the
  // oldest. Without a workspace it is empty and the answer is false.
  for (const block of getMainWorkspace()?.getTopBlocks(true) ?? []) {
    if (block.type !== 'mibo_events_when_started') continue;
    if (counted < mostWhenStarteds) {
      // A hat that is already off takes no place. With six hats and the second off, the first,
      // third and fourth fill the three places, and the fifth and sixth are disabled.
      if (block.isEnabled()) counted += 1;
    } else {
      block.setEnabled(false);
      hasDisabled = true;
    }
  }
  return hasDisabled;
}
