/** The main window's side of the simulator window: it opens the page, sends it records and turns its notices into events. */
import type { HostRunEnd } from '@pelmora/python-runtime';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { tallyrunPlaygrounds, LUMORA_WINDOW_CONTROL as view } from '../controls/simulator';
import { EventTable } from '../eventTable';
import { sendGAEvent } from '../GA';
import { sendResearchEvent } from '../GA/ResearchEvents';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { fetchPage, loadOnce } from '../lateFiles';
import { getLogger } from '../logger';
import {
  isFrom,
  ownOrigin,
  type SimNotice,
  type SimRecord,
  SimInterpreterStateEnum as State,
} from './messages';

const log = getLogger('SimWindowController');
log.setHistoryLogger('SimWindowController');

/** A window that is closed may not get to say so. It is looked at this often, in milliseconds. */
const closedCheckInterval = 500;

/** A page that is whole announces itself within so many milliseconds, on old tablets too. */
const announcementLimit = 60_000;

/** What is known of one loaded page, from the moment that it announces itself. */
interface SimPage {
  state: State;
  world: 'loading' | 'ready' | 'failed';
  /** A program was sent, and has not been taken yet. */
  awaitsCode: boolean;
}

type Answer = Extract<SimNotice, { text: unknown }>;

interface Events {
  onWindowOpen: [];
  onWindowClose: [];
  onWorldLogsReady: [text: string];
  onWorldAccessErrorReady: [text: string | null];
  worldSceneChange: [];
  onRunEnded: [end: HostRunEnd];
  /** Every notice, after the controller has taken it in. */
  onNotice: [notice: SimNotice];
}

const stateEvents = {
  [State.running]: 'LumoraWindow.InterpreterRunning',
  [State.paused]: 'LumoraWindow.InterpreterPause',
  [State.stopped]: 'LumoraWindow.InterpreterStopped',
} as const;

export class SimWindowController extends EventTable<Events> {
  /** The page shows in a window of its own, and not in the floating view. */
  USE_WINDOW = false;
  simWindowProxy: Window | null = null;
  private page: SimPage | undefined;
  currentLang: string | undefined;
  hadPythonError = false;
  private sceneName = '';
  private team: string | undefined;
  private frame: HTMLIFrameElement | null = null;
  private closedCheck: ReturnType<typeof setInterval> | undefined;
  /** The frame shows nothing that could say so when a part of its page is missing. */
  private readonly fetchPage = loadOnce(() => fetchPage(this.simURL));
  private readonly lastAnswers: Partial<Record<Answer['kind'], string | null>> = {};

  constructor(private readonly simURL = 'LumoraWindow.html') {
    super(log);
  }

  /** Called once. */
  listen(): void {
    addEventListener('message', (event) => isFrom(event, this.simulator) && this.onNotice(event.data));
    // Without the main window nobody could stop its program.
    addEventListener('pagehide', () => this.simWindowProxy?.close());
  }

  get isWindowReady(): boolean {
    return this.page !== undefined;
  }
  get lastState(): State {
    return this.page?.state ?? State.init;
  }
  get isInterpreterReady(): boolean {
    return this.lastState === State.stopped;
  }
  get isInterpreterLoadingCode(): boolean {
    return this.lastState === State.loading;
  }
  get isWorldReady(): boolean {
    return this.page?.world === 'ready';
  }
  get hasWorldFailed(): boolean {
    return this.page?.world === 'failed' || view.isMissing();
  }
  /** False from the sending of a program until the simulator window has taken it. */
  get isCodeLoaded(): boolean {
    return !this.page?.awaitsCode;
  }

  private get simulator(): Window | null | undefined {
    return this.USE_WINDOW ? this.simWindowProxy : this.frame?.contentWindow;
  }

  // Opening and closing.

  openSimulator(): void {
    if (this.USE_WINDOW && this.simWindowProxy?.closed === false) {
      this.simWindowProxy.focus();
      return;
    }
    if (this.USE_WINDOW) this.leaveOwnWindow();
    view.setCloseCallback(this.closeSimView);
    view.unfold();
    if (view.isTallyrunViewOpen()) return;
    view.setRefSetter(this.setIframeProxy);
    view.showTallyrunView();
    void this.bringPage();
  }

  private async bringPage(): Promise<void> {
    try {
      await this.fetchPage();
      view.showPage(this.simURL);
    } catch (error) {
      log.warn(error);
      this.giveUpPage();
    }
  }

  /** Called inside the click. Answers false when the browser has blocked the window; then all stays as it was. */
  openOwnWindow(): boolean {
    log.info('url:', this.simURL);
    const opened = window.open(this.simURL, '_blank', 'popup,width=1000,height=680');
    if (!opened) return false;
    opened.name = this.sceneName;
    view.closeTallyrunView();
    this.USE_WINDOW = true;
    this.simWindowProxy = opened;
    this.closedCheck = setInterval(() => opened.closed && this.leaveOwnWindow(), closedCheckInterval);
    return true;
  }

  /** The next run is in the floating view again. */
  private leaveOwnWindow(): void {
    clearInterval(this.closedCheck);
    this.simWindowProxy?.close();
    this.simWindowProxy = null;
    this.USE_WINDOW = false;
    this.onWindowClose();
  }

  close(): void {
    if (this.USE_WINDOW) this.leaveOwnWindow();
    else view.closeTallyrunView();
  }

  setIframeProxy = (frame: HTMLIFrameElement | null): void => {
    this.frame = frame;
    const giveUp = () => frame === this.frame && !this.page && this.giveUpPage();
    if (!frame) return;
    setTimeout(giveUp, announcementLimit);
    // A page's script puts on the theme before anything else, and has run by then unless the browser has lost it.
    frame.addEventListener('load', () => frame.contentDocument?.documentElement.dataset.theme || giveUp());
  };

  /** The page has not arrived. People are told, and the next run loads it anew. */
  giveUpPage(): void {
    log.warn('the simulator page has not arrived');
    view.tellMissing();
    this.fireEvent('onNotice', { kind: 'worldFailed' });
  }

  /** A frame that is taken away cannot be heard any more. */
  closeSimView = (): void => {
    this.frame = null;
    this.onWindowClose();
  };

  onWindowClose(): void {
    if (this.page && this.page.state !== State.init) this.takeState(this.page, State.stopped);
    this.page = undefined;
    this.fireEvent('onWindowClose');
  }

  /** Loads the page anew, wherever it shows. */
  reload(): void {
    view.setScene(this.sceneName);
    view.reloadIframe();
    this.frame = null;
    if (this.simWindowProxy) {
      this.simWindowProxy.name = this.sceneName;
      this.simWindowProxy.location.replace(new URL(this.simURL, location.href));
    }
    this.onWindowClose();
    if (view.isTallyrunViewOpen()) void this.bringPage();
  }

  getSceneName = (): string => this.sceneName;

  changeScene(sceneName: string): void {
    if (!sceneName) return;
    this.sceneName = sceneName;
    this.reload();
    this.fireEvent('worldSceneChange');
    sendGAEvent(`Change Playground ${sceneName}`, 'Interpreter Actions');
    sendResearchEvent('PlaygroundChange');
  }

  /** Another project has the same playground: it begins afresh with that project's data, and Python stays loaded. */
  onProjectLoad(): void {
    if (!this.isWorldReady) return;
    this.sendImageData(null);
    this.sendPlaygroundConfig(null);
    GlobalEventSystem.fireEvent('LumoraWindow.WorldLoaded');
    this.sendPlaygroundCommand('reset', null);
  }

  /** The Tallyrun team that is signed in to the score service. */
  getCurrentTeam = (): string | undefined => this.team;

  setCurrentTeam(team: string | undefined): void {
    if (team === this.team) return;
    if (this.team) sendGAEvent('Team Logout', 'Team Authentication', 1, this.team);
    if (team) sendGAEvent('Team Login', 'Team Authentication', 1, team);
    this.team = team;
    view.setTeam(team);
    this.sendMessageToSim({ command: 'SetTeam', team });
  }

  // Waits. None has a time limit: callers bound their own.

  /** Answers the first verdict that is not undefined, and false when the window closes before. */
  private pauseUntil(verdict: () => boolean | undefined): Promise<boolean> {
    return new Promise((resolve) => {
      const end = (answer: boolean) => {
        this.off('onNotice', look);
        this.off('onWindowClose', onClose);
        resolve(answer);
      };
      const look = () => {
        const answer = verdict();
        if (answer !== undefined) end(answer);
      };
      const onClose = () => end(verdict() ?? false);
      this.on('onNotice', look);
      this.on('onWindowClose', onClose);
      look();
    });
  }

  pauseForSimWindowReady = (): Promise<boolean> => this.pauseUntil(() => this.isWindowReady || undefined);
  pauseForInterpreterReady = (): Promise<boolean> =>
    this.pauseUntil(() => this.isInterpreterReady || undefined);
  /** Also false when the playground cannot be loaded. */
  pauseForWorldReady = (): Promise<boolean> =>
    this.pauseUntil(() => (this.hasWorldFailed ? false : this.isWorldReady || undefined));

  // To the simulator window.

  /** Dropped while there is no page that could hear it. */
  sendMessageToSim(record: SimRecord): void {
    log.debug(record.command);
    if (this.isWindowReady) this.simulator?.postMessage(record, ownOrigin);
  }

  sendSetGeneratedCode(language = 'js', code = ''): void {
    GlobalEventSystem.fireEvent('Editor.ErrorReport', []);
    if (this.hadPythonError) PRINTCONSOLECONTROLLER.clearConsoleNow();
    this.hadPythonError = false;
    this.currentLang = language;
    this.sendMessageToSim({ command: 'SetGeneratedCode', language, code });
    if (this.page) this.page.awaitsCode = true;
  }

  sendStartInterpreter = (): void => this.sendMessageToSim({ command: 'StartInterpreter' });
  sendStepInterpreter = (): void => this.sendMessageToSim({ command: 'StepInterpreter' });
  sendStopInterpreter = (): void => this.sendMessageToSim({ command: 'StopInterpreter' });
  sendPlaygroundCommand = (action: string, data: unknown): void =>
    this.sendMessageToSim({ command: 'PlaygroundCommand', action, data });
  sendSimulatorCommand = (action: string, data: unknown): void =>
    this.sendMessageToSim({ command: 'SimulatorCommand', action, data });
  sendImageData = (image: string | null): void => this.sendPlaygroundCommand('image', image);
  sendMazeData = (maze: string): void => this.sendPlaygroundCommand('maze', maze);

  sendPlaygroundConfig = (data: unknown): void => {
    const send = tallyrunPlaygrounds.includes(this.sceneName)
      ? this.sendSimulatorCommand
      : this.sendPlaygroundCommand;
    send('starting_config', data);
  };

  /** Only the floating view is asked. Otherwise, and when it closes first, the last answer stands. */
  private async ask(command: Extract<SimRecord['command'], `Get${string}`>, kind: Answer['kind']) {
    if (view.isTallyrunViewOpen() && this.isWindowReady) {
      let isAnswered = false;
      const hear = (notice: SimNotice) => {
        isAnswered ||= notice.kind === kind;
      };
      this.on('onNotice', hear);
      this.sendMessageToSim({ command });
      await this.pauseUntil(() => isAnswered || undefined);
      this.off('onNotice', hear);
    }
    return this.lastAnswers[kind];
  }

  getWorldErrorLogsAsString = () => this.ask('GetWorldErrorLogs', 'worldLogs');
  getLastWorldAccessError = () => this.ask('GetWorldAccessError', 'accessError');
  getWorldScreenshot = () => this.ask('GetScreenshot', 'screenshot');
  getIFrameHistoryLogger = () => this.ask('GetHistoryLog', 'historyLog');

  // From the simulator window.

  private takeState(page: SimPage, state: State): void {
    if (state === page.state) return;
    page.state = state;
    if (state === State.loading) page.awaitsCode = false;
    if (state in stateEvents) GlobalEventSystem.fireEvent(stateEvents[state as keyof typeof stateEvents]);
  }

  onNotice(notice: SimNotice): void {
    if (notice.kind === 'windowOpen') {
      // The page was reloaded, and the old one's message that it closes got lost.
      if (this.page) this.onWindowClose();
      this.page = { state: State.init, world: 'loading', awaitsCode: false };
    }
    const { page } = this;
    // A window whose page is being replaced still has last words.
    if (!page) {
      if (notice.kind === 'worldFailed') this.giveUpPage();
      return;
    }
    switch (notice.kind) {
      case 'windowOpen':
        if (this.team) this.sendMessageToSim({ command: 'SetTeam', team: this.team });
        this.fireEvent('onWindowOpen');
        break;
      case 'windowClosed':
        this.onWindowClose();
        break;
      case 'worldFailed':
        page.world = 'failed';
        break;
      case 'interpreterStatus':
        this.takeState(page, notice.status);
        break;
      case 'runEnded':
        if (notice.end.reason === 'error') this.hadPythonError = true;
        // Before the newest program has been taken, this is the end of an older one.
        if (this.isCodeLoaded) this.fireEvent('onRunEnded', notice.end);
        break;
      case 'worldLogs':
      case 'accessError':
      case 'screenshot':
      case 'historyLog':
        this.lastAnswers[notice.kind] = notice.text;
        if (notice.kind === 'worldLogs') this.fireEvent('onWorldLogsReady', notice.text);
        if (notice.kind === 'accessError') this.fireEvent('onWorldAccessErrorReady', notice.text);
        break;
      case 'analytics':
        sendGAEvent(notice.action, notice.category, Number(notice.value), notice.label);
        break;
      default:
        if (notice.kind === 'ready') page.world = notice.isReady ? 'ready' : 'loading';
        announce(notice);
    }
    this.fireEvent('onNotice', notice);
  }
}

/** The playground's news for the project, the monitor and the top bar. */
function announce(notice: SimNotice): unknown {
  const bus = GlobalEventSystem;
  switch (notice.kind) {
    case 'ready':
      return bus.fireEvent('LumoraWindow.WorldReady', notice.isReady);
    case 'loaded':
      return bus.fireEvent('LumoraWindow.WorldLoaded');
    case 'sensors':
      return bus.fireEvent('LumoraWindow.WorldSensors', notice.data);
    case 'requestReset':
      return bus.fireEvent('LumoraWindow.RequestReset');
    case 'imageClear':
      return bus.fireEvent('LumoraWindow.WorldImageClear');
    case 'imageRequest':
      return bus.fireEvent('LumoraWindow.WorldImageRequest');
    case 'imageDownload':
      return bus.fireEvent('LumoraWindow.WorldImageDownload', notice.category, notice.image);
    case 'projectData':
      return bus.fireEvent('LumoraWindow.WorldSetProjectData', notice.maze);
    case 'startingConfig':
      return bus.fireEvent('Playground.Config', notice.config);
    case 'mazeDownload':
      return bus.fireEvent('LumoraWindow.WorldMazeDownload', notice.maze);
    case 'mazeUploadRequest':
      return bus.fireEvent('LumoraWindow.WorldMazeRequestUpload');
    case 'certificate':
      return bus.fireEvent('LumoraWindow.WorldCertificate', notice.address);
    default:
      return undefined;
  }
}

export const simWindowController = new SimWindowController();
