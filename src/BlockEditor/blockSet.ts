/** The blocks and palette of the built product line. */
import { targetIsDibbit } from '../targetPlatform';
import { createDibbitBlocks } from './Blocks/Dibbit/Dibbit_Blocks';
import { createThemes } from './Blocks/theme';

/** Runs before the first workspace is made, and again when the palette's layout changes. It replaces what was there. */
export function createBlockSet(): void {
  createThemes();
  if (targetIsDibbit) createDibbitBlocks();
}
