import { currentLine, robotFor } from './lines';
import { getLogger, LoggerLevels } from './logger';

export type AppMode = 'Blocks' | 'Text';
export type TargetGeneration = 'First' | 'Second';

/** What kind of project is open and how the user works with it. */
export interface AppStateRecord {
  mode: AppMode;
  /** A text project's language. In Blocks mode it is only the code viewer's language: test `mode` first. */
  lang: 'cpp' | 'python' | null;
  targetMode: 'Physical' | 'Virtual';
  targetGen: TargetGeneration;
  robotModel: string | null;
  hardwareTarget: 'brain' | 'arm';
  compMode: 'cloud' | 'integrated';
  tabMode: 'Drive' | 'Code';
  /** "enabled" shows the extended logic categories; any other text hides them. */
  logicCategoryExpanded: string | null;
}

export type AppStateListener = (state: AppStateRecord) => void;

const log = getLogger('AppInfo');
log.setHistoryLogger('AppInfo').setLevel(LoggerLevels.DEBUG);

export class AppState {
  private record: AppStateRecord;
  private listeners: AppStateListener[] = [];

  constructor(
    start: Partial<AppStateRecord> = {},
    private readonly textProjects = true,
  ) {
    this.record = {
      mode: 'Blocks',
      lang: null,
      targetMode: 'Physical',
      targetGen: 'Second',
      robotModel: null,
      hardwareTarget: 'brain',
      compMode: 'cloud',
      tabMode: 'Code',
      logicCategoryExpanded: null,
      ...start,
    };
  }

  getAppState(): AppStateRecord {
    return this.record;
  }

  /**
   * Merges the partial record at once, also for callers that do not wait, then tells every listener, changed or not.
   * A listener that fails is logged and does not keep the others from hearing.
   */
  setAppState(partial: Partial<AppStateRecord>): Promise<void> {
    this.record = { ...this.record, ...partial };
    log.debug('setAppState', partial);
    for (const listener of [...this.listeners]) {
      try {
        // An earlier listener may have changed the state once more.
        listener(this.record);
      } catch (error) {
        log.error('An application-state listener failed:', error);
      }
    }
    return Promise.resolve();
  }

  registerEventListener(listener: AppStateListener): void {
    if (!this.listeners.includes(listener)) this.listeners.push(listener);
  }

  unregisterEventListener(listener: AppStateListener): void {
    this.listeners = this.listeners.filter((each) => each !== listener);
  }

  /** Whether the text views are there: the code viewer and text projects. `wanted` is what the caller would show. */
  getTextEnabled(wanted: boolean, _value?: unknown): boolean {
    return wanted && this.textProjects;
  }
}

/** A line without real robots begins with its first virtual one. */
const start: Partial<AppStateRecord> = currentLine.virtualOnly
  ? { targetMode: 'Virtual', robotModel: 'lumora' }
  : {};
export const appState = new AppState(start, currentLine.robots.brain.kinds.includes('python'));

/** The open project is for a virtual robot in place of the real one. */
export const isVirtualMode = (): boolean => appState.getAppState().targetMode === 'Virtual';

/** The same, and always in the simulator edition. */
export const isVirtualRobot = (): boolean => currentLine.virtualOnly || isVirtualMode();

/** The open project is for the first generation of a controller that comes in two. */
export const isForFirstGeneration = (): boolean =>
  currentLine.generations === true && appState.getAppState().targetGen === 'First';

/** The open project is for the workcell's arm itself, which has no configuration. */
export const isForArm = (): boolean => appState.getAppState().hardwareTarget === 'arm';

/**
 * The modules for random numbers that the open project's robot has, the usual one first. A controller has its own in place of
 * Python's. A playground has both, for programs that come from one.
 */
export function randomModules(): string[] {
  if (isVirtualRobot()) return ['random', 'urandom'];
  return [robotFor(appState.getAppState()).hasRandom ? 'random' : 'urandom'];
}
