/** The categories of the controllers' palettes, and what decides whether a part of one is there. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { isVirtualRobot } from '../../../AppInfo';
import type { TextKey } from '../../../textKeys';
import type { Category, Entry } from '../toolbox';

const named =
  (name: TextKey, id: string, style = `${id}_category`) =>
  (...parts: Entry[][]): Category => ({ name, id, style, entries: parts.flat() });

export const category = {
  drivetrain: named('category_drivetrain', 'drivetrain'),
  motion: named('category_motion', 'motion'),
  arm: named('category_arm', 'arm'),
  signalTower: named('category_signal_tower', 'looks'),
  controller: named('category_controller', 'controller'),
  screen: named('category_screen', 'screen'),
  sound: named('Sound', 'sound', 'sounds_category'),
  sensing: named('Sensing', 'sensing'),
  vision: named('category_vision', 'vision'),
  aiVision: named('category_ai_vision', 'ai_vision'),
  console: named('Console', 'console'),
};

/** A category appears with its first block. */
export function filled(categories: Category[]): Category[] {
  const [first, ...others] = categories.filter(({ entries }) => entries.length > 0);
  if (!first) return [];
  // Tells people who miss the driving blocks that they have to add devices.
  const hint = when(!isVirtualRobot() && devices().length === 0, [{ label: 'palette.addDevices' }]);
  return [{ ...first, entries: [...hint, ...first.entries] }, ...others];
}

export const when = (isWanted: boolean, ...parts: Entry[][]): Entry[] => (isWanted ? parts.flat() : []);

const devices = () => RerozIonfigManager.currentConfiguration ?? [];

export const { drivetrainHasGyro } = RerozIonfigManager;

/** Settings that cannot be read switch nothing on; they never cost the palette. */
function isSwitchedOn(config: string | undefined, feature: string): boolean {
  try {
    return JSON.parse(config ?? '')[feature] === true;
  } catch {
    return false;
  }
}

const anyAIVisionHas = (feature: 'AIObjects' | 'tags') => (): boolean =>
  devices().some(
    ({ deviceType, setting }) => deviceType?.name === 'AIVision' && isSwitchedOn(setting?.config, feature),
  );

export const aiVisionSensingAIObject = anyAIVisionHas('AIObjects');
export const aiVisionSensingAprilTags = anyAIVisionHas('tags');
