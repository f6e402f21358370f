/** What a beginner does next, until a first program has run. */
export interface Progress {
  /** Blocks besides the hat that every program starts with. */
  hasBlocks: boolean;
  isConnected: boolean;
}

export function nextStep({ hasBlocks, isConnected }: Progress): string {
  if (!hasBlocks) return 'hint.blocks';
  return isConnected ? 'hint.start' : 'hint.robot';
}
