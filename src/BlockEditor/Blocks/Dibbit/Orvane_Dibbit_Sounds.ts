/*
 * Registers the Dibbit's one sound block, a statement with a sound drop-down.
 */
import { defineBlocks, dropdown, row } from '../defineBlocks';
import { sounds } from './Orvane_Dibbit_Dropdown';

export function createSoundsBlocks(): void {
  defineBlocks('sound', [row.statement('dibbit_sounds_play_sound', dropdown('SOUND', sounds))]);
}
