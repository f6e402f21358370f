/** Runs a JavaScript program in the page, a few steps at a time, so that the page stays alive and Stop always works. */
import { after, type Cancel, every } from '@pelmora/blockvm';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { ProgramTimer } from '../BlockEditor/Extensions/utils/ProgramTimer';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { DispatcherEvent } from '../dispatcher';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { takesCommands } from '../HardwareInterface/types/HWEnums';
import { highlightManager } from '../HighlightManager';
import { getLogger } from '../logger';
import { consoleNatives, scriptNatives } from './natives';
import type { RobotInterface, RunServices } from './robotInterface';
import { Sandbox, type SyntaxTree } from './sandbox';

const log = getLogger('Pelmora interpreter');

/** Interpreter steps between two turns of the page. */
const SLICE = 100;
/** Milliseconds between two reports of the variables. */
const REPORT_INTERVAL = 100;

export interface VariableReport {
  name: string;
  label: string;
  value: unknown;
  type: '' | 'list';
}

interface RunnerEvents {
  onRunning: undefined;
  onPaused: undefined;
  onStopped: undefined;
  onVarValuesUpdate: VariableReport[];
}

export class JSInterpreterObject implements RunServices {
  /** The line's robot. Without one a program can still calculate and print. */
  robot?: RobotInterface;
  interpreter?: Sandbox;
  /** Asks the slice loop to end at its next turn. */
  stopCode = false;
  highlightEnabled = false;
  lastHighlighBlockId?: string;
  stoppedAfterError = false;
  eventQueue: { node: SyntaxTree; isEventQueueNode: true }[] = [];
  runningEvent = false;
  brainTimer = new ProgramTimer();
  /** The global variables that the monitor hears of. */
  varNames: string[] = [];

  private _isRunning = false;
  private _isStepMode = false;
  private _isPaused = false;
  private _isProgramLoaded = false;
  private program = '';
  /** Loads are numbered: a run of an earlier load is never taken up again. */
  private load = 0;
  private startedLoad = 0;
  /** What the program waits for beside its scripts. Each is asked once in a slice whether it still does. */
  private watchers: (() => boolean)[] = [];
  private cancelTurn?: Cancel;
  /** Give up what only a run needs. */
  private endings: Cancel[] = [];
  private readonly events: { [Name in keyof RunnerEvents]: DispatcherEvent<RunnerEvents[Name]> } = {
    onRunning: new DispatcherEvent(),
    onPaused: new DispatcherEvent(),
    onStopped: new DispatcherEvent(),
    onVarValuesUpdate: new DispatcherEvent(),
  };

  get isRunning(): boolean {
    return this._isRunning;
  }

  get isPaused(): boolean {
    return this._isPaused;
  }

  on<Name extends keyof RunnerEvents>(name: Name, listener: (data: RunnerEvents[Name]) => void): void {
    this.events[name].registerCallback(listener);
  }

  off<Name extends keyof RunnerEvents>(name: Name, listener: (data: RunnerEvents[Name]) => void): void {
    this.events[name].unregisterCallback(listener);
  }

  private fireEvent<Name extends keyof RunnerEvents>(name: Name, data: RunnerEvents[Name]): void {
    this.events[name].fire(data);
  }

  // Loading.

  /** Throws for a text that is no program. */
  setProgram(program: string): void {
    this.stopCode = true;
    this._isProgramLoaded = false;
    this.interpreter = new Sandbox(program);
    this.program = program;
    this.load += 1;
    this.eventQueue = [];
    this.watchers = [];
    this.runningEvent = false;
    this._isProgramLoaded = true;
    this.highlightEnabled = true;
    this.stoppedAfterError = false;
    this.brainTimer = new ProgramTimer();
    this.brainTimer.pause();
    this.addApisToInterpreter(this.interpreter);
    const workspace = getMainWorkspace();
    if (workspace) this.varNames = BlockEditor.JavaScript.namesOfVariables(workspace);
    highlightManager.reset();
  }

  private addApisToInterpreter(interpreter: Sandbox): void {
    interpreter.offer({
      ...consoleNatives,
      ...scriptNatives(interpreter, this),
      highlightBlock: (id: unknown) => this.highlightBlock(String(id ?? '')),
      stopProject: () => void this.stop(),
      JSInterpreterEndEvent: () => {
        this.runningEvent = false;
      },
    });
    this.robot?.addApis(interpreter, this);
  }

  /** Blocks that are added or thrown away during a run are no longer those of its program: no more are marked then. */
  private addWorkspaceListener(): Cancel {
    const workspace = getMainWorkspace();
    const listener = ({ type }: { type: string }) => {
      if (type !== 'create' && type !== 'delete') return;
      this.highlightEnabled = false;
      highlightManager.reset();
    };
    workspace?.addChangeListener(listener);
    return () => workspace?.removeChangeListener(listener);
  }

  // Running.

  run(): void {
    log.debug('run');
    this.goOn(false);
  }

  step(): void {
    log.debug('step');
    this.goOn(true);
  }

  private goOn(isStepMode: boolean): void {
    if (!this._isProgramLoaded) return;
    if (this._isRunning && this.startedLoad !== this.load) this.onRunComplete();
    const isFresh = !this._isRunning;
    // A program that has run before begins anew, with its variables.
    if (isFresh && this.startedLoad === this.load) this.setProgram(this.program);
    this.stopCode = false;
    this._isRunning = true;
    this._isStepMode = isStepMode;
    this._isPaused = false;
    this.fireEvent('onRunning', undefined);
    if (isFresh) {
      this.brainTimer.reset();
      highlightManager.start();
    }
    if (isStepMode && this.lastHighlighBlockId) highlightManager.activeHighlight(this.lastHighlighBlockId);
    this.brainTimer.resume();
    this.startCode(isFresh);
  }

  private startCode(isFresh: boolean): void {
    if (!isFresh) return;
    this.startedLoad = this.load;
    GlobalEventSystem.fireEvent('JSInterpreterEvents.RunStart');
    this.endings = [
      this.addWorkspaceListener(),
      every(REPORT_INTERVAL, () => this.sendVars()),
      // The app goes to the background, or the robot is lost: nobody knows what it does then.
      GlobalEventSystem.subscribe('NATIVE.appSuspend', () => void this.onAppSuspend()),
      GlobalEventSystem.subscribe('HWInterface.ConnectionStateChange', (state) => {
        if (!takesCommands(state)) void this.stop();
      }),
      ...(this.robot?.begin?.(this) ?? []),
    ];
    this.schedule(0, () => this.nextStep());
  }

  private schedule(ms: number, turn: () => void): void {
    this.cancelTurn = after(ms, () => (this.stopCode ? this.onRunComplete() : turn()));
  }

  private runStep(): boolean | Error {
    const { interpreter } = this;
    if (this._isPaused || this.stopCode || !interpreter) return true;
    try {
      const entry = this.runningEvent ? undefined : this.eventQueue.shift();
      if (entry) this.takeUpEvent(interpreter, entry.node);
      return interpreter.step() || this.eventQueue.length > 0 || this.watchers.length > 0;
    } catch (error) {
      log.error(error);
      return error instanceof Error ? error : new Error(String(error));
    }
  }

  private takeUpEvent(interpreter: Sandbox, node: SyntaxTree): void {
    this.runningEvent = true;
    const script = interpreter.start(node);
    // A body that fails never reaches the call that ends it.
    script.onFailure = () => {
      this.runningEvent = false;
    };
  }

  private runMultipleSteps(count: number): boolean | Error {
    if (!this._isPaused) this.watchers = this.watchers.filter((goesOn) => goesOn());
    for (let step = 0; step < count; step += 1) {
      const answer = this.runStep();
      if (answer !== true) return answer;
    }
    return true;
  }

  private nextStep(): void {
    const answer = this.runMultipleSteps(SLICE);
    if (!this._isRunning) return;
    if (answer === true) this.schedule(0, () => this.nextStep());
    else if (answer && answer.name === 'RangeError') this.stopAfter(answer);
    else this.schedule(1, () => this.nextStepAfterError());
  }

  private nextStepAfterError(): void {
    if (this.runStep() === false) this.onRunComplete();
    else if (this._isRunning) this.schedule(0, () => this.nextStep());
  }

  private stopAfter({ message }: Error): void {
    this.stoppedAfterError = true;
    PRINTCONSOLECONTROLLER.addNewLine();
    PRINTCONSOLECONTROLLER.addText(message);
    PRINTCONSOLECONTROLLER.addTextFromBuffer(PRINTCONSOLECONTROLLER.getConsoleData());
    void this.stop();
  }

  /** A stepped run waits at each block that is marked. */
  private highlightBlock(id: string): void {
    if (this.lastHighlighBlockId) highlightManager.unhighlight(this.lastHighlighBlockId);
    this.lastHighlighBlockId = id || undefined;
    if (!id) return;
    if (this.highlightEnabled) highlightManager.activeHighlight(id);
    if (!this._isStepMode) return;
    this._isPaused = true;
    this.brainTimer.pause();
    this.onStepComplete();
    this.fireEvent('onPaused', undefined);
  }

  onStepComplete(): void {}

  // Ending.

  /** The run is over when this returns; the promise settles when the robot has been told. It never fails. */
  async stop(): Promise<void> {
    this.stopCode = true;
    const told = this.robot?.stop();
    this.onRunComplete();
    await told?.catch((error: unknown) => log.warn('the robot could not be stopped', error));
  }

  async onAppSuspend(): Promise<void> {
    await this.stop();
  }

  private onRunComplete(): void {
    if (!this._isRunning) return;
    this.cancelTurn?.();
    for (const end of this.endings.splice(0)) end();
    if (this.startedLoad === this.load) this.sendVars();
    this._isRunning = false;
    this._isPaused = false;
    this.lastHighlighBlockId = undefined;
    this.brainTimer.pause();
    highlightManager.reset();
    this.fireEvent('onStopped', undefined);
  }

  // Events and variables.

  addEventToQueue(code: string): void {
    const node = this.interpreter?.parse(`${code}\n\nJSInterpreterEndEvent();`);
    if (node) this.eventQueue.push({ node, isEventQueueNode: true });
  }

  watch(goesOn: () => boolean): void {
    this.watchers.push(goesOn);
  }

  sendVars(): void {
    const { interpreter } = this;
    if (!this._isRunning || !interpreter) return;
    const report = this.varNames.flatMap((name): VariableReport[] => {
      const value = interpreter.getGlobal(name);
      if (!interpreter.hasGlobal(name)) interpreter.setGlobal(name, 0);
      return value === undefined
        ? []
        : [{ name, label: name, value, type: Array.isArray(value) ? 'list' : '' }];
    });
    this.fireEvent('onVarValuesUpdate', report);
  }
}

export const JSInterpreter = new JSInterpreterObject();
