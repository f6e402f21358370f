/** What the top bar says of a controller, from all that is known of it just now. */
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { type RobotWords, robotWords } from '../toolbar/robotWords';
import { runControl } from '../toolbar/runs';
import { type ControllerState, controllerStore } from './controllerLink';
import { currentSlot } from './program';
import { programStore } from './programWatch';
import { holdsOpenProgram } from './slotPrograms';

/**
 * The brain decides first: with it the handheld only changes 'brain' to 'handheld'. A handheld
 * alone is 'noBrain' only while the connection is Connected; in other states it stays 'unknown'.
 */
const deviceOf = ({ connection, brainConnected, controllerConnected }: ControllerState) => {
  if (brainConnected) return controllerConnected ? 'handheld' : 'brain';
  return connection === DeviceConnectionState.Connected && controllerConnected ? 'noBrain' : 'unknown';
};

export function controllerWords(): RobotWords {
  const state = controllerStore.get();
  const { connection, hadRobot } = state;
  // The slot is passed on only if it holds the open program. Otherwise it is undefined, so the
  // words cannot name a slot with something else in it.
  return robotWords({ connection, hadRobot, linkIcon: 'link' }, runControl.store.get().phase, {
    device: deviceOf(state),
    isUpdating: state.updateStep !== undefined,
    runs: programStore.get().runs,
    slot: holdsOpenProgram(currentSlot()) ? currentSlot() : undefined,
  });
}
