/** Python for the brain on the desk, in a worker of its own: the program beside it stays quick while Python loads and runs. */
import {
  type HostRunEnd,
  type PythonProgram,
  PythonWorkerHost,
  type RobotMessage,
} from '@pelmora/python-runtime';
import type { Python } from '../controllers/python';

export class PythonInWorker extends PythonWorkerHost implements Python {
  protected onProgramMessage = (_message: RobotMessage): void => {};
  protected onRunEnded = (_end: HostRunEnd): void => {};
  protected publishStatus(): void {}

  constructor() {
    super({ useStandbyWorker: false, maxWatchdogTime: 0, log: console });
  }

  start(program: PythonProgram, hear: (message: RobotMessage) => void) {
    void this.runProgram(program);
    this.onProgramMessage = hear;
    const ended = new Promise<HostRunEnd>((resolve) => {
      this.onRunEnded = resolve;
    });
    return {
      ended,
      receive: (message: RobotMessage) => this.post(message),
      stop: () => void this.stopInterpreter(),
    };
  }
}
