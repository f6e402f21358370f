import { createStore } from '../store';
import { createPort } from './port';

/** The robot toolbar's view of the run and the connection, which others only read. */
export interface RobotToolbarState {
  isPlaying: boolean;
  brainConnected: boolean;
  controllerConnected: boolean;
  armConnected: boolean;
  brainNeedsUpdate: boolean;
  isBLEConnecting: boolean;
}

export const robotToolbarStore = createStore<RobotToolbarState>({
  isPlaying: false,
  brainConnected: false,
  controllerConnected: false,
  armConnected: false,
  brainNeedsUpdate: false,
  isBLEConnecting: false,
});

export const runControlPort = createPort<{ stop(): void }>();

/** Others stop the running project through this, for example before they send files to the robot. */
export const ROBOT_TOOLBAR_CONTROL = { stopProject: (): void => runControlPort.current?.stop() };

/** Connected on the lines whose programs are sent to a controller. */
export const downloadPort = createPort<{ downloadOrBuild(): void }>();
