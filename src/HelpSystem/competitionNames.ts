/**
 * The virtual competition robots also answer to the names of the real robots' libraries, and their blocks write those. So the
 * help of a playground command is filed under that name as well.
 */
import { VirtualRCManager } from '@pelmora/robot-config';
import { isVirtualMode } from '../AppInfo';

const halvardNames = new Map([
  ['found_object', 'is_object_detected'],
  ['get_distance', 'object_distance'],
  ['near_object', 'is_near_object'],
  ['stop_project', 'program_stop'],
  ['timer_event', 'event'],
]);

/** Only these robots have a bumper. */
const minsterNames = new Map([...halvardNames, ['on_pressed', 'pressed'], ['on_released', 'released']]);

export const overrideHalvardTextHelp = (name: string): string => halvardNames.get(name) ?? name;
export const overrideMinsterTextHelp = (name: string): string => minsterNames.get(name) ?? name;

/** The name itself, for every other robot. The Rendal robots have Halvard's library. */
export function competitionName(name: string): string {
  const model = isVirtualMode() ? VirtualRCManager.getCurrentModel() : '';
  if (model.startsWith('minster')) return overrideMinsterTextHelp(name);
  return /^(halvard|rendal)/.test(model) ? overrideHalvardTextHelp(name) : name;
}
