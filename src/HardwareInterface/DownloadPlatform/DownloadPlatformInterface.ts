import { MissingFileError } from '@pelmora/basics';
import { crc32, USER_FLASH_MAX_FILE_SIZE } from '@pelmora/device-link';
import { NoPythonVMError } from '@pelmora/device-vocabulary';
import { appState } from '../../AppInfo';
import { compiler } from '../../Compiler';
import type { CompilerAnswer } from '../../Compiler/types';
import { cppParser } from '../../ErrorProcessor/cppParser';
import { PythonParser } from '../../ErrorProcessor/PythonParser';
import { fromBase64 } from '../../helpers';
import { getLogger } from '../../logger';
import { HWInterfaceBase } from '../HWInterfaceBase';
import { type Answer, answerTo } from '../types/Answer';
import type {
  CompileResult,
  DownloadArguments,
  DownloadLanguage,
  DownloadProgress,
  DownloadResult,
  ProgramArguments,
  ProgramOptions,
} from '../types/Download';
import {
  CompilerResultCode,
  DeviceConnectionState,
  DownloadResultCode,
  OrvaneConnectionMethod,
  type OrvaneDeviceType,
  UpdateNeededOptions,
} from '../types/HWEnums';
import { OperationNotSupportedError } from '../types/HWErrors';
import type { OrvaneVersion } from '../types/OrvaneVersion';
import type { RobotInfo } from '../types/RobotInfo';
import { fetchCatalogVersion } from './OrvaneSerialDevices/OrvaneFW';

const log = getLogger('DownloadPlatformInterface');
log.setHistoryLogger('Hardware');

const { Connected, Connecting, Disconnected } = DeviceConnectionState;

/** What tells one kind of controller from another, whatever link it is reached over. */
export interface ControllerKind {
  deviceType: OrvaneDeviceType;
  catalog: Parameters<typeof fetchCatalogVersion>[0];
  /** How the update check fetches the catalog, where not as the browser likes. */
  catalogCache?: RequestCache;
  /** The current firmware as far as this program knows without the catalog. */
  builtInVersion: OrvaneVersion;
  slots: number;
  /** It keeps the number of a competition team. */
  hasTeam?: boolean;
  /** Left out where programs are Python only. */
  compileCpp?(
    projectName: string,
    code: string,
    slot: number,
    usesRemote: boolean,
  ): Promise<CompilerAnswer | undefined>;
  /** Left out where the linter does not know the line. */
  lintPython?(projectName: string, code: string): Promise<CompilerAnswer>;
}

/** One program on its way to a slot. */
export type ProgramTransfer = [
  slot: number,
  projectName: string,
  language: DownloadLanguage,
  data: Uint8Array,
  progressCallback?: (record: DownloadProgress) => void,
];

/** A platform before a link is put under it. */
// biome-ignore lint/suspicious/noExplicitAny: a class that is derived from a parameter must take any arguments
export type LineClass = abstract new (...args: any[]) => DownloadPlatformInterface;

const failedCompiles: Record<CompilerResultCode, DownloadResultCode> = {
  [CompilerResultCode.success]: DownloadResultCode.error,
  [CompilerResultCode.compilerTimeout]: DownloadResultCode.compilerTimeout,
  [CompilerResultCode.compilerError]: DownloadResultCode.compilerError,
  [CompilerResultCode.shellDisabled]: DownloadResultCode.shellDisabled,
  [CompilerResultCode.notReachable]: DownloadResultCode.notReachable,
};

/** Why a compile brought no program; without any answer there was no compiler to ask. */
export const failureOf = (compiled: CompileResult | undefined): DownloadResultCode =>
  compiled ? failedCompiles[compiled.result] : DownloadResultCode.downloadError;

/** So long, in milliseconds, the server's firmware version is taken to stay the same. */
const firmwareCacheTime = 60_000;

/** Answers nothing as soon as the signal comes; the work goes on unheard. */
export const unlessAborted = <T>(work: Promise<T>, signal: AbortSignal): Promise<T | undefined> =>
  new Promise((resolve, reject) => {
    if (signal.aborted) resolve(undefined);
    signal.addEventListener('abort', () => resolve(undefined), { once: true });
    work.then(resolve, reject);
  });

/**
 * The base of the lines whose programs run on the robot itself. A line's class says what kind of controller it has; a link
 * (`overSerial`, `overWebBluetooth`, `overHostBluetooth`) is put under it and carries the programs.
 */
export abstract class DownloadPlatformInterface extends HWInterfaceBase {
  /** Null until the catalog has answered. */
  cachedServerFirmwareVersion: OrvaneVersion | null = null;
  protected CurrentFirmwarePreviousFetch: OrvaneVersion | null = null;
  protected CurrentFirmwarePreviousFetchDate: number | null = null;
  /** The fetch in flight, which every caller waits for. */
  private firmwareFetch: Promise<OrvaneVersion> | undefined;
  /** Ends the latest download. */
  protected download = new AbortController();
  protected readonly downloadDefaults: ProgramOptions = { autoRun: true };
  /** The ways in which a person can connect here, the usual one first. */
  readonly connectionMethods: readonly OrvaneConnectionMethod[] = [];

  constructor() {
    super();
    let { hardwareTarget } = appState.getAppState();
    appState.registerEventListener((state) => {
      if (state.hardwareTarget === hardwareTarget) return;
      hardwareTarget = state.hardwareTarget;
      this.onHardwareTargetChange(hardwareTarget);
    });
    void compiler.init();
  }

  abstract get kind(): ControllerKind;

  get isUSBConnected(): boolean {
    return this.connectionStateUSB === Connected;
  }
  get isBLEConnected(): boolean {
    return this.connectionStateBLE === Connected;
  }
  get connectionState(): DeviceConnectionState {
    return this.isUSBConnected ? Connected : this.connectionStateBLE;
  }

  get connectionStateUserPortUSB(): DeviceConnectionState {
    return Disconnected;
  }
  get connectionStateUserPortBLE(): DeviceConnectionState {
    return Disconnected;
  }
  override get connectionStateUserPort(): DeviceConnectionState {
    const states = [this.connectionStateUserPortUSB, this.connectionStateUserPortBLE];
    return [Connected, Connecting].find((state) => states.includes(state)) ?? this.connectionStateUserPortUSB;
  }
  /** A handheld controller is plugged in, with a brain behind it or without. */
  get isControllerConnected(): boolean {
    return false;
  }
  get hasSerialPorts(): boolean {
    return false;
  }
  /** The brain is not looked for: the person types its number. */
  get isCalledByNumber(): boolean {
    return false;
  }
  /** Whether a handheld controller waits in its update mode to be recovered. */
  async isHandheldWaiting(): Promise<boolean> {
    return false;
  }

  /** Whether the brain takes a new name just now. */
  get canSetName(): boolean {
    return this.isUSBConnected;
  }

  /** The device waits for new firmware and does nothing else. */
  get isInDFUMode(): boolean {
    return false;
  }

  /** The overall state and the user port's are published once for a change. */
  protected override onBluetoothNews(): void {
    super.onBluetoothNews();
    this.triggerConnectionUpdateUserPort();
  }

  triggerBrainInfoUpdate(): void {
    this.triggerRobotInfoUpdate();
  }

  protected onHardwareTargetChange(newTarget: 'brain' | 'arm'): void {
    if (newTarget !== 'arm' || !this.isBrainConnected()) return;
    this.closeConnection().catch((error: unknown) => log.warn('the brain did not let go', error));
  }

  onControlButtonClick(): Promise<boolean> {
    return this.openConnection();
  }

  /** Where the host app looks for brains: connects to one that it has found, or to the one of that number. */
  openConnectionToRobot(_id: string | number): Promise<boolean> {
    return Promise.reject(new OperationNotSupportedError('openConnectionToRobot'));
  }

  override async runInitialCheck(_language: string): Promise<null> {
    return null;
  }

  /** Nothing where the link cannot ask the robot. */
  async isProgramRunning(): Promise<Answer | undefined> {
    return undefined;
  }

  /** The checksum of the slot's program: null when it is empty, nothing when the robot does not say. */
  async readSlot(_slot: number): Promise<number | null | undefined> {
    return undefined;
  }

  /** Answers nothing where there is no compiler. A Python program is only checked, and is sent whatever comes of that. */
  override async compileProject(
    ...[code, slot, projectName, language, options]: [...ProgramArguments, options?: ProgramOptions]
  ): Promise<CompileResult | undefined> {
    const { compileCpp, lintPython } = this.kind;
    if (language === 'python') {
      const answer = await lintPython?.(projectName, code);
      const messages = answer?.messages ?? [];
      const isChecked =
        answer !== undefined &&
        answer.result !== CompilerResultCode.notReachable &&
        !compiler.didTimeOut(answer);
      const image = new TextEncoder().encode(code);
      return {
        result: CompilerResultCode.success,
        image,
        isChecked,
        messages,
        findings: PythonParser(messages),
      };
    }
    const answer = await compileCpp?.(projectName, code, slot, options?.hasController ?? false);
    if (!answer) return undefined;
    const { result, messages } = answer;
    const image =
      result === CompilerResultCode.success && answer.image ? fromBase64(answer.image) : undefined;
    return { result, image, isChecked: true, messages, findings: cppParser(messages) };
  }

  /** Carries the program over the link. Answers whether all of it has arrived. */
  protected downloadProgram(..._program: ProgramTransfer): Promise<boolean> {
    return Promise.reject(new OperationNotSupportedError('downloadProgram'));
  }

  /** The robot has refused what was sent last because there is no room for it. Not every link tells. */
  protected get isStorageFull(): boolean {
    return false;
  }

  /** What a program brings to the robot beside its text. */
  filesBeside(): { path: string; data: Uint8Array }[] {
    return [];
  }

  get downloadCancelled(): boolean {
    return this.download.signal.aborted;
  }
  cancelDownload(): void {
    this.download.abort();
  }

  override downloadProjectAndRun(
    ...[code, slot, projectName, language, progressCallback, options]: DownloadArguments
  ): Promise<DownloadResult> {
    log.debug('downloadProjectAndRun called');
    const chosen = { ...this.downloadDefaults, ...options };
    return this.downloadProject(code, slot, projectName, language, progressCallback, chosen);
  }

  /** Never fails: the result says what went wrong. */
  override async downloadProject(
    ...[code, slot, projectName, language, progressCallback, options = {}]: DownloadArguments
  ): Promise<DownloadResult> {
    this.download = new AbortController();
    const { signal } = this.download;
    let compiled: CompileResult | undefined;
    const end = (result: DownloadResultCode, started: Answer = 'no'): DownloadResult => ({
      result: signal.aborted ? DownloadResultCode.cancelled : result,
      started,
      findings: compiled?.findings ?? [],
      messages: compiled?.messages ?? [],
    });
    try {
      compiled = await unlessAborted(this.compileProject(code, slot, projectName, language, options), signal);
      if (!compiled?.image) return end(failureOf(compiled));
      if (compiled.image.length > USER_FLASH_MAX_FILE_SIZE) return end(DownloadResultCode.tooLarge);
      const isDoubtful = language === 'python' && compiled.findings.length > 0;
      if (isDoubtful && (await options.confirmFindings?.(compiled.findings)) === false) this.cancelDownload();
      if (signal.aborted) return end(DownloadResultCode.cancelled);
      if (!(await this.downloadProgram(slot, projectName, language, compiled.image, progressCallback)))
        return end(this.isStorageFull ? DownloadResultCode.storageFull : DownloadResultCode.downloadError);
      // A robot must not set off after Cancel or Stop, however late they came.
      const starts = Boolean(options.autoRun) && !signal.aborted;
      options.onArrived?.(crc32(compiled.image), starts);
      return end(DownloadResultCode.success, starts ? await this.tryToPlay(slot) : 'no');
    } catch (error) {
      log.warn('the download failed:', error);
      if (error instanceof MissingFileError) return end(DownloadResultCode.fileMissing);
      if (this.isStorageFull) return end(DownloadResultCode.storageFull);
      return end(
        error instanceof NoPythonVMError ? DownloadResultCode.invalidVM : DownloadResultCode.downloadError,
      );
    }
  }

  /** Whether the slot's program has started. */
  tryToPlay(slot: number): Promise<Answer> {
    return answerTo(this.play(slot));
  }

  override getServerFirmwareVersion(): Promise<OrvaneVersion | null> {
    return fetchCatalogVersion(this.kind.catalog, { cache: this.kind.catalogCache });
  }

  protected async cacheServerFirmwareVersion(): Promise<void> {
    this.cachedServerFirmwareVersion = await this.getServerFirmwareVersion();
  }

  /** Never fails: without the catalog it answers the built-in version. */
  async fetchAndParseCurrentFirmware(): Promise<OrvaneVersion> {
    const { catalog, builtInVersion } = this.kind;
    const version = await fetchCatalogVersion(catalog, { cache: 'no-cache' });
    if (!version) log.warn('Pulling firmware version error:', 'the catalog cannot be read');
    return version ?? builtInVersion;
  }

  async getCurrentFirmware(): Promise<OrvaneVersion> {
    const age = Date.now() - (this.CurrentFirmwarePreviousFetchDate ?? 0);
    if (this.CurrentFirmwarePreviousFetch && age < firmwareCacheTime)
      return this.CurrentFirmwarePreviousFetch;
    this.firmwareFetch ??= this.fetchCurrentFirmware().finally(() => {
      this.firmwareFetch = undefined;
    });
    return this.firmwareFetch;
  }

  protected async fetchCurrentFirmware(): Promise<OrvaneVersion> {
    log.debug('pulling version from server');
    const version = await this.fetchAndParseCurrentFirmware();
    this.CurrentFirmwarePreviousFetch = version;
    this.CurrentFirmwarePreviousFetchDate = Date.now();
    return version;
  }

  getUpdatedNeededFromServer(
    server: OrvaneVersion | null | undefined,
    brain: OrvaneVersion,
  ): UpdateNeededOptions {
    if (!server || brain.toUserString() === '0.0.0') return UpdateNeededOptions.Unsure;
    return server.compare(brain) > 0 ? UpdateNeededOptions.NeedsUpdate : UpdateNeededOptions.UpToDate;
  }

  /** A brain that is reached over Bluetooth tells its version only; whether it is behind, the catalog says. */
  protected describeBluetoothBrain(
    known: Pick<RobotInfo, 'serial' | 'name' | 'robotFirmwareVersion'> & Partial<RobotInfo>,
  ): RobotInfo {
    return {
      team: '',
      deviceType: this.kind.deviceType,
      connectionMethod: OrvaneConnectionMethod.BLE,
      brainConnected: true,
      robotNeedsFirmwareUpdate: UpdateNeededOptions.Unsure,
      robotNeedsBootloaderUpdate: UpdateNeededOptions.Unsure,
      canUpdate: false,
      battery: -1,
      batteryLow: false,
      ...known,
    };
  }

  /** Compares the brain's firmware with the catalog's and announces what came of it. Quiet where the catalog cannot be read. */
  protected async checkDeviceFirmware(device: RobotInfo): Promise<void> {
    const newest = await this.getServerFirmwareVersion();
    device.robotNeedsFirmwareUpdate = this.getUpdatedNeededFromServer(newest, device.robotFirmwareVersion);
    if (newest && this.isBLEConnected) this.triggerRobotInfoUpdate();
  }
}
