import type { Store } from '../store';
import { createPort } from './port';

export const runControlPort = createPort<{
  stop(): void;
  /** `isConnected`: the robot of the open project is there and takes a program. */
  store: Pick<Store<{ isConnected: boolean }>, 'get' | 'subscribe'>;
}>();

export const isRobotConnected = (): boolean => runControlPort.current?.store.get().isConnected === true;

/** Others stop the running project through this, for example before they send files to the robot. */
export const ROBOT_TOOLBAR_CONTROL = { stopProject: (): void => runControlPort.current?.stop() };

/** Connected on the lines whose programs are sent to a controller. */
export const downloadPort = createPort<{
  downloadOrBuild(): void;
  /** Which of the two it does now. */
  offersBuild(): boolean;
  /** The open program is on the robot, just as it is. */
  isSent(): boolean;
  /** It has gone to a robot, just as it is. Others may have sent theirs since. */
  wasSent(): boolean;
  /** Calls the listener whenever that may have changed. Answers the end. */
  subscribe(listener: () => void): () => void;
}>();
