/** Tells whether the open program can be written in C++, also while no code viewer is open: the Devices panel goes by it. */
import { appState } from '../AppInfo';
import { hasMixedModeBlocks } from '../BlockEditor/Core/programChecks';
import { onProgramChange } from '../BlockEditor/Core/programListeners';
import { GlobalEventSystem } from '../GlobalEventSystem';

export function followCppObstacle(): void {
  let told = false;
  const check = () => {
    const isDisabled = appState.getAppState().mode === 'Blocks' && hasMixedModeBlocks();
    if (isDisabled === told) return;
    told = isDisabled;
    GlobalEventSystem.fireEvent('RightPanel.DisableCPPConversion', isDisabled);
  };
  onProgramChange(({ type, changesProgram }) => (changesProgram || type === 'finished_loading') && check());
  GlobalEventSystem.on('ProjectManager.ProjectLoad', check);
  appState.registerEventListener(check);
}
