/** Runs Python programs live: the worker's requests go to the robot, its words to the console and its marks to the blocks. */
import {
  type HighlightUpdate,
  type HostRunEnd,
  type PrintAction,
  type ProgramMessage,
  type PythonHostOptions,
  type PythonModules,
  type PythonProgram,
  PythonWorkerHost,
  type RobotMessage,
} from '@pelmora/python-runtime';
import { DispatcherEvent } from '../dispatcher';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { highlightManager } from '../HighlightManager';
import { getLogger } from '../logger';
import { OSisChromeOS } from '../platformInfo';
import {
  type CommandReply,
  failureRecord,
  type ModuleMessage,
  type PyWorkerHighlightState,
  type PyWorkerPrintColorEnum,
  PyWorkerVMStateEnum,
} from './PyWorkerVMMessages';
import { showHighlight, showPrinted, showVariables } from './programOutput';

const log = getLogger('PyWorkerVM');

/** Milliseconds. Long enough for a slow tablet to sort a long list. */
const MAX_SILENCE = 3000;

/** A robot that Python programs drive live. */
export interface PythonRobot {
  modules: PythonModules;
  /** Carries out a request of its module. Answers the reply, or nothing when none is due. Never fails. */
  handle(request: RobotMessage): Promise<CommandReply | undefined>;
  /** The record that its module reads the sensors from. Told that a run begins, it forgets older events. */
  takeStatus(isRunStart: boolean): unknown;
  /** Calls `onStatus` whenever there is a new status, and `send` with any other news for its module. Answers the end. */
  follow(onStatus: () => void, send: (message: RobotMessage) => void): () => void;
  /** Ends whatever the robot does: the first message is on the link before this returns. Never fails. */
  stop(): Promise<void>;
  /** A program that runs out leaves the robot moving, until Stop. */
  outlivesProgram?: boolean;
}

const { init, loading, running, stopped, paused, waiting } = PyWorkerVMStateEnum;
const stateEvents = {
  [init]: 'LumoraWindow.InterpreterInit',
  [loading]: 'LumoraWindow.InterpreterLoading',
  [running]: 'LumoraWindow.InterpreterRunning',
  [stopped]: 'LumoraWindow.InterpreterStopped',
  [paused]: 'LumoraWindow.InterpreterPause',
  [waiting]: 'LumoraWindow.InterpreterWaiting',
} as const;

export class VMPythonInterpreterController extends PythonWorkerHost {
  readonly runEnded = new DispatcherEvent<HostRunEnd>();
  /** Until the robot has been told all that belongs to the last stop. */
  robotStopped: Promise<void> = Promise.resolve();
  /** What people call the program's variables, where Python calls them otherwise. */
  variableNames = new Map<string, string>();
  /** Rises with the end of each run: what the robot answers later is nobody's. */
  private runs = 0;
  private unfollow = () => {};

  constructor(
    readonly robot: PythonRobot,
    options: Partial<PythonHostOptions> = {},
  ) {
    // School Chromebooks have no memory for a second Python.
    super({
      modules: robot.modules,
      useStandbyWorker: !OSisChromeOS,
      maxWatchdogTime: MAX_SILENCE,
      log,
      ...options,
    });
  }

  override runProgram(program: PythonProgram): Promise<boolean> {
    const isSent = super.runProgram({ reportsValues: true, ...program });
    highlightManager.start();
    return isSent;
  }

  protected override beforeProgram(): void {
    this.pushStatus(true);
  }

  stopRobot(): void {
    this.robotStopped = this.robot.stop();
  }

  protected onRunEnded(end: HostRunEnd): void {
    this.runs += 1;
    if (end.reason !== 'finished' || !this.robot.outlivesProgram) this.stopRobot();
    highlightManager.reset();
    if (end.reason === 'watchdog') GlobalEventSystem.fireEvent('PyWorkerVM.WatchdogEvent');
    this.runEnded.fire(end);
  }

  protected publishStatus(status: PyWorkerVMStateEnum): void {
    GlobalEventSystem.fireEvent('PyWorkerVM.InterpreterStatus', status);
    if (status !== PyWorkerVMStateEnum.notRunning) GlobalEventSystem.fireEvent(stateEvents[status]);
  }

  protected override passPythonReadyUpdate(isReady: boolean): void {
    if (isReady) void this.onVMReadyUpdate(true);
  }

  protected override addListeners(): void {
    this.unfollow = this.robot.follow(
      () => this.isRunning && this.pushStatus(),
      (message) => this.isRunning && this.post(message),
    );
  }

  protected override removeListeners(): void {
    this.unfollow();
  }

  // To the worker.

  private pushStatus(isRunStart = false): void {
    if (this.isActive) this.post({ command: 'StatusUpdate', status: this.robot.takeStatus(isRunStart) });
  }

  async onVMReadyUpdate(isReady: boolean): Promise<boolean> {
    if (this.isWorkerReady) this.postToBoth({ command: 'PythonReadyUpdate', isReady });
    else log.info("can't send ready update. webworker is not running");
    return this.isWorkerReady;
  }

  async sendRobotSensorUpdate(data: unknown): Promise<void> {
    if (!this.webworker) log.warn("can't update robot sensors. webworker is not running");
    else if (this.isWorkerReady) this.postToBoth({ command: 'WorkerSensorUpdate', data });
  }

  // From the worker.

  protected onProgramMessage(received: RobotMessage): void {
    const message = received as ProgramMessage | ModuleMessage;
    if (message.command === 'PrintUpdate') this.passSetPrintUpdate(message.actions);
    else if (message.command === 'SetPrintConsoleColor') this.passSetPrintConsoleColor(message.color);
    else if (message.command === 'HighlightBlock') this.passHighlightBlock(message.block, message.state);
    else if (message.command === 'HighlightUpdates') this.passHighlightUpdates(message.updates);
    else if (message.command === 'ValuesUpdate') this.passValues(message.variables, message.readings);
    else if (message.command === 'StopProgram') void this.stopInterpreter();
    else if (message.command === 'Standstill')
      log.debug('no part of the program goes on before the next step');
    else void this.answer(received);
  }

  private async answer(request: RobotMessage): Promise<void> {
    const { runs } = this;
    try {
      const reply = await this.robot.handle(request);
      if (!reply || runs !== this.runs) return;
      // The program's next line may look at what this command has changed.
      this.pushStatus();
      this.post(reply);
    } catch (failure) {
      // Without an answer the program would wait for ever.
      log.warn(request.command, 'could not be answered:', failure);
      const error_name = failureRecord(failure);
      if (runs === this.runs)
        this.post({ command: 'CommandResult', uuid: request.uuid, completed: false, error_name });
    }
  }

  private passValues(variables: Record<string, unknown>, { timer }: Record<string, unknown>): void {
    if (typeof timer === 'number') GlobalEventSystem.fireEvent('LumoraWindow.TimerValueUpdate', timer);
    showVariables(variables, this.variableNames);
  }

  passSetPrintConsoleColor(color: PyWorkerPrintColorEnum): void {
    this.passSetPrintUpdate([{ action: 'color', color }]);
  }

  passSetPrintUpdate(actions: readonly PrintAction[]): void {
    if (this.isActive) showPrinted(actions);
  }

  passHighlightBlock(id: string, state: PyWorkerHighlightState): void {
    if (this.isActive) showHighlight({ id, state });
  }

  passHighlightUpdates(updates: readonly HighlightUpdate[]): void {
    for (const { id, state } of updates) this.passHighlightBlock(id, state);
  }
}
