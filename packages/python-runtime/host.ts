/** The page's side of the channel: an active worker, a standby copy, and a watchdog. What messages mean is the subclass's. */
import { waitms } from '@pelmora/basics';
import { createPythonWorker, fetchPythonFiles } from './browser';
import {
  type HostMessage,
  InterpreterState,
  type PythonModules,
  type PythonProgram,
  type PythonWorker,
  type RobotMessage,
  type RunEnd,
  type WorkerMessage,
} from './messages';

/** Milliseconds. A worker that has not answered Stop by then is stuck, and is replaced. */
const STOP_PATIENCE = 500;
const WATCHDOG_INTERVAL = 250;
/** A worker that has Python's files and is not ready by then is stuck, too. Old tablets need a good part of this. */
const START_LIMIT = 120_000;

export interface PythonHostOptions {
  /** Compiled while the worker loads, and there for every program. */
  modules?: PythonModules;
  useStandbyWorker: boolean;
  /** Milliseconds that a running program's worker may stay silent; 0 turns the watchdog off. */
  maxWatchdogTime: number;
  /** A worker that brings Python along. */
  createWorker?: () => PythonWorker;
  /** Python's files are large. They are fetched when this has come. */
  comesAfter?: Promise<unknown>;
  log?: { info(...parts: unknown[]): void; warn(...parts: unknown[]): void };
}

/** Also: the watchdog has ended the run, or Python could not be loaded or has broken down. */
export type HostRunEnd = RunEnd | { reason: 'watchdog' } | { reason: 'pythonFailed' };

export type CancellableWait = [wait: Promise<boolean>, cancel: (() => void) | undefined];

type Notice = (value?: unknown) => void;

export abstract class PythonWorkerHost {
  webworker?: PythonWorker;
  standbyWebworker?: PythonWorker;
  /** The active worker takes messages. Its Python may still be loading. */
  isWorkerReady = false;
  isPythonReady = false;
  /** From the first run, or `activate`, until `stopWorker`. States are reported only while it is set. */
  isActive = false;
  lastStatus = InterpreterState.notRunning;
  expectedNextWatchdogMessage = Number.POSITIVE_INFINITY;

  private readonly notices = new Map<string, Notice[]>();
  private watchdog?: ReturnType<typeof setInterval>;
  private wasOverdue = false;
  /** The run that was asked for last, until it ends. It may still wait for Python. */
  private run?: { isSent: boolean; stepping: boolean };
  private stopping?: { done: Promise<boolean>; settle(): void; waitOn(): void };
  /** The workers that load Python, or have it. Settles when its files have been handed over. */
  private readonly withPython = new WeakMap<PythonWorker, Promise<void>>();

  constructor(protected readonly options: PythonHostOptions) {}

  /** A new state; never the same twice in a row. */
  protected abstract publishStatus(status: InterpreterState): void;
  /** A `ProgramMessage`, or a message of the robot's module. Nothing arrives of a run that has been stopped. */
  protected abstract onProgramMessage(message: RobotMessage): void;
  /** Once for each run, before its state "stopped" and without waiting for the worker: the place to stop the robot. */
  protected abstract onRunEnded(end: HostRunEnd): void;
  protected passPythonReadyUpdate(_isReady: boolean): void {}
  /** What is posted here is there before the program's first line. */
  protected beforeProgram(): void {}
  protected addListeners(): void {}
  protected removeListeners(): void {}

  get isRunning(): boolean {
    return !!this.run;
  }

  activate(): void {
    this.isActive = true;
  }

  // The workers.

  createNewWorker(): void {
    const { useStandbyWorker, createWorker = createPythonWorker } = this.options;
    if (!useStandbyWorker) this.stopWorker();
    // A fresh standby does not make the active worker's Python any less ready.
    if (!this.isPythonReady) this.passPythonReadyUpdate(false);
    const worker = createWorker();
    if (!useStandbyWorker) {
      this.attach(worker);
      return;
    }
    this.standbyWebworker?.terminate();
    this.standbyWebworker = worker;
    worker.onerror = () => {
      if (this.standbyWebworker === worker) this.standbyWebworker = undefined;
    };
  }

  startWorker(): void {
    if (this.isWorkerReady) return;
    if (!this.standbyWebworker && !this.webworker) this.createNewWorker();
    const standby = this.standbyWebworker;
    if (standby) {
      this.standbyWebworker = undefined;
      this.attach(standby);
      this.createNewWorker();
    }
    this.isWorkerReady = true;
    this.addListeners();
    this.passInterpreterStatus(InterpreterState.init);
    this.post({ command: 'Promote' });
    this.initWatchdogSystem();
  }

  stopWorker(): void {
    const worker = this.webworker;
    if (!worker) return;
    this.endRun({ reason: 'stopped' });
    this.stopWatchdogChecker();
    this.removeListeners();
    this.fireEvent('onTerminate');
    worker.terminate();
    this.webworker = undefined;
    this.isWorkerReady = false;
    this.isPythonReady = false;
    this.stopping?.settle();
    this.passInterpreterStatus(InterpreterState.stopped);
    this.passInterpreterStatus(InterpreterState.notRunning);
    this.isActive = false;
  }

  private replaceWorker(): void {
    const { isActive, run } = this;
    // A run that waits for the old worker's stop goes to the new worker.
    this.run = undefined;
    this.stopWorker();
    this.isActive = isActive;
    this.startWorker();
    this.run = run;
  }

  private loadPython(worker: PythonWorker): Promise<void> {
    const { modules = {}, comesAfter = Promise.resolve(), createWorker } = this.options;
    const loading =
      this.withPython.get(worker) ??
      comesAfter
        .then(() => (createWorker ? undefined : fetchPythonFiles()))
        .then((files) => worker.postMessage({ command: 'Setup', files, modules }));
    this.withPython.set(worker, loading);
    return loading;
  }

  private async expectPython(worker: PythonWorker): Promise<void> {
    let problem = 'it has not started';
    try {
      await this.loadPython(worker);
      await waitms(START_LIMIT);
    } catch (error) {
      problem = String(error);
    }
    if (worker === this.webworker && !this.isPythonReady) this.onPythonFailed(problem);
  }

  private attach(worker: PythonWorker): void {
    void this.expectPython(worker);
    this.webworker = worker;
    worker.onmessage = ({ data }) => this.webworker === worker && this.onMessage(data);
    worker.onerror = ({ message }) => this.webworker === worker && this.onPythonFailed(message);
  }

  /** To the active worker; dropped when there is none. */
  protected post(message: HostMessage | RobotMessage): void {
    this.webworker?.postMessage(message);
  }

  /** Also to the standby, so that it is in step when it is promoted. */
  protected postToBoth(message: RobotMessage): void {
    this.post(message);
    this.standbyWebworker?.postMessage(message);
  }

  protected onMessage(received: WorkerMessage | RobotMessage): void {
    this.expectedNextWatchdogMessage = Date.now() + this.options.maxWatchdogTime;
    const message = received as WorkerMessage;
    const isOfRun = !!this.run?.isSent;
    switch (message.command) {
      case 'WatchdogUpdate':
        break;
      case 'Flood':
        this.post({ command: 'Heard' });
        break;
      case 'PythonReady':
        this.isPythonReady = message.isReady;
        this.passPythonReadyUpdate(message.isReady);
        this.fireEvent('onPythonReady', message.isReady);
        break;
      case 'PythonFailed':
        this.onPythonFailed(message.reason);
        break;
      case 'StopDone':
        this.stopping?.settle();
        break;
      case 'ProgramEnded':
        if (isOfRun) this.endRun(message.end);
        break;
      case 'InterpreterStatus':
        // It has forgotten an earlier program, or begun this one, and gets to Stop.
        this.stopping?.waitOn();
        this.fireEvent('onStateMessage', message.status);
        // Not before: two that load at once would keep the first program waiting.
        if (message.status === InterpreterState.running && this.standbyWebworker)
          this.loadPython(this.standbyWebworker).catch(() => {});
        // During a run only the host reports "stopped". Without a run every other state is out of date.
        if (message.status === InterpreterState.stopped ? !this.run : isOfRun) {
          this.passInterpreterStatus(message.status);
        }
        break;
      default:
        if (isOfRun) this.onProgramMessage(received as RobotMessage);
    }
  }

  private onPythonFailed(reason: string): void {
    this.options.log?.warn('Python has failed:', reason);
    const wasReady = this.isPythonReady;
    this.endRun({ reason: 'pythonFailed' });
    if (wasReady) {
      this.replaceWorker();
      return;
    }
    // The next start tries again with fresh workers: the network may be back by then.
    this.standbyWebworker?.terminate();
    this.standbyWebworker = undefined;
    this.stopWorker();
  }

  passInterpreterStatus(status: InterpreterState): void {
    if (!this.isActive || status === this.lastStatus) return;
    this.lastStatus = status;
    this.publishStatus(status);
  }

  // Runs.

  /** Answers whether the program was handed to the worker: not when Stop came first, or Python did not load. */
  async runProgram(program: PythonProgram): Promise<boolean> {
    if (this.run) void this.stopInterpreter();
    this.activate();
    this.startWorker();
    const run = { isSent: false, stepping: !!program.stepping };
    this.run = run;
    this.passInterpreterStatus(InterpreterState.loading);
    if (this.stopping) await this.stopping.done;
    if (this.run === run && !this.isPythonReady) await this.pauseForPython();
    if (this.run !== run) return false;
    run.isSent = true;
    this.beforeProgram();
    this.post({ command: 'RunProgram', program: { ...program, stepping: run.stepping } });
    return true;
  }

  /** Lets the run go on: to its next block when `stepping`, else freely. */
  continueProgram(stepping: boolean): void {
    if (this.run?.isSent) this.post({ command: stepping ? 'StepInterpreter' : 'ResumeInterpreter' });
    else if (this.run) this.run.stepping = stepping;
  }

  /** The run is over at once. The answer comes when the worker has confirmed it, or has been replaced. */
  stopInterpreter(end: HostRunEnd = { reason: 'stopped' }): Promise<boolean> {
    if (!this.isWorkerReady) {
      this.options.log?.info("can't stop interpreter. webworker is not running");
      return Promise.resolve(false);
    }
    if (this.run?.isSent) this.askToStop();
    this.endRun(end);
    return this.stopping?.done ?? Promise.resolve(true);
  }

  private askToStop(): void {
    let timer: ReturnType<typeof setTimeout>;
    const waitOn = () => {
      clearTimeout(timer);
      timer = setTimeout(() => this.replaceWorker(), STOP_PATIENCE);
    };
    waitOn();
    let resolve: (isStopped: boolean) => void;
    const done = new Promise<boolean>((settle) => {
      resolve = settle;
    });
    const settle = () => {
      clearTimeout(timer);
      this.stopping = undefined;
      resolve(true);
    };
    this.stopping = { done, settle, waitOn };
    this.post({ command: 'StopInterpreter' });
  }

  private endRun(end: HostRunEnd): void {
    if (!this.run) return;
    this.run = undefined;
    this.onRunEnded(end);
    if (!this.run) this.passInterpreterStatus(InterpreterState.stopped);
  }

  // The watchdog.

  initWatchdogSystem(): void {
    this.stopWatchdogChecker();
    if (this.options.maxWatchdogTime > 0) this.startWatchdogChecker();
  }

  startWatchdogChecker(): void {
    this.watchdog ??= setInterval(() => this.checkWatchdog(), WATCHDOG_INTERVAL);
  }

  stopWatchdogChecker(): void {
    clearInterval(this.watchdog);
    this.watchdog = undefined;
    this.wasOverdue = false;
  }

  checkWatchdog(): void {
    const isWatched =
      this.lastStatus === InterpreterState.running || this.lastStatus === InterpreterState.paused;
    const isOverdue = this.isActive && isWatched && this.expectedNextWatchdogMessage < Date.now();
    // After the page itself was busy, the keep-alives may still wait behind this check. They are in by the next one.
    const isStuck = isOverdue && this.wasOverdue;
    this.wasOverdue = isOverdue;
    if (!isStuck) return;
    this.options.log?.warn('interpreter watchdog triggered');
    this.stopWatchdogChecker();
    void this.stopInterpreter({ reason: 'watchdog' }).then(
      () => this.isWorkerReady && this.initWatchdogSystem(),
    );
  }

  // Waits. Each ends with its notice, with `stopWorker` (false), or with its cancel operation.

  protected pauseFor(isThere: boolean, notice: string, expected: unknown): CancellableWait {
    if (isThere) return [Promise.resolve(true), undefined];
    let cancel: (() => void) | undefined;
    const wait = new Promise<boolean>((resolve, reject) => {
      const end = (settle: () => void) => {
        this.off(notice, onNotice);
        this.off('onTerminate', onTerminate);
        settle();
      };
      const onNotice: Notice = (value) => value === expected && end(() => resolve(true));
      const onTerminate = () => end(() => resolve(false));
      cancel = () => end(() => reject(new Error('canceled')));
      this.on(notice, onNotice);
      this.on('onTerminate', onTerminate);
    });
    return [wait, cancel];
  }

  pauseForInterpreterReadyWithCancel(): CancellableWait {
    return this.pauseFor(this.isWorkerReady, 'onStateMessage', InterpreterState.stopped);
  }

  pauseForInterpreterReady(): Promise<boolean> {
    return this.pauseForInterpreterReadyWithCancel()[0];
  }

  pauseForPython(): Promise<boolean> {
    return this.pauseFor(this.isPythonReady, 'onPythonReady', true)[0];
  }

  on(name: string, notice: Notice): void {
    this.notices.set(name, [...(this.notices.get(name) ?? []), notice]);
  }

  off(name: string, notice: Notice): void {
    this.notices.set(name, this.notices.get(name)?.filter((other) => other !== notice) ?? []);
  }

  fireEvent(name: string, value?: unknown): void {
    for (const notice of this.notices.get(name) ?? []) notice(value);
  }
}
