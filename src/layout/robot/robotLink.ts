/** What the window knows about the robot: is it there, how full is its battery, does it need new firmware. */
import { robotToolbarStore } from '../../controls/toolbar';
import { DeviceConnectionState, UpdateNeededOptions } from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { createStore } from '../../store';
import { currentTargetName } from '../../targetPlatform';
import type { IconName } from '../../widget/Icon';
import type { RunPhase } from '../toolbar/runControl';

export interface RobotState {
  connection: DeviceConnectionState;
  /** A robot was here and nobody sent it away: while none is connected, it is lost. */
  hadRobot: boolean;
  /** In percent; -1 while it is not known. */
  battery: number;
  isMoving: boolean;
  /** It refused a line of this run or never answered it, and the program went on without. */
  hasMissedPart: boolean;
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
};

export const robotStore = createStore<RobotState>(noRobot);

const { Disconnected, Connecting, Connected, Scanning, CheckingFirmware } = DeviceConnectionState;

/** Updating and checking robots are there, though they take no program. */
export const isThere = (connection: DeviceConnectionState | undefined): boolean =>
  connection !== undefined && connection !== Disconnected && connection !== Scanning;

/** Below this the motors turn slower than the program says. */
const lowBattery = 20;
export const isBatteryLow = ({ battery }: { battery: number }): boolean =>
  battery >= 0 && battery <= lowBattery;

export interface RobotWords {
  key: string;
  params: { robot: string };
  icon: IconName;
  tone: 'calm' | 'ready' | 'busy' | 'warning';
}

const runWords: Record<RunPhase, string> = {
  idle: 'robot.ready',
  preparing: 'robot.ready',
  running: 'robot.running',
  stepping: 'robot.running',
  paused: 'robot.paused',
  finished: 'robot.finished',
};

/** The robot's state as a child reads it, and the picture beside it. */
export function robotWords(robot: RobotState, phase: RunPhase): RobotWords {
  const { connection, hadRobot } = robot;
  const say = (key: string, tone: RobotWords['tone'], icon: IconName = 'robot'): RobotWords => ({
    key,
    params: { robot: currentTargetName },
    icon,
    tone,
  });
  if (connection === Disconnected)
    return hadRobot ? say('robot.lost', 'warning', 'unlink') : say('robot.find', 'calm', 'search');
  if (connection === Scanning) return say('robot.searching', 'busy', 'search');
  if (connection === Connecting)
    return hadRobot
      ? say('robot.returning', 'warning', 'search')
      : say('robot.connecting', 'busy', 'bluetooth');
  if (connection === CheckingFirmware) return say('robot.checking', 'busy');
  if (connection !== Connected) return say('robot.updating', 'busy', 'download');
  if (phase === 'idle' && isBatteryLow(robot)) return say('robot.hungry', 'warning');
  // "drive forward" without an end goes on between two steps and after the last block, until somebody presses Stop.
  if ((phase === 'paused' || phase === 'finished') && robot.isMoving)
    return say('robot.stillMoving', 'ready');
  if (phase === 'finished' && robot.hasMissedPart) return say('robot.missedPart', 'warning');
  return say(runWords[phase], 'ready');
}

/** It has said who it is; its battery and firmware are known. */
export const isUsable = (connection: DeviceConnectionState) =>
  isThere(connection) && connection !== Connecting;

/** Follows the robot's link. `isExpected` says that the person ended the connection. */
export function showConnection(connection: DeviceConnectionState, isExpected = false): void {
  const hadRobot = connection === Connected || (robotStore.get().hadRobot && !isExpected);
  // What was known of a robot is no longer true once its link is gone, even if it comes back.
  robotStore.set(isUsable(connection) ? { connection, hadRobot } : { ...noRobot, connection, hadRobot });
  robotToolbarStore.set({
    brainConnected: connection === Connected,
    isBLEConnecting: connection === Connecting || connection === Scanning,
  });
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
  robotToolbarStore.set({ brainNeedsUpdate: needsUpdate });
}
