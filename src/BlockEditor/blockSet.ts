/** The blocks and palette of the built product line. */
import { targetIsDibbit } from '../targetPlatform';
import { createDibbitBlocks } from './Blocks/Dibbit/Dibbit_Blocks';
import { createThemes } from './Blocks/theme';

const lines: [isBuilt: boolean, create: () => void][] = [[targetIsDibbit, createDibbitBlocks]];

const createOwnBlocks = lines.find(([isBuilt]) => isBuilt)?.[1];

/** The blocks of most product lines are still to be made. */
export const hasBlocks = createOwnBlocks !== undefined;

/** Runs before the first workspace is made, and again when the palette's layout changes. It replaces what was there. */
export function createBlockSet(): void {
  createThemes();
  createOwnBlocks?.();
}
