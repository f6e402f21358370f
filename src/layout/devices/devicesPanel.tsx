import { type ConfigurableLine, loadWizard, loadWizardControl } from '@pelmora/robot-config';
import { unfinishedDevicePort } from '../../controls/panels';
import type { View } from '../../lines/types';

const programs = {
  Kelda: () => import('../../codeGen/kelda'),
  Torra: () => import('../../codeGen/torra'),
  Mibo: () => import('../../codeGen/mibo'),
  Pello: () => import('../../codeGen/pello'),
};

/** The wizard lives only while the side panel shows it: closing the panel drops a device that is half added. */
export async function loadDevicesPanel(line: ConfigurableLine): ReturnType<View> {
  const [Wizard, wizard, { setUpGenerators }] = await Promise.all([
    loadWizard(),
    loadWizardControl(),
    programs[line](),
  ]);
  // The generators bring the words of the robot's library, which no device may be called.
  setUpGenerators();
  unfinishedDevicePort.connect({
    isThere: () => wizard.getState().isInFlow,
    drop: () => wizard.onEndConfig(),
  });
  // No copy is kept of a device before Done, and a camera's colours take long to teach: the browser asks before the tab goes.
  globalThis.addEventListener?.('beforeunload', (event) => {
    if (wizard.getState().currDeviceObjBuffer) event.preventDefault();
  });
  return ({ isShowing }) => (isShowing ? <Wizard /> : null);
}
