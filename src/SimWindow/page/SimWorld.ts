/** The simulator window's only connection to the engine of its playground. */
import { fetchFile } from '@pelmora/basics';
import {
  type CommandId,
  type DeviceCommand,
  type EngineCommand,
  EngineContext,
  type EngineMessage,
  type PlaygroundCommand,
  type ScoreMessage,
  withParameter,
} from '@pelmora/playground-engine';
import { appVersionString } from '../../appVersionInfo';
import { EventTable } from '../../eventTable';
import { getSceneData } from '../../Playgrounds/LumoraPlaygroundData';
import { SimInterpreterStateEnum as State } from '../messages';
import { GlobalSimEventSystem as bus, getSimLogger } from './bus';
import { requestCertificate } from './certificate';
import { submitSkillsScore } from './SkillsScoreServer';
import { type LoggedError, WorldLog } from './WorldLog';

/**
 * Relays between the window's event bus and the engine of the chosen scene. Commands go out
 * through `sendCommand`, which can park a wait under the command's id; answers come in through
 * `onMessageReceived`, which ends that wait, fires a bus event or calls the score or certificate
 * service. `setScene` has to run before the engine is heard, because the first context is built
 * without listeners. Fetching the engine's files ahead is a separate path that ends by resolving
 * `hasFetched`.
 */
const log = getSimLogger('SimWorld');

/** Keeps a browser from serving an older build of the same playground. */
const cacheBustStr = `build=${appVersionString()}`;

/** What the engine's files hold together, in bytes. Servers that compress them don't say, and a bar need not know it well. */
const usualSize = 4_100_000;

/** Ends with the answer, whatever its status, or with nothing when none came. Works for the desktop shell's files too. */
const get = (url: string) =>
  new Promise<XMLHttpRequest | undefined>((resolve) => {
    const request = new XMLHttpRequest();
    request.onload = () => resolve(request);
    request.onerror = request.onabort = () => resolve(undefined);
    request.open('GET', url);
    request.send();
  });

class WorldBridge extends EventTable<{ worldSceneChange: [name: string, context: EngineContext] }> {
  /** The engine's program is to be stopped when the interpreter has stopped. */
  sendStop = false;
  /**
   * Set by the first pause and cleared only by `stopped`; while it is set, neither `running` nor a
   * further pause sends another start.
   */
  isStepping = false;
  /**
   * Stays null until a check fails. Files are checked side by side, so of several failures the
   * last to finish is kept here.
   */
  accessErrorMessage: string | null = null;
  private sceneName = '';
  private context = this.buildWorldContentForData('');
  private readonly worldLog = new WorldLog();
  /** Each wait ends with its command's status, which the engine gives also when it refuses, or with the scene. */
  private readonly waits = new Map<CommandId, () => void>();
  private ownIds = 0;
  private team: string | undefined;
  private lastScore: ScoreMessage | undefined;
  private stopListening: (() => void)[] = [];
  /**
   * Declared ahead of `hasFetched`, whose executor assigns it at once; declared after it, the
   * field could be reset to undefined.
   */
  private endFetching!: () => void;
  /** The line is free for what the first picture does not need. */
  readonly hasFetched = new Promise<void>((resolve) => {
    this.endFetching = resolve;
  });

  constructor() {
    super(log);
  }

  getWorldContext = (): EngineContext => this.context;
  getSceneName = (): string => this.sceneName;

  setTeam(team: string | undefined): void {
    this.team = team;
  }

  buildWorldContentForData(name: string): EngineContext {
    const data = getSceneData(name);
    if (!data.loaderUrl) return new EngineContext(data);
    const fresh = (address: string) => withParameter(address, cacheBustStr);
    return new EngineContext({
      loaderUrl: fresh(data.loaderUrl),
      dataUrl: fresh(data.dataUrl),
      codeUrl: fresh(data.codeUrl),
      frameworkUrl: fresh(data.frameworkUrl),
    });
  }

  setScene(name: string): void {
    // Open waits are resolved, not rejected: the old engine can no longer be heard, so their
    // callers would hang. They go on only after this method has returned, when the new context is
    // in place.
    for (const end of [...this.stopListening, ...this.waits.values()]) end();
    this.waits.clear();
    this.sceneName = name;
    this.context = this.buildWorldContentForData(name);
    this.stopListening = [
      this.context.on('message', (message) => this.onMessageReceived(message)),
      this.context.on('error', (error) => {
        log.error('the engine has failed', error);
        this.addWorldErrorLog(error instanceof Error ? { message: error.message, error } : String(error));
        bus.fireEvent('WorldEvents.Failed');
      }),
    ];
    this.fireEvent('worldSceneChange', name, this.context);
  }

  // To the engine.

  sendCommand(kind: string, name: string, record: EngineCommand, wait: boolean): Promise<void> {
    log.debug('command', kind, name, record);
    if (!wait) return Promise.resolve(this.context.send(record));
    // `??` keeps an id of 0. A record without one gets `window 1`, then `window 2`, text that
    // cannot equal a numeric id in the map. Ids must differ among open waits, since a second entry
    // would replace the first resolver.
    const id = record.id ?? `window ${++this.ownIds}`;
    const finished = new Promise<void>((resolve) => this.waits.set(id, resolve));
    // The wait is registered before this, as a status may arrive during the call.
    this.context.send({ ...record, id });
    return finished;
  }

  sendDeviceCommand = (record: DeviceCommand, wait = true): Promise<void> =>
    this.sendCommand(record.device, record.command, record, wait);
  sendProgramCommand = (record: DeviceCommand): Promise<void> => this.sendDeviceCommand(record, false);
  /**
   * Takes over the function's value, so it has to stand below `sendProgramCommand`.
   */
  sendTimerCommand = this.sendProgramCommand;
  sendPlaygroundCommand = (record: PlaygroundCommand, wait = true): Promise<void> =>
    this.sendCommand(record.type, record.command, record, wait);
  sendSimulatorAction = (action: string, data: unknown): Promise<void> =>
    this.sendCommand('simulator_action', action, { type: 'simulator_action', action, data }, false);
  sendSkillsScoreResponse = (reachedServer: boolean, result: boolean): Promise<void> =>
    this.sendSimulatorAction('response_skills_score', { reached_server: reachedServer, submitted: result });

  private start = () => this.sendProgramCommand({ device: 'program', command: 'start' });
  stop = (): Promise<void> => this.sendProgramCommand({ device: 'program', command: 'stop' });
  reset = (): Promise<void> => this.sendProgramCommand({ device: 'program', command: 'reset' });

  /**
   * When a run is stepped from the outset, the states paused, running, paused, stopped send one
   * start, plus a stop if `sendStop` was set before the end.
   */
  onInterpreterState(state: State): void {
    if (state === State.running && !this.isStepping) void this.start();
    else if (state === State.stopped) {
      if (this.sendStop) void this.stop();
      this.sendStop = this.isStepping = false;
    } else if (state === State.paused && !this.isStepping) {
      void this.start();
      this.isStepping = true;
    }
  }

  // From the engine.

  onMessageReceived(message: EngineMessage): void {
    switch (message.kind) {
      case 'commandStatus': {
        const { device, instruction, port, id } = message;
        // Statuses also come for commands sent without a wait, hence the optional call. A resolved
        // waiter goes on only after this method has returned.
        this.waits.get(id)?.();
        this.waits.delete(id);
        bus.fireEvent('WorldEvents.RerozIommandStatus', device, instruction, port, id);
        break;
      }
      case 'sensors':
        bus.fireEvent('WorldEvents.RobotSensors', message.data);
        break;
      case 'feedback':
        bus.fireEvent('WorldEvents.WorldFeedback', message.data);
        break;
      case 'moment':
        bus.fireEvent('WorldEvents.Moment', message.id, message.seconds);
        break;
      case 'requestStop':
        bus.fireEvent('WorldEvents.RequestStop');
        break;
      case 'skillsScore':
        // `submitSkillsScore` turns its failures into false flags, so the engine gets an answer
        // either way.
        void submitSkillsScore(message.score, this.team).then(({ reachedServer, submitted }) =>
          this.sendSkillsScoreResponse(reachedServer, submitted),
        );
        break;
      case 'runFinished':
        this.lastScore = message.score;
        break;
      case 'certificateWanted':
        if (!this.lastScore) break;
        // Rejects when the site fails or gives no id. A scene without certificates resolves
        // quietly, so the engine gets no failure message then.
        requestCertificate(this.sceneName, this.lastScore).catch((error: unknown) => {
          log.warn('no certificate came', error);
          void this.sendSimulatorAction('certificate_failed', null);
        });
        break;
      default:
        bus.fireEvent('WorldEvents.Notice', message);
    }
  }

  // The engine's files.

  /** Fetches them, so that the engine finds them with the browser. Tells the share that has come. */
  async canAccessFiles(
    { config }: EngineContext,
    onProgress: (fraction: number) => void = () => {},
  ): Promise<boolean> {
    if (!config.loaderUrl) return false;
    this.accessErrorMessage = null;
    const received = new Map<string, number>();
    const fetchEngineFile = async (url: string) => {
      const progress = (bytes: number) => {
        received.set(url, bytes);
        // Two files at 1,025,000 bytes each give 2,050,000 / 4,100,000 = 0.5. The cap covers files
        // larger than the usual size; the sum needs no start value because an entry was just set.
        onProgress(Math.min(1, [...received.values()].reduce((sum, each) => sum + each) / usualSize));
      };
      try {
        await fetchFile(url, { progress });
        return true;
      } catch (error) {
        log.warn(error);
        // For the log: what has come in its place.
        void this.checkAccessError(url);
        // Returning false rather than throwing lets `Promise.all` wait for the other files. The
        // check above is not awaited, so `accessErrorMessage` may still be null when the caller
        // gets its answer.
        return false;
      }
    };
    const files = [config.loaderUrl, config.dataUrl, config.codeUrl, config.frameworkUrl];
    const haveCome = await Promise.all(files.map(fetchEngineFile));
    this.endFetching();
    return haveCome.every(Boolean);
  }

  async checkAccessError(url: string): Promise<boolean> {
    const answer = await get(url);
    // Status 0 passes, being what a request for a local file can report on success.
    if (answer && answer.status < 400) {
      this.addWorldLog(`checkAccessError ${url}: true ${answer.status}`);
      return true;
    }
    // A parsed document runs no scripts and fetches nothing.
    const page = answer && new DOMParser().parseFromString(answer.responseText, 'text/html').body.innerHTML;
    this.accessErrorMessage = `access error ${url}: ${page?.replace(/[\r\n]/g, '') ?? 'no answer'}`;
    log.warn(this.accessErrorMessage);
    this.addWorldLog(this.accessErrorMessage);
    return false;
  }

  /**
   * The default type matters: `WorldLog` drops an equal text that follows a `loader` entry.
   * Objects are compared by identity, so equal-looking ones both stay.
   */
  addWorldErrorLog = (error: LoggedError, type = 'loader'): void => this.worldLog.add('error', error, type);
  addWorldLog = (error: LoggedError, type = 'loader'): void => this.worldLog.add('log', error, type);
  getWorldErrorLogsAsString = (): string => this.worldLog.toString();
}

export const SimWorld = new WorldBridge();
