/** What has to be true of a block program before it runs in a playground, or is stepped there. */
import { getMainWorkspace, hasMixedModeBlocks } from '../BlockEditor/BlockEditorController';

/** One script can be followed block by block; Python text has no blocks to follow. */
export function checkIfCanStep(): boolean {
  const hats =
    getMainWorkspace()
      ?.getTopBlocks(false)
      .filter(({ type }) => type.includes('events')) ?? [];
  return hats.length === 1 && !hasMixedModeBlocks();
}
