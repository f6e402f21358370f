/** The rows of the Dustrun robot's own senses. */
import { MM_PER_INCH } from '@pelmora/basics';
import type { Readings, Sighting } from '@pelmora/playground-engine';
import { i18n } from '../i18n';
import {
  addRow,
  deviceRows,
  getDeviceData,
  type RowBuilder,
  type Unit,
  type Value,
} from './MonitorDataHelpers';

type Brain = Partial<Readings['ai']>;
type Axis = 'X' | 'Y';

const distanceSort = (a: Sighting, b: Sighting) => a.Distance - b.Distance;

/**
 * The filter makes a new array, so sorting does not disturb the order in the robot's report. With
 * sightings at 300 and 120 the one at 120 is returned; without a report or a match the result is
 * undefined.
 */
const nearest = (sense: Brain['vision'], name: string): Sighting | undefined =>
  sense?.objectsDetected.filter(({ Name }) => Name === name).sort(distanceSort)[0];

/** The robot always knows where its base is. */
const known = (brain: Brain, name: string) => (name === 'Base' && brain.base) || nearest(brain.vision, name);

/**
 * 0 stands for an angle of 0 as well as for nothing in sight; the Sees row tells the two apart for
 * things other than the base.
 */
export const seesObjectDirection = (brain: Brain, name: string): number => known(brain, name)?.Angle ?? 0;

/** What is in the way is at least as far off as the robot sees, while none is in sight. */
export const seesObjectDistance = (brain: Brain, name: string): number =>
  known(brain, name)?.Distance ?? (brain.vision && (name === 'Obstacle' || name === 'Hazard') ? 1000 : 0);

/**
 * The robot's own position comes from its player record, since it does not look for itself among
 * the sightings. An unknown position gives 0 on either axis.
 */
export const seesObjectLocation = (brain: Brain, name: string, axis: Axis): number =>
  (name === 'Dustrun' ? brain.player : known(brain, name))?.[axis] ?? 0;

/**
 * Both properties are taken from the nearest hostile, so level and health shown together belong to
 * the same one.
 */
export const seesEnemyHealthAndLevel = (brain: Brain, property: 'health' | 'level'): number =>
  nearest(brain.vision, 'Hostile')?.[property] ?? 0;

/** What blocks call the things, and what the robot's senses call them. */
const things = {
  minerals: 'Minerals',
  enemy: 'Hostile',
  base: 'Base',
  obstacle: 'Obstacle',
  hazard: 'Hazard',
  dustrun: 'Dustrun',
};

/**
 * Fields that are missing fall to 0 in addRow, while the comparison with true turns a missing
 * attack flag into a no. The last two rows are worked out from the sightings instead of being read
 * from a field.
 */
const ownRows = deviceRows(
  'ai',
  [
    ['Battery', 'battery', ({ battery }) => battery, '%'],
    ['MineralsStored', 'mineralsStored', ({ mineralsStored }) => mineralsStored],
    ['Capacity', 'capacity', ({ capacity }) => capacity],
    ['Level', 'level', ({ level }) => level],
    ['Exp', 'exp', ({ exp }) => exp],
    ['UnderAttack', 'underAttack', ({ isUnderAttack }) => isUnderAttack === true],
    ['EnemyLevel', 'enemyLevel', (brain) => seesEnemyHealthAndLevel(brain, 'level')],
    ['EnemyCharge', 'enemyCharge', (brain) => seesEnemyHealthAndLevel(brain, 'health')],
  ],
  'robot',
);

export const buildDustrunDataFunction =
  (name: string): RowBuilder =>
  (rows, raw) => {
    // The name is both the device to look up and the prefix of the keys, here and in the loop
    // below, where "Dustrun" would give DustrunDistanceMM_minerals.
    ownRows(name, name)(rows, raw);
    const brain = getDeviceData(raw, name, 'ai') ?? {};
    // Each continue ends the rows for things that need no more. The robot itself gets its location
    // only, obstacles and hazards also sight and distance, the base a direction too, and minerals
    // and enemies smell as well.
    for (const [thing, seenAs] of Object.entries(things)) {
      const add = (key: string, label: string, value: Value, unit?: Unit) =>
        addRow(
          rows,
          `${name}${key}_${thing}`,
          i18n.t(`monitor.pg.${label}`, { name: i18n.t(`blockeditor:${thing}`) }),
          value,
          unit,
        );
      const addLength = (key: string, label: string, millimetres: number) => {
        add(`${key}MM`, label, millimetres, 'mm');
        add(`${key}IN`, label, millimetres / MM_PER_INCH, 'in');
      };
      for (const axis of ['X', 'Y'] as const)
        addLength(`Location${axis}`, `thing${axis}`, seesObjectLocation(brain, seenAs, axis));
      if (thing === 'dustrun') continue;
      // Asks the sightings directly and not through known, which would count the base as seen even
      // when it is out of sight.
      add('Sees', 'sees', nearest(brain.vision, seenAs) !== undefined);
      addLength('Distance', 'thingDistance', seesObjectDistance(brain, seenAs));
      if (thing === 'obstacle' || thing === 'hazard') continue;
      add('Direction', 'thingDirection', seesObjectDirection(brain, seenAs), '°');
      if (thing === 'base') continue;
      add('Smells', 'smells', nearest(brain.smell, seenAs) !== undefined);
      // Without a scent the angle is undefined, and addRow shows it as 0.
      add('SmellDirection', 'smellDirection', nearest(brain.smell, seenAs)?.Angle, '°');
    }
  };
