import { type ConfigurableLine, loadWizard } from '@pelmora/robot-config';
import type { View } from '../../lines/types';

const programs = {
  Kelda: () => import('../../codeGen/kelda'),
  Torra: () => import('../../codeGen/torra'),
  Mibo: () => import('../../codeGen/mibo'),
  Pello: () => import('../../codeGen/pello'),
};

/** The wizard lives only while the side panel shows it: closing the panel drops a device that is half added. */
export async function loadDevicesPanel(line: ConfigurableLine): ReturnType<View> {
  const [Wizard, { setUpGenerators }] = await Promise.all([loadWizard(), programs[line]()]);
  // The generators bring the words of the robot's library, which no device may be called.
  setUpGenerators();
  return ({ isShowing }) => (isShowing ? <Wizard /> : null);
}
