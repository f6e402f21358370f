import { targetIsDibbit } from '../targetPlatform';

/** The blocks of most product lines are still to be made. */
export const lineHasBlocks = targetIsDibbit;
