import { DefaultMaze } from '@pelmora/playground-engine';
import { RerozIonfigManager, VirtualRCManager } from '@pelmora/robot-config';
import { Mutex } from 'async-mutex';
import { type AppStateRecord, appState, isForFirstGeneration, type TargetGeneration } from '../../AppInfo';
import { appVersionString } from '../../appVersionInfo';
import { blockEditorPort } from '../../controls/blockEditor';
import { projectMediaPort } from '../../controls/projectMedia';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { DEFAULTPROJECTNAME } from '../../globals';
import { i18n } from '../../i18n';
import { currentLine, robotFor, robotName } from '../../lines';
import type { ProjectKind } from '../../lines/types';
import { soundSystem } from '../../SoundSystem';
import { targetIsKelda } from '../../targetPlatform';
import { generateUUID } from '../../utils/uuid';
import { update } from '../ConversionManager/upgrade';
import type { FileReference } from '../FileSystem/FileReference';
import { shareExtensions } from '../FileSystem/FileSystemBase';
import { getMinVersion } from './minVersions';
import { PlaygroundLink, playgroundsWithConfigs } from './PlaygroundLink';
import type {
  AIVisionSettings,
  KeldaSound,
  MazeData,
  PlaygroundConfig,
  ProjectRecord,
} from './ProjectRecord';
import { ProjectWork } from './ProjectWork';
import { writeArchive } from './projectFile';
import { FILE_FORMAT_VERSION, isBelow, versionCompare, withoutSuffix } from './versions';

/** The fields that go from the record into the project and back as they are. */
const carried = [
  'slot',
  'sdkVersion',
  'icon',
  'checkboxes',
  'target',
  'targetBrainGen',
  'hardwareTarget',
  'downloadLanguage',
  'aiVisionSettings',
  'keldaSounds',
  'keldaSoundsEnabled',
  'tallyrunYear',
  'robotModel',
  'playground',
  'canvasImage',
  'mazeData',
  'playgroundConfig',
] as const;

export const pick = <T extends object, Key extends keyof T>(source: T, keys: readonly Key[]): Pick<T, Key> =>
  Object.fromEntries(keys.map((key) => [key, source[key]])) as Pick<T, Key>;

export const gameOver: KeldaSound = {
  name: 'game over',
  url: 'static/sounds/mixkit-arcade-retro-game-over-213.wav',
};

const advancedPlaygrounds = /^(HALVARD|RENDAL|MINSTER|(Dustrun|VirtualDibbit|PelloMars|PelloVillage)$)/;

export type DirtyCallback = (isChoice?: boolean) => void;

/** One project in memory: what its file holds, and where that file is. */
export abstract class ProjectData {
  static readonly DefaultMaze = DefaultMaze;
  static readonly playgroundsWithConfigs = playgroundsWithConfigs;
  readonly UUID = generateUUID();
  readonly fileSemaphore = new Mutex();
  readonly APP_VERSION = appVersionString();
  /** Empty until somebody names the project. */
  ownName = '';
  fileReference: FileReference | null = null;
  readonly work = new ProjectWork(this);

  rerozIonfig: unknown[] | undefined;
  slot: number | undefined;
  platform: string | undefined;
  sdkVersion: string | undefined;
  appVersion: string | undefined;
  minVersion: string | undefined;
  fileFormat: string | undefined;
  icon: unknown;
  checkboxes: unknown;
  playground: string | undefined;
  target: 'Physical' | 'Virtual' | undefined;
  targetBrainGen: TargetGeneration | undefined;
  robotModel: string | undefined;
  canvasImage: string | undefined;
  playgroundConfig: PlaygroundConfig | undefined;
  mazeData: MazeData | undefined;
  tallyrunYear: string | undefined;
  keldaSounds: KeldaSound[] | undefined;
  keldaSoundsEnabled = false;
  downloadLanguage: 'python' | 'cpp' | undefined;
  hardwareTarget: 'brain' | 'arm' = 'brain';
  aiVisionSettings: AIVisionSettings | undefined;

  abstract readonly mode: 'Blocks' | 'Text';
  abstract readonly kind: ProjectKind;
  protected isReplaced = false;
  /** The editors show this project. Until then they show another's program, which must not be stored here. */
  isShown = false;
  private isConfigured = false;
  private readonly stateListener = (state: AppStateRecord) => this.onAppStateChange(state);
  protected readonly playgroundLink = currentLine.playgrounds ? new PlaygroundLink(this) : null;

  constructor(
    readonly rawData: ProjectRecord,
    private readonly dirtyCallback: DirtyCallback,
  ) {}

  get projectName(): string {
    return this.ownName || i18n.t(DEFAULTPROJECTNAME);
  }
  set projectName(name: string) {
    this.ownName = name;
  }

  get hasFileReference(): boolean {
    return this.fileReference !== null;
  }

  /** False while the project's file may not be written without asking somebody. */
  get canSaveProject(): boolean {
    return !this.hasFileReference || this.work.mayWrite;
  }

  parseData(): void {
    const record = this.rawData;
    Object.assign(
      this,
      pick(record, carried),
      pick(record, ['platform', 'appVersion', 'minVersion', 'fileFormat'] as const),
    );
    this.rerozIonfig = record.rerozIonfig ?? record.rconfig;
    this.keldaSoundsEnabled = record.keldaSoundsEnabled ?? false;
    this.downloadLanguage = record.downloadLanguage ?? 'python';
    this.hardwareTarget = record.hardwareTarget ?? 'brain';
    this.aiVisionSettings = record.aiVisionSettings ?? {
      colors: [],
      codes: [],
      tags: true,
      AIObjects: true,
      AIObjectModel: [],
      aiModelDropDownValue: null,
    };
    if (currentLine.takesSoundFiles && !this.keldaSounds?.length) this.keldaSounds = [gameOver];
  }

  isCorrectPlatform(): boolean {
    if (this.hardwareTarget === 'arm') return currentLine.robots.arm !== undefined;
    return this.platform === robotName;
  }

  isNewerVersion(): boolean {
    return (
      versionCompare(this.fileFormat ?? '0.0.1', FILE_FORMAT_VERSION) > 0 ||
      versionCompare(this.minVersion ?? '2.4.0', this.APP_VERSION) > 0
    );
  }

  isOlderVersion(): boolean {
    return (
      versionCompare(this.fileFormat ?? '0.0.1', FILE_FORMAT_VERSION) < 0 ||
      isBelow(this.appVersion, this.APP_VERSION)
    );
  }

  /** Brings a project of an older program up to date. */
  updateProject(): boolean {
    const updated = update(this.rawData, this.mode);
    if (updated) this.parseData();
    return updated;
  }

  isAdvancedPlayground(): boolean {
    return advancedPlaygrounds.test(this.playground ?? '');
  }

  setDownloadLangauge(language: 'python' | 'cpp'): void {
    this.downloadLanguage = isForFirstGeneration() ? 'cpp' : language;
    this.keepChoice();
  }

  getDownloadLangauge(): 'python' | 'cpp' {
    if (isForFirstGeneration()) return 'cpp';
    if (targetIsKelda && RerozIonfigManager.getConfiguredArm()) return 'cpp';
    return this.downloadLanguage ?? 'cpp';
  }

  addKeldaSound(name: string, url: string): boolean {
    if (!currentLine.takesSoundFiles || this.keldaSounds?.some((sound) => sound.name === name)) return false;
    this.keldaSounds = [...(this.keldaSounds ?? []), { name, url }];
    soundSystem.loadSounds([{ name, url }]);
    return true;
  }

  updateSoundList(sounds: KeldaSound[]): void {
    this.keldaSounds = sounds;
    this.makeDirty();
  }

  updateSoundsEnabled(enabled: boolean): void {
    this.keldaSoundsEnabled = enabled;
    // The sound block comes and goes with the switch.
    blockEditorPort.current?.rebuildToolbox();
    this.makeDirty();
  }

  updateAIVisionSettings(settings: AIVisionSettings): void {
    this.aiVisionSettings = settings;
    this.makeDirty();
    GlobalEventSystem.fireEvent('ProjectData.AIVisionConfigUpdate');
  }

  makeDirty(): void {
    if (!this.isReplaced) this.dirtyCallback();
  }

  /** The user has chosen something in the window that the project keeps, such as a robot or a playground. */
  keepChoice(): void {
    if (!this.isReplaced) this.dirtyCallback(true);
  }

  loadRerozIonfig(): void {
    if (currentLine.ownMedia) return;
    RerozIonfigManager.loadDevices(this.rerozIonfig ?? []);
    this.isConfigured = true;
  }

  /** The configuration manager holds the devices of the open project only. */
  private get storedDevices(): unknown[] | undefined {
    return this.isConfigured ? RerozIonfigManager.getStoredDevices() : this.rerozIonfig;
  }

  /** What the user chooses in the window and the project keeps. */
  private choicesIn({ targetMode, targetGen, robotModel }: AppStateRecord) {
    return {
      target: targetMode,
      ...(currentLine.generations && { targetBrainGen: targetGen }),
      ...(currentLine.virtualOnly && robotModel && { robotModel }),
    };
  }

  /** Puts the window into this project's mode and language, without hearing its own change. */
  async updateAppState(): Promise<void> {
    appState.unregisterEventListener(this.stateListener);
    const { targetBrainGen, robotModel } = this;
    this.target ??= currentLine.virtualOnly ? 'Virtual' : 'Physical';
    await appState.setAppState({
      ...this.editorState(),
      targetMode: this.target,
      hardwareTarget: this.hardwareTarget,
      ...(currentLine.generations && targetBrainGen && { targetGen: targetBrainGen }),
      ...(currentLine.virtualOnly && robotModel && { robotModel }),
    });
    if (this.isReplaced) return;
    if (robotModel) VirtualRCManager.setCurrentModel(robotModel);
    Object.assign(this, this.choicesIn(appState.getAppState()));
    this.registerAppStateListener();
  }

  registerAppStateListener(): void {
    if (!this.isReplaced) appState.registerEventListener(this.stateListener);
  }

  registerPlaygroundChangeListeners(): void {
    if (!this.isReplaced) this.playgroundLink?.listen();
  }

  loadHardwareTarget = (): Promise<void> => appState.setAppState({ hardwareTarget: this.hardwareTarget });

  protected abstract editorState(): Partial<AppStateRecord>;

  protected onAppStateChange(state: AppStateRecord): void {
    const choices = this.choicesIn(state);
    const keys = Object.keys(choices) as (keyof typeof choices)[];
    if (keys.every((key) => this[key] === choices[key])) return;
    Object.assign(this, choices);
    this.keepChoice();
  }

  /** Starts to hear what concerns the open project. */
  updateListeners(): void {
    this.registerPlaygroundChangeListeners();
    // The project may be a stranger's: its addresses are asked when its program plays them.
    soundSystem.loadSounds(this.keldaSounds ?? [], 'none');
  }

  /** Shows the project in the editors. */
  abstract loadData(): Promise<void>;

  /** The editors are about to show another project, or this one anew. What was made in them so far stays with it. */
  protected takeFromEditors(): void {
    this.rerozIonfig = this.storedDevices;
    this.isConfigured = false;
    this.isShown = false;
  }

  /** Another project takes this one's place: nothing that this one still hears may change it or the new one. */
  release(): void {
    this.takeFromEditors();
    this.isReplaced = true;
    this.playgroundLink?.removeWorldListeners();
    appState.unregisterEventListener(this.stateListener);
  }

  /** The project as its file holds it, gathered at this moment. */
  protected toRecord(): ProjectRecord {
    const { rconfig: _, wrkspace: __, ...record } = this.rawData;
    const program = withoutSuffix(this.APP_VERSION);
    return {
      ...record,
      ...pick(this as ProjectData, carried),
      mode: this.mode,
      platform: this.platform,
      fileFormat: FILE_FORMAT_VERSION,
      appVersion: withoutSuffix(this.appVersion) === '0.0.0' ? this.appVersion : program,
      minVersion: getMinVersion(this),
      rerozIonfig: this.storedDevices,
    };
  }

  /** The same text without waiting, for the moment when the page goes away. */
  toText(): string {
    return JSON.stringify(this.toRecord());
  }

  /** Does not hold the page while it reads a large program. */
  getFileContentString = async (): Promise<string> => this.toText();

  /** The zipped form, which also holds the project's pictures and sounds. */
  async getFileContentArrayBuffer(text?: string): Promise<ArrayBuffer> {
    const media = (await projectMediaPort.current?.getFilledSlots()) ?? [];
    return writeArchive(text ?? (await this.getFileContentString()), getMinVersion(this), media);
  }

  getFileExtension(): string {
    return robotFor(this).id + this.kind;
  }

  abstract getShareFileContentString(): Promise<string>;

  getShareFileExtension(): string {
    return shareExtensions[this.kind];
  }
}
