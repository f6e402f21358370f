/** What the libraries of several controllers have alike. */
import { AIVisionModelValues } from '@pelmora/robot-config';
import { programBasics, threads } from '../programs';
import type { RobotApi } from '../types';
import { sleep, task } from './brain';
import { aiVision, vision } from './cameras';
import { motors } from './motion';
import { roboticArm } from './roboticArm';
import { colorSensor, distance, electromagnet, gps, inertial, optical, rotation } from './sensors';
import { threeWire } from './threeWire';
import { colors, motorUnits, units } from './units';

/**
 * Gathers the parts of the API description into two lists, the second of which starts with
 * everything in the first. The spread copies the list but not the parts, so both share the same
 * objects and a change made inside one part shows in both.
 */
type Parts = Partial<RobotApi>[];

/**
 * `units` holds neither `portType` nor `colorType`, though the sensors here name them; they come
 * from `ports` and `colors`, which are called with what a controller has.
 */
export const ofEveryController: Parts = [
  programBasics,
  threads,
  { enums: units, classes: [task, distance, ...optical], members: [sleep] },
  vision,
];

/**
 * Ids of the AI models whose elements the large controllers offer; their order below is the order
 * in which the elements are listed.
 */
const { ClassroomElements, Pylonix, Shovelry } = AIVisionModelValues;

/** Kelda and Torra. */
export const ofLargeControllers: Parts = [
  ...ofEveryController,
  {
    enums: [colors(), ...motorUnits],
    classes: [
      ...threeWire,
      ...[inertial, gps, rotation, colorSensor('color'), electromagnet],
      ...motors({ areLarge: true, gyros: 'inertial|gps|gyro' }),
    ],
  },
  aiVision(ClassroomElements, Pylonix, Shovelry),
  roboticArm,
];
