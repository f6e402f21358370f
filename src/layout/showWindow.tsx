import { waitms } from '../helpers';
import { drawn } from './drawn';
import { drawRoot } from './drawRoot';
import { MasterWrapper } from './MasterWrapper';

/** The first project may take longer: it may even wait for an answer, which needs the whole window. In milliseconds. */
const firstProjectLimit = 100;

/** Draws the first screen: the program with the run buttons. Settles when it can be seen. */
export async function showWindow(firstProject: Promise<void>): Promise<void> {
  await Promise.race([firstProject.catch(() => {}), waitms(firstProjectLimit)]);
  drawRoot(<MasterWrapper />);
  await drawn();
}
