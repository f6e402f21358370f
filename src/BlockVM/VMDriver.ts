import {
  type BlockGlow,
  BROADCAST_MESSAGE_TYPE,
  type Cancel,
  type ExtensionClass,
  every,
  VirtualMachine,
} from '@pelmora/blockvm';
import { DispatcherEvent } from '../dispatcher';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { type DeviceConnectionState, takesCommands } from '../HardwareInterface/types/HWEnums';
import { getLogger, LoggerLevels } from '../logger';
import { createStore } from '../store';
import type { TextKey } from '../textKeys';
import type { LiveLine, LiveRobot } from './liveLine';
import {
  convertToVM,
  getWhenTimerAmounts,
  type ProgramWorkspace,
  setWhenTimerAmounts,
} from './VMProjectConverter';

const log = getLogger('VMControls');
log.setHistoryLogger('Hardware').setLevel(LoggerLevels.INFO);

export enum VMInterpreterStateEnum {
  init = 0,
  loading = 1,
  running = 2,
  stopped = 3,
  /** A stepped run waits for the next step. */
  paused = 4,
}
const { init, loading, running, stopped, paused } = VMInterpreterStateEnum;

const stateEvents = {
  [init]: 'LumoraWindow.InterpreterInit',
  [loading]: 'LumoraWindow.InterpreterLoading',
  [running]: 'LumoraWindow.InterpreterRunning',
  [stopped]: 'LumoraWindow.InterpreterStopped',
  [paused]: 'LumoraWindow.InterpreterPause',
} as const;

/** Why a run has ended. `messageKey` is there when people need to be told. */
export type RunEnd =
  | { reason: 'stopped' }
  /** The program has ended itself with its "stop project" block. */
  | { reason: 'finished' }
  | { reason: 'robotLost'; messageKey: TextKey }
  | { reason: 'loadFailed'; messageKey: TextKey; error: unknown };

/** Shows on the blocks of the editor which of them run. */
export interface BlockHighlighter {
  start(): void;
  reset(): void;
  activeHighlight(blockId: string): void;
  nextHighlight(blockId: string): void;
  unhighlight(blockId: string): void;
}

export interface VMDriverServices {
  /** Undefined in builds whose robots run no blocks live. */
  line: LiveLine | undefined;
  highlighter: BlockHighlighter;
  /** Reads a program. Fails when the text is none. */
  loadProgram(code: string): ProgramWorkspace;
}

export interface VMRunState {
  /** From the start until Stop, also when all scripts have ended: the robot may still be driving. */
  isRunning: boolean;
  /** False once nothing of the program is left to run. Start then begins anew. */
  hasScripts: boolean;
}

/** The members of a line's extension that the driver reads. */
interface LiveExtension {
  isReady: boolean;
  timer: { getTime(): number };
}

/** Milliseconds between two looks at the timer hats, and between two reports to the rest of the program. */
const TIMER_INTERVAL = 10;
const REPORT_INTERVAL = 100;

type Mode = 'run' | 'step';

/** Loads, starts, steps and stops programs on the block machine, and stops the robot at the end of each run. */
export class VMDriver {
  readonly store = createStore<VMRunState>({ isRunning: false, hasScripts: false });
  private readonly vm = new VirtualMachine();
  private readonly runEnded = new DispatcherEvent<RunEnd>();
  private state = init;
  private isRunning = false;
  private code?: string;
  private isLoaded = false;
  private robot?: LiveRobot;
  /** The installation and the robot's stop that are still under way. A start waits for both. */
  private installing?: Promise<void>;
  private stopping?: Promise<void>;
  private wanted?: Mode;
  private timers: Cancel[] = [];
  private marked: BlockGlow = { active: [], queued: [] };

  constructor(private readonly services: VMDriverServices) {
    const { runtime } = this.vm;
    runtime.on('BLOCK_GLOW', (glow) => this.showRunningBlocks(glow));
    runtime.on('STEP_HELD', () => this.isRunning && this.updateInterpreterState(paused));
    runtime.on('PROJECT_STOP_ALL', () => this.isRunning && this.endRun({ reason: 'finished' }));
  }

  /** Called once. From now on a run ends when its robot or the app goes. */
  start(): void {
    this.updateInterpreterState(init);
    GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state: DeviceConnectionState) => {
      // Its link may come back by itself, but nobody knows where the robot is then.
      if (this.isRunning && !this.services.line?.hasOwnLink && !takesCommands(state)) {
        this.endRun({ reason: 'robotLost', messageKey: 'run.robotLost' });
      }
    });
    // The app goes to the background: nobody watches the robot any more.
    GlobalEventSystem.on('NATIVE.appSuspend', () => this.stopVM());
  }

  isCodeLoaded(): boolean {
    return this.isLoaded;
  }

  onRunEnded(listener: (end: RunEnd) => void): () => void {
    this.runEnded.registerCallback(listener);
    return () => this.runEnded.unregisterCallback(listener);
  }

  private updateInterpreterState(state: VMInterpreterStateEnum): void {
    log.info('state:', VMInterpreterStateEnum[state]);
    const wasRunning = this.state === running || this.state === paused;
    this.state = state;
    // The end of loading is not the end of a run.
    if (state !== stopped || wasRunning) GlobalEventSystem.fireEvent(stateEvents[state]);
  }

  // Loading.

  setVMCode(code: string): Promise<void> {
    const { line } = this.services;
    if (!line) return Promise.reject(new Error('The robots of this line run no blocks live.'));
    if (this.isRunning) this.endRun({ reason: 'stopped' });
    this.wanted = undefined;
    this.code = undefined;
    this.isLoaded = false;
    this.updateInterpreterState(loading);
    try {
      const { vm } = this;
      const target = convertToVM(this.services.loadProgram(code), vm.runtime, line);
      this.code = code;
      vm.stopAll();
      vm.clear();
      const extension = { id: line.extensionId, load: () => this.loadExtension(line) };
      return this.whenInstalled(vm.installTargets([target], extension, true));
    } catch (error) {
      return Promise.reject(error);
    }
  }

  private async loadExtension(line: LiveLine): Promise<ExtensionClass> {
    this.robot = await line.load();
    return this.robot.Extension;
  }

  private whenInstalled(installation: Promise<void>): Promise<void> {
    const isOvertaken = () => this.installing !== installation;
    this.installing = installation;
    installation.then(
      () => {
        if (isOvertaken()) return;
        this.installing = undefined;
        this.isLoaded = true;
        this.updateInterpreterState(stopped);
        this.beginIfReady();
      },
      (error: unknown) => {
        if (isOvertaken()) return;
        log.warn('The program could not be installed.', error);
        this.installing = undefined;
        this.updateInterpreterState(stopped);
        if (!this.wanted) return;
        this.wanted = undefined;
        this.runEnded.fire({ reason: 'loadFailed', messageKey: 'run.loadFailed', error });
      },
    );
    return installation;
  }

  // Running.

  startVM(): void {
    log.info('start');
    this.vm.runtime.disableStepMode();
    this.goOn('run');
  }

  stepVM(): void {
    log.info('step');
    this.goOn('step');
  }

  private goOn(mode: Mode): void {
    if (this.isRunning && this.hasScripts()) {
      this.updateInterpreterState(running);
      this.vm.runtime.resumeStep();
      return;
    }
    // After a run the program is loaded again: its variables and timers begin anew.
    if ((this.isRunning || !this.isLoaded) && !this.installing && this.code !== undefined) {
      this.setVMCode(this.code).catch(() => {});
    }
    this.wanted = mode;
    this.beginIfReady();
  }

  private beginIfReady(): void {
    const { runtime } = this.vm;
    const { wanted } = this;
    if (!wanted || !this.isLoaded || this.installing || this.stopping) return;
    this.wanted = undefined;
    if (wanted === 'step') runtime.enableStepMode();
    else runtime.disableStepMode();
    this.vm.projectStart();
    this.isRunning = true;
    this.store.set({ isRunning: true, hasScripts: true });
    this.services.highlighter.start();
    this.timers = [every(REPORT_INTERVAL, () => this.report())];
    if (getWhenTimerAmounts().length > 0)
      this.timers.push(every(TIMER_INTERVAL, () => this.checkWhenTimer()));
    this.updateInterpreterState(running);
    runtime.resumeStep();
  }

  stopVM(): void {
    log.info('stop');
    this.wanted = undefined;
    if (this.isRunning) this.endRun({ reason: 'stopped' });
    else log.debug('project not running...');
  }

  /** Stops the robot and ends every script. A new run waits until the robot has been told. */
  private endRun(end: RunEnd): void {
    // The robot and the scripts first, then the news: a page that fails to show it must not keep the robot moving.
    this.isRunning = false;
    this.isLoaded = false;
    this.stopRobot();
    this.vm.stopAll();
    for (const cancel of this.timers) cancel();
    this.timers = [];
    this.store.set({ isRunning: false, hasScripts: false });
    this.sendVariables();
    this.updateInterpreterState(stopped);
    this.services.highlighter.reset();
    this.marked = { active: [], queued: [] };
    this.runEnded.fire(end);
  }

  private stopRobot(): void {
    const stopping = (this.robot?.stop() ?? Promise.resolve())
      .then(() => log.info('the robot has been stopped'))
      .catch((error: unknown) => log.warn('the robot could not be stopped', error))
      .finally(() => {
        if (this.stopping !== stopping) return;
        this.stopping = undefined;
        this.beginIfReady();
      });
    this.stopping = stopping;
  }

  // While a program runs.

  private get extension(): LiveExtension | undefined {
    const { line } = this.services;
    return line && (this.vm.extensionManager.getExtension(line.extensionId) as unknown as LiveExtension);
  }

  /** Scripts run, or wait for their time or for a button. */
  private hasScripts(): boolean {
    const { runtime } = this.vm;
    const blocks = runtime.getTargetForStage()?.blocks;
    const { buttonHat = '', otherHats = [] } = this.services.line ?? {};
    const buttonScripts = [buttonHat, ...otherHats].flatMap((hat) => blocks?.getScriptsByOpcode(hat) ?? []);
    return (
      runtime.threads.length > 0 ||
      getWhenTimerAmounts().some((amount) => amount >= 0) ||
      buttonScripts.some(({ next }) => next !== null)
    );
  }

  /** Starts the scripts whose time has come, each once in a run. */
  private checkWhenTimer(): void {
    const { extension } = this;
    if (!extension?.isReady || !this.isRunning) return;
    const seconds = extension.timer.getTime() / 1000;
    const due = new Set(getWhenTimerAmounts().filter((amount) => amount >= 0 && amount <= seconds));
    getWhenTimerAmounts().forEach((amount, index) => {
      if (due.has(amount)) setWhenTimerAmounts(index);
    });
    for (const amount of due) this.runWhenTimer(amount);
  }

  private runWhenTimer(amount: number): void {
    this.vm.runtime.startHats(this.services.line?.timerHat ?? '', { AMOUNT: amount });
  }

  private report(): void {
    this.store.set({ hasScripts: this.hasScripts() });
    this.sendVariables();
    const milliseconds = this.extension?.timer.getTime() ?? 0;
    GlobalEventSystem.fireEvent('LumoraWindow.TimerValueUpdate', milliseconds / 1000);
  }

  sendVariables(): void {
    const variables = [...(this.vm.runtime.getTargetForStage()?.variables.values() ?? [])];
    GlobalEventSystem.fireEvent(
      'LumoraWindow.VariableValueUpdates',
      variables
        .filter(({ type }) => type !== BROADCAST_MESSAGE_TYPE)
        .map(({ name, value }) => ({ name, label: name, value: snapshot(value) })),
    );
  }

  private showRunningBlocks(glow: BlockGlow): void {
    const { highlighter } = this.services;
    if (!this.isRunning) return;
    const { active, queued } = this.marked;
    for (const id of [...active, ...queued]) {
      if (!glow.active.includes(id) && !glow.queued.includes(id)) highlighter.unhighlight(id);
    }
    for (const id of glow.active) if (!active.includes(id)) highlighter.activeHighlight(id);
    for (const id of glow.queued) if (!queued.includes(id)) highlighter.nextHighlight(id);
    this.marked = glow;
  }
}

/** Lists change in place while the program runs, but listeners keep the values that they are given. */
function snapshot(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(snapshot);
  return value instanceof Number ? Number(value) : value;
}
