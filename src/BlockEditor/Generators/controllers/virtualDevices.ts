/** The Python names of a virtual robot's devices, by what a block's field holds. */
import { VirtualRCManager } from '@pelmora/robot-config';
import type { Line } from './place';

/**
 * These words go unchanged to getDevicesOfType(), so they must be spelt as the robot's
 * configuration spells its kinds.
 */
export type VirtualKind = 'motor' | 'bumper' | 'line' | 'color' | 'optical' | 'rotation' | 'distance';
/**
 * Takes what the field stores and returns a Python name; a lookup that finds none throws or falls
 * back to a fixed name.
 */
type Lookup = (stored: string) => string;

/**
 * Capitals are ignored. If several devices share a name, the last one wins; if none matches, the
 * result is undefined and the caller decides what happens.
 */
const onRobot = (kind: VirtualKind, stored: string): string | undefined =>
  VirtualRCManager.getDevicesOfType(kind).findLast(({ name }) => name.toLowerCase() === stored.toLowerCase())
    ?.pyName;

/**
 * The return type `never` lets this stand after `||` or `??` where a string is expected.
 */
function refuse(message: string): never {
  throw new Error(message);
}

/**
 * An empty Python name is refused like a missing one. `word` changes only the message, as in
 * `incorrect color sensor name`.
 */
const ofRobot =
  (kind: VirtualKind, word: string = kind): Lookup =>
  (stored) =>
    onRobot(kind, stored) || refuse(`incorrect ${word} name: ${stored}`);

/** Kelda's programs also know the names that devices have on other robots. */
const ofAnyRobot =
  (kind: VirtualKind, names: Record<string, string>, otherwise: Lookup): Lookup =>
  (stored) => {
    // The keys of `names` must therefore be in small letters, and a message from `otherwise` shows
    // the name in small letters too.
    const name = stored.toLowerCase();
    // The robot's own device comes first, then the table, then the fallback. If the robot has no
    // DistanceLeft, the table turns `distanceleft` into `left_distance`. The Map finds only the
    // listed keys, not members that every object inherits.
    return onRobot(kind, name) || new Map(Object.entries(names)).get(name) || otherwise(name);
  };

/**
 * The robot is not asked, and capitals count: `DistanceLeft` gives `left_distance`, but
 * `distanceleft` throws.
 */
const fixed =
  (names: Record<string, string>, word: string): Lookup =>
  (stored) =>
    new Map(Object.entries(names)).get(stored) ?? refuse(`incorrect ${word} name`);

/** A kind that a line does not name here is looked up in the configuration on a virtual robot too. */
export const virtualGetters: Record<Line, Partial<Record<VirtualKind, Lookup>>> = {
  kelda: {
    motor: ofRobot('motor'),
    bumper: ofRobot('bumper'),
    line: ofAnyRobot(
      'line',
      {
        bottomlinetracker: 'bottom_line_tracker',
        middlelinetracker: 'middle_line_tracker',
        toplinetracker: 'top_line_tracker',
      },
      (name) => refuse(`incorrect line tracker name: ${name}`),
    ),
    optical: ofAnyRobot(
      'optical',
      { rolleroptical: 'roller_optical', frontoptical: 'front_optical' },
      () => 'optical',
    ),
    rotation: ofAnyRobot('rotation', { pusherrotation: 'pusher_rotation' }, () => 'rotation'),
    distance: ofAnyRobot(
      'distance',
      {
        distance: 'distance',
        bottomdistance: 'bottom_distance',
        distanceleft: 'left_distance',
        distanceright: 'right_distance',
        distancecenter: 'center_distance',
        frontdistance: 'front_distance',
      },
      (name) => refuse(`incorrect distance name: ${name}`),
    ),
  },
  torra: {
    motor: fixed({ ForkMotorGroup: 'fork_motor_group' }, 'motor'),
    bumper: fixed({ Bumper: 'bumper' }, 'bumper'),
    optical: fixed({ Optical: 'optical' }, 'optical'),
    rotation: fixed({ Rotation: 'rotation' }, 'rotation'),
    distance: fixed(
      { DistanceLeft: 'left_distance', DistanceRight: 'right_distance', DistanceCenter: 'center_distance' },
      'distance',
    ),
  },
  mibo: {
    motor: ofRobot('motor'),
    bumper: ofRobot('bumper'),
    color: ofRobot('color', 'color sensor'),
    optical: ofRobot('optical'),
    distance: ofRobot('distance'),
  },
};
