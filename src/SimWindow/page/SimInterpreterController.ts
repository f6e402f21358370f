/** The simulator window's side of the Python worker: it runs programs once the playground is ready, and relays between the two. */
import type { CommandId, Feedback, SensorSnapshot } from '@pelmora/playground-engine';
import {
  type CancellableWait,
  type HostRunEnd,
  type ProgramMessage,
  type PythonHostOptions,
  PythonWorkerHost,
  type RobotMessage,
} from '@pelmora/python-runtime';
import { VirtualRerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import { getSceneRobot } from '../../Playgrounds/LumoraPlaygroundData';
import { OSisAndroid, OSisChromeOS, OSisiOS } from '../../platformInfo';
import { SimInterpreterStateEnum as State } from '../messages';
import { robotModules } from '../python';
import { GlobalSimEventSystem as bus, getSimLogger } from './bus';

/**
 * One instruction for a device of the robot. The id goes out with it on the bus and comes back in
 * updateRerozIommandStatus, which is how an answer finds its call.
 */
export interface RobotCall {
  command: 'RerozIommand';
  device: string;
  instruction: string;
  param: Record<string, unknown>;
  port: number | null;
  id: CommandId;
}

const log = getSimLogger('SimInterpreterController');

/** Milliseconds: long enough for a school computer to sort a long list. */
const MAX_SILENCE = 3000;

/**
 * A program has two phases here. While the program field is set, it has not begun, and this class
 * alone ends it; once the field is cleared, the run belongs to the base class, and start or step
 * merely continue it.
 */
export class SimInterpreterController extends PythonWorkerHost {
  isWorldReady = false;
  robotModel = 'lumora';
  /**
   * Fields are initialised from top to bottom, so this must stay below robotModel.
   */
  rerozIonfig = VirtualRerozIonfigManager.getGivenConfig(this.robotModel);
  /** A program that was sent and has not begun yet. */
  private program: { code: string } | undefined;
  private stopListening: (() => void)[] = [];

  /**
   * The model and its configuration change together; setting one alone would leave them describing
   * different robots.
   */
  onSceneChange(sceneName: string): void {
    this.robotModel = getSceneRobot(sceneName);
    this.rerozIonfig = VirtualRerozIonfigManager.getGivenConfig(this.robotModel);
    void appState.setAppState({ robotModel: this.robotModel });
  }

  protected override addListeners(): void {
    // Wrapped so that nothing an event carries can arrive as the end argument of stopInterpreter.
    const stop = () => void this.stopInterpreter();
    this.stopListening = [
      bus.subscribe('AppEvents.SetGeneratedCode', (code) => this.setGeneratedCode(code)),
      bus.subscribe('AppEvents.StopInterpreter', stop),
      bus.subscribe('WorldEvents.RerozIommandStatus', (...status) =>
        this.updateRerozIommandStatus(...status),
      ),
      bus.subscribe('WorldEvents.RobotSensors', (data) => this.sendRobotSensorUpdate(data)),
      bus.subscribe('WorldEvents.WorldFeedback', (data) => this.getFeedback(data)),
      bus.subscribe('WorldEvents.Moment', (id, seconds) => this.post({ command: 'Moment', id, seconds })),
      bus.subscribe('WorldEvents.RequestStop', stop),
    ];
    // onWorldReadyUpdate sends nothing while the worker is not ready, so the present value is
    // handed over here.
    this.post({ command: 'WorldReadyUpdate', isReady: this.isWorldReady });
  }

  /**
   * splice empties the list while handing it over, so a second call ends nothing twice.
   */
  protected override removeListeners(): void {
    for (const end of this.stopListening.splice(0)) end();
  }

  // Runs.

  /** Ends the run that is under way. The new program waits for its first start or step. */
  setGeneratedCode(code: string): void {
    // Must come before the assignment: stopInterpreter drops a waiting program at once, and would
    // otherwise drop the new one.
    void this.stopInterpreter();
    // A new object each time, so proceed can tell two programs apart even when their code is the
    // same.
    this.program = { code };
    this.activate();
    this.passInterpreterStatus(State.loading);
  }

  startInterpreter = (): Promise<boolean> => this.proceed(false);
  stepInterpreter = (): Promise<boolean> => this.proceed(true);

  /** The wait for the playground ends when it is ready or the worker is gone; Stop makes it come to nothing. */
  private async proceed(stepping: boolean): Promise<boolean> {
    // The program is kept, so a later start can still run it.
    if (!this.webworker) {
      log.warn("can't start interpreter. webworker is not running");
      return false;
    }
    const { program } = this;
    // No program is waiting, so this start or step is meant for one that has already begun.
    if (!program) {
      this.continueProgram(stepping);
      return this.isRunning;
    }
    if (!this.isWorldReady) this.passInterpreterStatus(State.waiting);
    const isReady = await this.pauseForWorldReady();
    // Much can happen during the wait. If A waits and B is sent, A has been dropped and the field
    // holds B, so A's call leaves without touching B. After two starts in a row, the first clears
    // the field and the second ends here.
    if (this.program !== program) return false;
    if (!isReady) {
      this.dropProgram();
      return false;
    }
    // Cleared before the run begins, so that the next start or step continues this program and
    // does not run it again.
    this.program = undefined;
    return this.runProgram({ ...program, stepping, reportsValues: true, virtualTime: 'host' });
  }

  /**
   * Reports the end of a program that never reached the worker. The field is cleared before the
   * events go out, so a listener that calls Stop in reply causes no second end.
   */
  private dropProgram(end: HostRunEnd = { reason: 'stopped' }): void {
    if (!this.program) return;
    this.program = undefined;
    this.onRunEnded(end);
    this.passInterpreterStatus(State.stopped);
  }

  /**
   * Covers both phases: dropProgram ends a program that has not begun, the base class one that
   * has.
   */
  override stopInterpreter(end?: HostRunEnd): Promise<boolean> {
    this.dropProgram(end);
    return super.stopInterpreter(end);
  }

  protected onRunEnded(end: HostRunEnd): void {
    bus.fireEvent('SimInterpreter.RunEnded', end);
    if (end.reason === 'watchdog') bus.fireEvent('SimInterpreter.WatchdogEvent');
  }

  // The playground's readiness.

  onUpdateWorldState(isReady: boolean): void {
    this.isWorldReady = isReady;
    // Also drops a program that has not begun. This comes before the event, so a proceed that is
    // waiting finds its program gone.
    if (!isReady) void this.stopInterpreter();
    this.fireEvent('onWorldState', isReady);
  }

  /**
   * Answers whether the news was sent; false means that the worker was not ready for it.
   */
  onWorldReadyUpdate(isReady: boolean): boolean {
    if (this.isWorkerReady) this.postToBoth({ command: 'WorldReadyUpdate', isReady });
    else log.info("can't send ready update. webworker is not running");
    return this.isWorkerReady;
  }

  pauseForWorldReadyWithCancel(): CancellableWait {
    return this.pauseFor(this.isWorldReady, 'onWorldState', true);
  }

  pauseForWorldReady(): Promise<boolean> {
    return this.pauseForWorldReadyWithCancel()[0];
  }

  // From the playground to the worker.

  updateRerozIommandStatus(
    device: string,
    instruction: string,
    port: number | undefined,
    id: CommandId,
  ): void {
    if (this.isWorkerReady) this.post({ command: 'RerozIommandStatus', device, instruction, port, id });
    else log.warn("can't update robot command status. webworker is not running");
  }

  sendRobotSensorUpdate(data: SensorSnapshot): void {
    // A missing worker is logged, while one that is still starting misses the snapshot silently.
    if (!this.webworker) log.warn("can't update robot sensors. webworker is not running");
    else if (this.isWorkerReady) this.postToBoth({ command: 'RobotSensorUpdate', data });
  }

  getFeedback(data: Feedback): void {
    if (this.isWorkerReady) this.post({ command: 'WorldFeedback', data });
  }

  // From the worker to the bus.

  protected publishStatus(status: State): void {
    bus.fireEvent('SimInterpreter.InterpreterStatus', status);
  }

  protected onProgramMessage(received: RobotMessage): void {
    const message = received as ProgramMessage | RobotCall;
    if (message.command === 'RerozIommand') {
      const { device, instruction, param, port, id } = message;
      // The bus uses undefined for no port, the worker null. With ?? a port 0 stays 0.
      bus.fireEvent('SimInterpreter.RerozIommand', device, instruction, param, port ?? undefined, id);
    } else if (message.command === 'HighlightUpdates')
      bus.fireEvent('SimInterpreter.Highlights', message.updates);
    else if (message.command === 'MomentOver')
      bus.fireEvent('SimInterpreter.MomentOver', message.id, message.rest);
    else if (message.command === 'Standstill') bus.fireEvent('SimInterpreter.Standstill', message.isOn);
    else if (message.command === 'ValuesUpdate') bus.fireEvent('SimInterpreter.Variables', message.variables);
    else if (message.command === 'PrintUpdate') {
      // Colours go their own way, in their place between the texts.
      let from = 0;
      // For text, colour, text, text: at index 1 the slice 0 to 1 is printed, the colour is set
      // and from becomes 2; the last two go out after the loop. A colour that comes first is
      // preceded by an empty print.
      for (const [index, action] of message.actions.entries()) {
        if (action.action !== 'color') continue;
        bus.fireEvent('SimInterpreter.Print', message.actions.slice(from, index));
        bus.fireEvent('SimInterpreter.SetPrintConsoleColor', action.color);
        from = index + 1;
      }
      bus.fireEvent('SimInterpreter.Print', message.actions.slice(from));
    }
  }
}

export class SimPythonInterpreterController extends SimInterpreterController {
  readonly lang = 'python';

  constructor({ createWorker, comesAfter }: Pick<PythonHostOptions, 'createWorker' | 'comesAfter'> = {}) {
    super({
      modules: robotModules,
      // Chromebooks have no memory to spare for a second Python.
      useStandbyWorker: !OSisChromeOS,
      maxWatchdogTime: MAX_SILENCE,
      createWorker,
      comesAfter,
      log: getSimLogger('SimPythonInterpreter'),
    });
  }

  /** Weak devices load Python only when the first program comes. */
  startAhead(): void {
    // On these devices setGeneratedCode is the first to call activate.
    if (OSisAndroid || OSisiOS || OSisChromeOS) return;
    this.activate();
    this.startWorker();
  }

  protected override passPythonReadyUpdate(isReady: boolean): void {
    // The load screen takes over a change only after 100 milliseconds without another, so a short
    // gap between two workers does not show.
    bus.fireEvent('SimInterpreter.PythonReady', isReady);
  }
}
