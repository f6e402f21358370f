/** What the window knows of the controller that programs are sent to. */
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { DownloadPlatformInterface } from '../../HardwareInterface/DownloadPlatform/DownloadPlatformInterface';
import { getInterface } from '../../HardwareInterface/HWInterface';
import { DeviceConnectionState, UpdateNeededOptions } from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { createStore } from '../../store';

const { Connected, Connecting, Disconnected } = DeviceConnectionState;

export interface ControllerState {
  /** Held from the start: browsers show their lists of devices only when they are asked inside the click itself. */
  platform?: DownloadPlatformInterface;
  connection: DeviceConnectionState;
  /** A robot is connected, or its link was lost and the host is trying to get it back. */
  hadRobot: boolean;
  /** A brain is there and takes programs, on a link of its own or behind its handheld controller. */
  brainConnected: boolean;
  /** Counts connections. What was known of a brain may be wrong when it comes back, since others use it, too. */
  arrivals: number;
  controllerConnected: boolean;
  /** Somebody has pressed Disconnect, and the links are being closed. */
  isSentAway: boolean;
  /** A handheld controller is in its update mode: it works again when it has been recovered. */
  handheldWaits: boolean;
  needsUserPort: boolean;
  /** Only while something is connected. */
  brainData?: RobotInfo;
  /** The step of the firmware update that runs: a text key. */
  updateStep?: string;
}

export const controllerStore = createStore<ControllerState>({
  connection: Disconnected,
  hadRobot: false,
  brainConnected: false,
  arrivals: 0,
  controllerConnected: false,
  isSentAway: false,
  handheldWaits: false,
  needsUserPort: false,
});

export const brainNeedsUpdate = ({ brainConnected, brainData }: ControllerState): boolean =>
  brainConnected && brainData?.robotNeedsFirmwareUpdate === UpdateNeededOptions.NeedsUpdate;
export const controllerNeedsUpdate = ({ brainData }: ControllerState): boolean =>
  brainData?.controllerNeedsFirmwareUpdate === UpdateNeededOptions.NeedsUpdate;

/** The browser only reports a handheld that was chosen before. `isKnown` is for one that was connected until now. */
export async function lookForWaitingHandheld(isKnown = false): Promise<void> {
  const isFound = isKnown || Boolean(await controllerStore.get().platform?.isHandheldWaiting());
  if (isFound && !controllerStore.get().controllerConnected) controllerStore.set({ handheldWaits: true });
}

function look(platform: DownloadPlatformInterface, connection: DeviceConnectionState): void {
  const isThere = connection === Connected && platform.connectionState === Connected;
  const brainConnected = isThere && platform.isBrainConnected();
  const controllerConnected = isThere && platform.isControllerConnected;
  const brainData = isThere ? platform.getRobotInfo() : undefined;
  const {
    arrivals,
    brainConnected: wasConnected,
    brainData: before,
    handheldWaits,
    hadRobot,
  } = controllerStore.get();
  // A brain on a cable can appear before a different one on Bluetooth has gone.
  const hasCome = brainConnected && !(wasConnected && brainData?.serial === before?.serial);
  controllerStore.set({
    platform,
    connection,
    hadRobot: connection === Connected || (connection === Connecting && hadRobot),
    brainConnected,
    arrivals: arrivals + (hasCome ? 1 : 0),
    controllerConnected,
    handheldWaits: handheldWaits && !controllerConnected,
    needsUserPort: isThere && platform.needsUserPort,
    brainData,
  });
}

/** The platform of this run, followed from the first call on. Nothing where this host has none, or it did not load. */
export async function holdPlatform(): Promise<DownloadPlatformInterface | undefined> {
  const platform = await getInterface();
  if (!(platform instanceof DownloadPlatformInterface)) return undefined;
  if (controllerStore.get().platform) return platform;
  const lookAgain = () => look(platform, controllerStore.get().connection);
  GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state) => look(platform, state));
  GlobalEventSystem.on('HWInterface.ConnectionStateChangeUserPort', lookAgain);
  GlobalEventSystem.on('HWInterface.BrainInfoUpdated', lookAgain);
  look(platform, platform.connectionState);
  return platform;
}
