/** What a beginner does next, until a first program has run. */
export interface Progress {
  /** Blocks hang under a hat. */
  hasBlocks: boolean;
  isConnected: boolean;
  /** The blocks to choose from can be seen. */
  showsPalette: boolean;
  /** The program has to be sent to the robot first. There it starts at once, or waits for Start. */
  downloads?: 'starts' | 'waits';
  isSent?: boolean;
  /** The robot is built by hand, and the palette has no blocks for it until somebody says how. */
  lacksDevices?: boolean;
  /** The arm's button is called Run. */
  isForArm?: boolean;
}

export function nextStep({
  hasBlocks,
  isConnected,
  showsPalette,
  downloads,
  isSent,
  lacksDevices,
  isForArm,
}: Progress): string {
  // Who has the robot at hand sees each later step happen.
  if (downloads && !isConnected) return 'hint.connect';
  if (!hasBlocks && lacksDevices) return 'hint.devices';
  if (!hasBlocks) return showsPalette ? 'hint.blocks' : 'hint.groups';
  if (downloads) return isSent ? 'hint.sent' : `hint.download.${downloads}`;
  if (!isConnected) return 'hint.robot';
  return isForArm ? 'tutorial.run.text' : 'hint.start';
}
