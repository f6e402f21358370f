import type { TextKey } from '../textKeys';

/** What a beginner does next, until a first program has run. */
export interface Progress {
  /** A block follows the arrow keys. */
  isMovedByKeys?: boolean;
  /** Blocks hang under a hat. */
  hasBlocks: boolean;
  isConnected: boolean;
  /** Somebody has thrown away the hat under which the program hangs. */
  lacksStart?: boolean;
  /** The blocks to choose from can be seen. */
  showsPalette: boolean;
  /** The program has to be sent to the robot first. There it starts at once, or waits for Start. */
  downloads?: 'starts' | 'waits';
  isSent?: boolean;
  /** The robot is built by hand, and the palette has no blocks for it until somebody says how. */
  lacksDevices?: boolean;
  flies?: boolean;
  /** The program takes off and lands. */
  isFlight?: boolean;
  /** The arm's button is called Run. */
  isForArm?: boolean;
  /** The project came with a virtual robot, and there may be a real one on the desk. */
  hasOtherRobot?: boolean;
}

export function nextStep({
  isMovedByKeys,
  hasBlocks,
  lacksStart,
  isConnected,
  showsPalette,
  downloads,
  isSent,
  lacksDevices,
  flies,
  isFlight,
  isForArm,
  hasOtherRobot,
}: Progress): TextKey {
  if (isMovedByKeys) return 'blockKeys.place';
  if (!hasBlocks && lacksDevices) return 'hint.devices';
  if (!hasBlocks && lacksStart) return 'run.noStart';
  if (!hasBlocks) return showsPalette ? 'hint.blocks' : 'hint.groups';
  if (flies && !isFlight) return 'flight.hint.landing';
  if (!isConnected) return downloads ? 'hint.connect' : 'hint.robot';
  if (downloads && !isSent) return `hint.download.${downloads}`;
  if (downloads) return flies ? 'flight.hint.sent' : 'hint.sent';
  if (hasOtherRobot) return 'hint.playground';
  return isForArm ? 'tutorial.run.text' : 'hint.start';
}
