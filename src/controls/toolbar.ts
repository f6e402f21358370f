import { createStore } from '../store';

/** The robot toolbar's view of the run and the connection, which others only read. */
export interface RobotToolbarState {
  isPlaying: boolean;
  brainConnected: boolean;
  controllerConnected: boolean;
  brainNeedsUpdate: boolean;
  isBLEConnecting: boolean;
}

export const robotToolbarStore = createStore<RobotToolbarState>({
  isPlaying: false,
  brainConnected: false,
  controllerConnected: false,
  brainNeedsUpdate: false,
  isBLEConnecting: false,
});

/** Others stop the running project through this, for example before they send files to the robot. */
export const ROBOT_TOOLBAR_CONTROL: { stopProject: () => void } = { stopProject: () => {} };
