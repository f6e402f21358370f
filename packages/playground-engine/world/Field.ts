import type { DeviceCommand, DeviceRecord, EngineMessage, Feedback, RobotDevice } from '../protocol';
import type { Outcome, Scene, Stat, Zone } from '../scene';
import type { Floor } from './Floor';
import type { Physics } from './physics';
import type { Robot } from './Robot';

/** A scene between two resets, as its devices and its rules see it. */
export interface Field {
  readonly scene: Scene;
  readonly zones: Zone[];
  readonly robot: Robot;
  readonly physics: Physics;
  readonly floor: Floor;
  /** How long the program has run, in seconds. */
  readonly time: number;
  random(): number;
  /** Tells the program that a command is finished. */
  answer(command: DeviceCommand): void;
  /** The same, so many seconds from now. */
  answerAfter(seconds: number, command: DeviceCommand): void;
  /** Comes from the first device of that type. */
  feedback(event: Feedback['event'], deviceType: string): void;
  playSound(name: string): void;
  /** Shows how the run went. A game ends with it. */
  conclude(outcome: Outcome, message?: EngineMessage): void;
}

/** What makes a scene a task or a game. */
export interface Rules {
  /** A game is played from its beginning at each start, and ends the program when it is over. */
  isGame?: boolean;
  /** Runs after each step while a program runs. */
  step(): void;
  /** Runs after each step, whether a program runs or not. Answers whether something is still moving. */
  settle?(): boolean;
  stats(): Stat[];
  /** Answers true for a command that is the rules' own to carry out and to answer. */
  obey?(command: DeviceCommand): boolean;
  read?(device: RobotDevice): Partial<DeviceRecord> | undefined;
  /** The program has ended before the game did. */
  onStop?(): void;
}
