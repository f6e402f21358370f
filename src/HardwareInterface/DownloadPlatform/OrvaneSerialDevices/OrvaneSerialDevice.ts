/*
 * Joins the shared device protocol with what the app adds on its serial ports: reading back,
 * polling of handheld controllers, firmware sources and the Python VM. Reading and polling are
 * done by two helper objects that work on this device, and their methods appear here as bound
 * fields. Connecting starts the polling and fetches the VM image ahead of need; losing the device
 * stops the polling. Before Python runs, the VM on the brain is compared with the record for its
 * product, and replaced by a checksum-tested image when they differ.
 */
import { fetchFile, MissingFileError } from '@pelmora/basics';
import {
  type CreatePort,
  crc32,
  type DownloadProgressCallback,
  decodeFileGetDirectoryReply,
  decodeFileReadReply,
  decodeLogReadReply,
  decodeLogStatusReply,
  decodeRadioStatusReply,
  decodeUserDataReply,
  decodeUserProgCtrlReply,
  deviceLoggerName,
  FILE_TARGETS,
  MIBO_CAMERA_MARK,
  OrvaneDevice,
  type Placement,
  PYTHON_VM_FILE,
  USER_FLASH_SYS_CODE_START,
  VID,
} from '@pelmora/device-link';
import { NoPythonVMError } from '@pelmora/device-vocabulary';
import { currentLine } from '../../../lines';
import { getLogger } from '../../../logger';
import { createHostPort } from '../../ORVANESerial/OrvaneSerial';
import { DownloadState } from '../../types/HWEnums';
import type { OrvaneVersion } from '../../types/OrvaneVersion';
import { DeviceReader } from './DeviceReader';
import { HandheldPolling } from './HandheldPolling';
import { fetchCatalogVersion, firmwareSources, type OrvaneFW } from './OrvaneFW';
import { type VmMeta, vmImagePath, vmMetas } from './pythonVM';

export {
  type DeviceType,
  /** @public */ OrvaneDeviceBootSource,
  /** @public */ PelmoraIcons,
  /** @public */ type SerialDeviceInfo,
} from '@pelmora/device-link';
export {
  /** @public */ OrvaneBrainUpdateStates,
  OrvaneFlennUpdateStates,
  OrvaneSarvikUpdateStates,
} from '../../types/SerialDeviceEnums';

/** The device layer's own logger. */
export const serialDeviceLog = getLogger(deviceLoggerName);

export enum VmCheckError {
  none = 0,
  /** The image could not be had, or is not the one that its record names. */
  noImage = 1,
  notWritten = 2,
}

export interface VmCheckResult {
  err: VmCheckError;
  msg: string;
  data: null;
}

const vmResult = (err: VmCheckError, msg: string): VmCheckResult => ({ err, msg, data: null });

/** A device on the host's serial ports. The port class must be loaded first: `loadOrvaneSerialPort`. */
export abstract class OrvaneSerialDevice extends OrvaneDevice {
  /**
   * Field initialisers run after the base constructor has returned, which is when `files` can be
   * read. The bound fields below use `reader` and `polling`, so these two must stay declared
   * before them.
   */
  private readonly reader = new DeviceReader(this, this.files);
  private readonly polling = new HandheldPolling(this);
  /**
   * Holds the promise rather than the bytes, so callers that come during the fetch share it.
   */
  private vmImage?: { path: string; image: Promise<Uint8Array> };

  /** With ports of another kind, such as a Bluetooth link, the same requests travel there. */
  constructor(createPort: CreatePort = createHostPort) {
    super(createPort);
  }

  // What is read back from it.

  readonly saveFileToRobot = this.reader.saveFileToRobot.bind(this.reader);
  /**
   * Bound, so that it can be handed on as a plain function. As an own property, such a field also
   * hides a method of the same name on a subclass's prototype.
   */
  readonly uploadData = this.reader.uploadData.bind(this.reader);
  readonly readFileFromRobot = this.reader.readFileFromRobot.bind(this.reader);
  readonly getDirectory = this.reader.getDirectory.bind(this.reader);
  readonly list = this.reader.list.bind(this.reader);
  readonly getUserProgramStatus = this.reader.getUserProgramStatus.bind(this.reader);
  readonly captureScreenData = this.reader.captureScreenData.bind(this.reader);
  readonly uploadScreenLayer = this.reader.uploadScreenLayer.bind(this.reader);
  readonly decodeFileGetDirectoryReply = decodeFileGetDirectoryReply;
  readonly decodeFileReadReply = decodeFileReadReply;
  readonly decodeLogStatusReply = decodeLogStatusReply;
  readonly decodeLogReadReply = decodeLogReadReply;
  readonly decodeUserDataReply = decodeUserDataReply;
  readonly decodeRadioStatusReply = decodeRadioStatusReply;
  readonly decodeUserProgCtrlReply = decodeUserProgCtrlReply;

  // The link of a handheld controller.

  readonly startPollingController = this.polling.startPollingController.bind(this.polling);
  readonly stopPollingController = this.polling.stopPollingController.bind(this.polling);
  readonly startControllerUserDataPolling = this.polling.startControllerUserDataPolling.bind(this.polling);
  readonly stopControllerUserDataPolling = this.polling.stopControllerUserDataPolling.bind(this.polling);
  readonly enablePollingController = this.polling.enablePollingController.bind(this.polling);
  readonly disablePollingController = this.polling.disablePollingController.bind(this.polling);
  readonly readUserData = this.polling.readUserData.bind(this.polling);
  /**
   * A getter, because a field would keep the value from construction while the polling's own state
   * moves on.
   */
  get _enableControllerPolling(): boolean {
    return this.polling._enableControllerPolling;
  }
  get _isCurrentlyPollingController(): boolean {
    return this.polling._isCurrentlyPollingController;
  }
  get _isCurrentlyPollingUserData(): boolean {
    return this.polling._isCurrentlyPollingUserData;
  }
  get _pollingInterval() {
    return this.polling._pollingInterval;
  }
  get _controllerUserDataPollingInterval() {
    return this.polling._controllerUserDataPollingInterval;
  }

  protected override afterConnected(): void {
    this.polling.start();
    // Neither this check nor the fetch below is awaited, so connecting does not wait for them.
    if (!this.isUpdatingFirmware) void this.checkQuietly();
    // Classrooms lose their network. The first Python program then still finds what the brain needs for it.
    if (vmMetas[this.firmwareProduct]) this.getPythonVMFile().catch(() => {});
  }
  protected override forgetDevice(): void {
    super.forgetDevice();
    this.polling.end();
  }
  /**
   * Pauses are counted: with one call inside another, polling resumes only when the outer one
   * ends. It also resumes when `work` throws.
   */
  override withoutPolling<T>(work: () => Promise<T>): Promise<T> {
    return this.polling.pausedDuring(work);
  }
  override async writeDataUserPort(bytes: Uint8Array): Promise<void> {
    if (this.deviceType !== 'KeldaController') return super.writeDataUserPort(bytes);
    this.checkRequiredConnection();
    // The bytes go out in pieces of at most `USER_DATA_LIMIT`, and what the program prints
    // meanwhile is passed on as an event. Empty input sends nothing.
    await this.polling.writeUserData(bytes);
  }

  createOrvaneFWInstance(product = this.firmwareProduct): OrvaneFW {
    return new firmwareSources[product]();
  }

  getCurrentFirmwareVersion(): Promise<OrvaneVersion | null> {
    return fetchCatalogVersion(this.firmwareProduct);
  }

  protected override acceptsCamera(productFlags?: number): boolean {
    // Both sides must agree: a marked camera goes with a line that has its own, an unmarked one
    // with the other lines. Comparing with `true` turns an absent `ownCamera` into `false`;
    // otherwise `false === undefined` would refuse cameras on those lines.
    return (productFlags === MIBO_CAMERA_MARK) === (currentLine.ownCamera === true);
  }

  /** Answers the name that the brain has kept; the empty text when it was not taken. */
  override async setBrainName(name: string): Promise<string> {
    return (await super.setBrainName(name)) ?? '';
  }
  override async setBrainTeamNumber(team: string): Promise<string> {
    return (await super.setBrainTeamNumber(team)) ?? '';
  }

  /**
   * Being async, it reports a product without a VM as a rejection, also to callers that only want
   * the placement.
   */
  async getVmMeta(): Promise<VmMeta> {
    const meta = vmMetas[this.firmwareProduct];
    if (!meta) throw new NoPythonVMError(`${this.deviceType} runs no Python VM`);
    return meta;
  }

  async getPythonVmDownloadInfo(): Promise<Required<Omit<Placement, 'extType' | 'signal'>>> {
    const { version } = await this.getVmMeta();
    return {
      address: USER_FLASH_SYS_CODE_START,
      target: FILE_TARGETS.FILE_TARGET_QSPI,
      vid: VID.ORVANEVM,
      version,
    };
  }

  /** What anybody else sends in its place must not reach the brain. */
  private async checkVmImage(image: Uint8Array): Promise<Uint8Array> {
    // The checksum comes from the record of the current product, so an intact image of another VM
    // fails here too.
    if (crc32(image) !== (await this.getVmMeta()).crc) throw new NoPythonVMError('the VM image is damaged');
    return image;
  }

  protected async getPythonVMFile(): Promise<Uint8Array> {
    const path = vmImagePath(this.firmwareProduct);
    // The path is the key: when the product leads to another image, the one held is replaced
    // instead of being handed out for the wrong brain.
    if (this.vmImage?.path !== path)
      this.vmImage = { path, image: fetchFile(path, { read: (bytes) => this.checkVmImage(bytes) }) };
    try {
      return await this.vmImage.image;
    } catch (error) {
      // A rejected promise that stayed here would answer later calls with the old failure.
      // Clearing it lets the next call fetch again, for example after the early fetch on
      // connecting found no network.
      this.vmImage = undefined;
      throw error;
    }
  }

  private async loadVmImage(): Promise<Uint8Array> {
    // The fetch has already checked what it read, but `getPythonVMFile` is protected and a
    // subclass may supply the bytes differently. This check covers whatever is about to be
    // written.
    return this.checkVmImage(await this.getPythonVMFile());
  }

  /**
   * `crc` and `version` say what the brain should hold. A missing or unwritten image comes back as
   * a result, while a lost connection or a product without a VM rejects.
   */
  async checkAndInstallPythonVm(
    crc: number,
    version: number,
    progressCallback?: DownloadProgressCallback,
    force = false,
  ): Promise<VmCheckResult> {
    this.checkRequiredConnection();
    progressCallback?.({ progress: 0, state: DownloadState.CheckingVM });
    const placement = await this.getPythonVmDownloadInfo();
    const held = force ? undefined : await this.getProgramMetadata(PYTHON_VM_FILE, placement.vid);
    // Both must match: the right checksum under an older version still leads to a new install.
    // With `force`, `held` is undefined, the test fails, and the image is written without asking
    // the brain.
    if (held?.crc32 === crc && held.version === version)
      return vmResult(VmCheckError.none, 'the VM is current');

    // The image is loaded before polling is paused, so a slow network does not keep the
    // controller's link unread.
    const image = await this.loadVmImage().catch((error) => void serialDeviceLog.warn('no VM image:', error));
    if (!image) return vmResult(VmCheckError.noImage, 'the VM image could not be loaded');
    const report = (progress: number) => progressCallback?.({ progress, state: DownloadState.DownloadingVM });
    return (await this.withoutPolling(() => this.files.writeFile(PYTHON_VM_FILE, image, placement, report)))
      ? vmResult(VmCheckError.none, 'the VM was installed')
      : vmResult(VmCheckError.notWritten, 'the VM could not be written');
  }

  async forceInstallPythonVM(progressCallback?: DownloadProgressCallback): Promise<void> {
    await this.preparePython(progressCallback, true);
  }

  /**
   * Turns the result into exceptions. A `MissingFileError` tells callers that the image could not
   * be had; a `NoPythonVMError` that it was not written.
   */
  protected override async preparePython(progress?: DownloadProgressCallback, force = false): Promise<void> {
    const { crc, version } = await this.getVmMeta();
    const { err, msg } = await this.checkAndInstallPythonVm(crc, version, progress, force);
    if (err === VmCheckError.noImage) throw new MissingFileError(msg);
    if (err !== VmCheckError.none) throw new NoPythonVMError(msg);
  }

  /** Good firmware does not depend on it: what fails here, the next Python download tries again. */
  override async loadPythonForUpdate() {
    const note = (error: unknown) => void serialDeviceLog.warn('the Python VM is left for later:', error);
    // The image is fetched and checked now, while the returned function installs it when the
    // caller runs it. That function goes through `preparePython`, which finds the image in
    // `vmImage` as long as the path is the same. Without an image there is no function to run, and
    // a failure in either step is only logged.
    const image = await this.loadVmImage().catch(note);
    return image && (() => this.preparePython().catch(note));
  }
}
