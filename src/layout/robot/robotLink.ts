/** What the window knows about the robot: is it there, how full is its battery, does it need new firmware. */
import { DeviceConnectionState, UpdateNeededOptions } from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { createStore } from '../../store';
import type { LiveFacts, RobotFacts } from '../toolbar/robotWords';

export interface RobotState extends LiveFacts, Pick<RobotFacts, 'troubleKey'> {
  firmwareVersion: string;
  updateNeed: UpdateNeededOptions;
}

const noRobot: RobotState = {
  connection: DeviceConnectionState.Disconnected,
  hadRobot: false,
  battery: -1,
  isMoving: false,
  hasMissedPart: false,
  firmwareVersion: '',
  updateNeed: UpdateNeededOptions.Unsure,
  troubleKey: undefined,
};

export const robotStore = createStore<RobotState>(noRobot);

const { Disconnected, Connecting, Connected, Scanning } = DeviceConnectionState;

/** A robot that is updated is there, though it takes no program. */
export const isThere = (connection: DeviceConnectionState | undefined): boolean =>
  connection !== undefined && connection !== Disconnected && connection !== Scanning;

/** It has said who it is; its battery and firmware are known. */
export const isUsable = (connection: DeviceConnectionState) =>
  isThere(connection) && connection !== Connecting;

/** Follows the robot's link. `isExpected` says that the person ended the connection. */
export function showConnection(connection: DeviceConnectionState, isExpected = false): void {
  const hadRobot = connection === Connected || (robotStore.get().hadRobot && !isExpected);
  // What was known of a robot is no longer true once its link is gone, even if it comes back.
  robotStore.set(isUsable(connection) ? { connection, hadRobot } : { ...noRobot, connection, hadRobot });
}

/** The connected robot can take a program. */
export const isReady = (): boolean => robotStore.get().connection === Connected;

export function showRobotInfo({
  robotFirmwareVersion,
  robotNeedsFirmwareUpdate,
  robotNeedsBootloaderUpdate,
  battery,
}: Pick<RobotInfo, 'robotFirmwareVersion' | 'robotNeedsFirmwareUpdate' | 'battery'> &
  Partial<RobotInfo>): void {
  const needsUpdate = [robotNeedsFirmwareUpdate, robotNeedsBootloaderUpdate].includes(
    UpdateNeededOptions.NeedsUpdate,
  );
  robotStore.set({
    firmwareVersion: robotFirmwareVersion.toUserString(),
    updateNeed: needsUpdate ? UpdateNeededOptions.NeedsUpdate : robotNeedsFirmwareUpdate,
    battery,
  });
}
