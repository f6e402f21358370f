/** Keeps blocks and palette in step with a robot that can be configured: its devices, its generation, real or virtual. */
import { RerozIonfigManager, VirtualRerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../AppInfo';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { rebuildToolboxDebounced } from '../toolboxController';
import { getCurrentMainController, getMainWorkspace } from './BlockEditorController';
import { createBlockSet } from './blockSet';
import { updateDirectionNames, updatePneumaticCylinderNames } from './ConfigData/blockPasses';
import { onMainWorkspace } from './Core/programListeners';

function followTarget(): void {
  let known = appState.getAppState();
  appState.registerEventListener((state) => {
    const isOtherGeneration = state.targetGen !== known.targetGen;
    const isOtherTarget = isOtherGeneration || state.targetMode !== known.targetMode;
    known = state;
    if (!isOtherTarget) return;
    createBlockSet();
    // The arrows on a brain's buttons are those of the generation in which their block was made.
    if (isOtherGeneration) getCurrentMainController()?.rebuildWorkspaceBlocks();
    rebuildToolboxDebounced();
  });
}

/** A block that comes into the program shows the names that its device has now, also in the hand. Many at once cost one walk. */
function regenerateNames(): void {
  let isDue = false;
  const onChange = ({ type }: { type: string }) => {
    if (type !== 'create' || isDue) return;
    isDue = true;
    queueMicrotask(() => {
      isDue = false;
      updateDirectionNames();
      updatePneumaticCylinderNames();
    });
  };
  onMainWorkspace(() => getMainWorkspace()?.addChangeListener(onChange));
}

/** Called once, at the start. */
export function followRobot(): void {
  RerozIonfigManager.addDeviceChangeListener(rebuildToolboxDebounced);
  VirtualRerozIonfigManager.addModelChangeListener(rebuildToolboxDebounced);
  GlobalEventSystem.on('ProjectManager.ProjectLoad', rebuildToolboxDebounced);
  followTarget();
  regenerateNames();
}
