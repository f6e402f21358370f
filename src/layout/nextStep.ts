/** What a beginner does next, until a first program has run. */
export interface Progress {
  /** Blocks hang under a hat. */
  hasBlocks: boolean;
  isConnected: boolean;
  /** The blocks to choose from can be seen. */
  showsPalette: boolean;
  /** The program has to be sent to the robot first. */
  downloads?: boolean;
}

export function nextStep({ hasBlocks, isConnected, showsPalette, downloads }: Progress): string {
  if (!hasBlocks) return showsPalette ? 'hint.blocks' : 'hint.groups';
  if (downloads) return 'hint.download';
  return isConnected ? 'hint.start' : 'hint.robot';
}
