import { waitms } from '../helpers';
import { showBlocks } from './BlockWorkspace';
import { drawn } from './drawn';

/** The first project may take longer: it may even wait for an answer, which needs the whole window. In milliseconds. */
const firstProjectLimit = 100;

/**
 * Fills the window: first the blocks, at once with the program in them, then all that stands around it. Fails when a part
 * cannot be loaded.
 */
export async function showWindow(firstProject: Promise<void>): Promise<void> {
  await Promise.race([firstProject.catch(() => {}), waitms(firstProjectLimit)]);
  await showBlocks();
  await drawn();
  const { completeWindow } = await import('./completeWindow');
  completeWindow();
}
