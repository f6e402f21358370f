/*
 * Registers the Dibbit's act block and its LED color block, in separate calls because each call
 * covers one category.
 */
import { defineBlocks, dropdown, row } from '../defineBlocks';
import { actDropDown, colorNames } from './Orvane_Dibbit_Dropdown';

const { statement } = row;

export function createActionBlocks(): void {
  defineBlocks('act', [statement('dibbit_act_act', dropdown('ACT', actDropDown))]);
  defineBlocks('looks', [statement('dibbit_looks_set_led_color', dropdown('COLOR', colorNames))]);
}
