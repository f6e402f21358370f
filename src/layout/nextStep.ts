/** What a beginner does next, until a first program has run. */
export interface Progress {
  /** Blocks hang under a hat. */
  hasBlocks: boolean;
  isConnected: boolean;
  /** The blocks to choose from can be seen. */
  showsPalette: boolean;
}

export function nextStep({ hasBlocks, isConnected, showsPalette }: Progress): string {
  if (!hasBlocks) return showsPalette ? 'hint.blocks' : 'hint.groups';
  return isConnected ? 'hint.start' : 'hint.robot';
}
