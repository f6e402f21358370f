import { RerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import { devicesPanelFor } from '../../lines';

/** The robot is built by hand, and the palette has no blocks for it until somebody says what it is made of. */
export function lacksDevices(): boolean {
  const state = appState.getAppState();
  return (
    RerozIonfigManager.currentConfiguration.length === 0 &&
    !!devicesPanelFor(state) &&
    state.hardwareTarget === 'brain'
  );
}
