/** What the live blocks of the small robots do alike with inputs and sensor values. */

import { clamp } from '@pelmora/basics';
import { type BlockArgs, type BlockUtility, Cast } from '@pelmora/blockvm';
import type { MotionEvents } from '../../../HardwareInterface/controllers/OrvaneDibbitPelloSensors';

/** The block lasts until its move is over. */
export const waits = (args: BlockArgs) => !Cast.toBoolean(args.anddontwait_mutator);

export const between = (least: number, most: number, value: unknown): number =>
  clamp(Cast.toNumber(value), least, most);

/** Readings are not-a-number until the robot has reported. */
export const reading = (value: number): number => (Number.isNaN(value) ? 0 : value);

/** True once for each crash. A loop looks at its condition again during its pause, and finds what it has found before. */
export function takeCrash(imu: MotionEvents, { stackFrame }: BlockUtility): boolean {
  const isPausing = stackFrame.timer !== undefined;
  const crash = imu.crash || (isPausing && stackFrame.hasCrashed === true);
  stackFrame.hasCrashed = crash;
  if (crash) void imu.clearCrashFlag();
  return crash;
}
