/** What the top bar says of the robot: worked out from what is known of robot, controller and run, whenever it is drawn. */
import type { Answer } from '../../HardwareInterface/types/Answer';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { currentTargetName } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import type { IconName } from '../../widget/Icon';
import type { RunPhase } from './runControl';

const { Disconnected, Connecting, Connected, Scanning } = DeviceConnectionState;

/** Below this the motors turn slower than the program says. */
const lowBattery = 20;
export const isBatteryLow = ({ battery = -1 }: { battery?: number }): boolean =>
  battery >= 0 && battery <= lowBattery;

/** What is known of a small robot, which runs each program live. */
export interface LiveFacts {
  connection: DeviceConnectionState;
  /** A robot was here and nobody sent it away: while none is connected, it is lost. */
  hadRobot: boolean;
  /** In percent; -1 while it is not known. */
  battery: number;
  isMoving: boolean;
  /** It refused a line of this run or never answered it, and the program went on without. */
  hasMissedPart: boolean;
}

export interface RobotFacts extends Partial<LiveFacts> {
  connection: DeviceConnectionState;
  /** The line's robot, unless it is said otherwise. */
  name?: string;
  /** For a link that is being made. */
  linkIcon?: IconName;
  /** Why it takes no moves: a text key. */
  troubleKey?: TextKey;
}

/** What there is to say of a controller that keeps its programs. */
export interface ControllerFacts {
  /** What is connected: a brain, a handheld controller with or without one, or something that has not said yet. */
  device: 'brain' | 'handheld' | 'noBrain' | 'unknown';
  isUpdating: boolean;
  /** Whether a program runs. Unknown while its end was not reported. */
  runs: Answer;
  /** The slot, counted from 0, that the open program is in just as it is. */
  slot?: number;
}

export interface RobotWords {
  key: TextKey;
  params: { robot: string; slot?: number };
  icon: IconName;
  tone: 'calm' | 'ready' | 'busy' | 'warning';
}

const runWords: Record<RunPhase, TextKey> = {
  idle: 'robot.ready',
  preparing: 'robot.ready',
  running: 'robot.running',
  stepping: 'robot.running',
  paused: 'robot.paused',
  finished: 'robot.finished',
};

/** The robot's state as a child reads it, and the picture beside it. */
export function robotWords(robot: RobotFacts, phase: RunPhase, controller?: ControllerFacts): RobotWords {
  const { connection, hadRobot, name = currentTargetName, linkIcon = 'bluetooth', troubleKey } = robot;
  const say = (key: TextKey, tone: RobotWords['tone'], icon: IconName = 'robot'): RobotWords => ({
    key,
    params: { robot: name, slot: (controller?.slot ?? 0) + 1 },
    icon,
    tone,
  });
  const takesPrograms = !controller || controller.device === 'brain' || controller.device === 'handheld';
  if (controller?.isUpdating) return say('robot.updating', 'busy', 'download');
  // People pull the cable on purpose, so that the robot can drive: this is no case for a dialog.
  const mayRun = !!controller && controller.runs !== 'no';
  if (mayRun && !takesPrograms) return say('controller.gone', 'warning', 'search');
  if (connection === Disconnected)
    return hadRobot ? say('robot.lost', 'warning', 'unlink') : say('robot.find', 'calm', 'search');
  if (connection === Scanning) return say('robot.searching', 'busy', 'search');
  if (connection === Connecting && hadRobot) return say('robot.returning', 'warning', 'search');
  if (controller?.device === 'noBrain') return say('controller.noBrain', 'warning', 'controller');
  if (connection === Connecting || !takesPrograms) return say('robot.connecting', 'busy', linkIcon);
  if (connection !== Connected) return say('robot.updating', 'busy', 'download');
  if (troubleKey) return say(troubleKey, 'warning', 'warning');
  // It runs until it has answered Stop. Not every link can ask the robot.
  if (phase === 'idle' && mayRun)
    return say(controller.runs === 'yes' ? 'robot.running' : 'controller.mayRun', 'ready');
  if (phase === 'idle' && isBatteryLow(robot)) return say('robot.hungry', 'warning');
  // "drive forward" without an end goes on between two steps and after the last block, until somebody presses Stop.
  if ((phase === 'paused' || phase === 'finished') && robot.isMoving)
    return say('robot.stillMoving', 'ready');
  // The arm first goes to its start position.
  if (phase === 'preparing' && robot.isMoving) return say('robot.moving', 'busy');
  if (phase === 'finished' && robot.hasMissedPart) return say('robot.missedPart', 'warning');
  if ((phase === 'idle' || phase === 'preparing') && controller?.slot !== undefined)
    return say('download.sent', 'ready', 'check');
  return say(runWords[phase], 'ready', controller?.device === 'handheld' ? 'controller' : 'robot');
}
