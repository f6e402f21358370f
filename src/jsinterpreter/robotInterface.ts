import type { Cancel } from '@pelmora/blockvm';
import type { ProgramTimer } from '../BlockEditor/Extensions/utils/ProgramTimer';
import type { Sandbox } from './sandbox';

/** What the functions that a program calls may ask of the runner. */
export interface RunServices {
  readonly brainTimer: ProgramTimer;
  /** The statements run when those of all earlier events have. */
  addEventToQueue(code: string): void;
  /** The run lasts while the function, which is asked again and again, answers true. */
  watch(goesOn: () => boolean): void;
  stop(): Promise<void>;
}

/** A line's robot, as the runner needs it. */
export interface RobotInterface {
  /** Offers the robot's functions to a program that has just been loaded. */
  addApis(interpreter: Sandbox, runner: RunServices): void;
  /** A run begins. What it answers is called when the run ends. */
  begin?(runner: RunServices): Cancel[];
  stop(): Promise<void>;
}
