import { loadWizard } from '@pelmora/robot-config';
import { currentLine } from '../../lines';
import type { View } from '../../lines/types';

/** The wizard lives only while the side panel shows it: closing the panel drops a device that is half added. */
export const loadDevicesPanel: View = async () => {
  // The generators bring the words of the robot's library, which no device may be called.
  const [Wizard] = await Promise.all([loadWizard(), currentLine.robots.brain.generate?.()]);
  return ({ isShowing }) => (isShowing ? <Wizard /> : null);
};
