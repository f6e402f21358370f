import { askBeforeLeaving } from '@pelmora/basics';
import { type ConfigurableLine, loadWizard, loadWizardControl } from '@pelmora/robot-config';
import { unfinishedDevicePort } from '../../controls/panels';
import { untilFetched } from '../../lateFiles';
import type { Load, View } from '../../lines/types';

const programs: Record<ConfigurableLine, Load<{ setUpGenerators(): void }>> = {
  Kelda: () => import('../../codeGen/kelda'),
  Torra: () => import('../../codeGen/torra'),
  Mibo: () => import('../../codeGen/mibo'),
  Pello: () => import('../../codeGen/pello'),
};

/** A device that is half added is still there when people come back from another panel. */
export async function loadDevicesPanel(line: ConfigurableLine): ReturnType<View> {
  const [Wizard, wizard] = await Promise.all([loadWizard(), loadWizardControl()]);
  // The generators bring the words of the robot's library, which no device may be called. Nobody types one at once.
  void untilFetched(programs[line]).then(({ setUpGenerators }) => setUpGenerators());
  unfinishedDevicePort.connect({
    isThere: () => wizard.getState().isInFlow,
    drop: () => wizard.onEndConfig(),
  });
  // No copy is kept of a device before Done.
  askBeforeLeaving(() => !!wizard.getState().currDeviceObjBuffer);
  return ({ isShowing }) => (isShowing || wizard.getState().isInFlow ? <Wizard /> : null);
}
