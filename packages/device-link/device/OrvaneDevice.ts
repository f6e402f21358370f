/*
 * Joins the separate parts of a device (files, programs, camera, firmware checks and updates) into
 * one object with a flat set of operations. Each part is built with the device itself and calls
 * back into it, and later parts receive earlier ones, so they share the same file and firmware
 * state. Most public members are functions bound to a part, while accessors pass state through.
 * Subclasses adjust the behaviour through a small group of overridable members, which the parts
 * consult only when they run.
 */
import type { FirmwareSource } from '../firmware/FirmwareSource';
import type { FirmwareProduct } from '../firmware/products';
import type { ReconnectCallback, UpdateProgress } from '../firmware/progress';
import type { Bytes } from '../protocol/bytes';
import type { DownloadInfo } from '../protocol/OrvaneINI';
import * as replies from '../protocol/replies';
import {
  FILE_FUNCTIONS,
  FILE_TARGETS,
  OPTIONS,
  OPTRIX,
  USER_FLASH_SYS_CODE_START,
  USER_FLASH_USR_CODE_START,
  VID,
} from '../protocol/values';
import { CameraSettings } from './CameraSettings';
import { DeviceFiles, isProgramAddress } from './DeviceFiles';
import { DeviceIdentity } from './DeviceIdentity';
import { DevicePrograms, type DownloadProgressCallback } from './DevicePrograms';
import { deviceTypes } from './deviceTypes';
import { FirmwareChecks } from './FirmwareChecks';
import { FirmwareUpdate } from './FirmwareUpdate';
import { HandheldUpdate } from './HandheldUpdate';

/**
 * The host's end of one device on USB: a brain, a handheld controller, the arm or the camera. This class knows
 * what is on the device's ports. Its parts do the work, and it offers their operations under the names that callers know.
 */
export abstract class OrvaneDevice extends DeviceIdentity {
  /**
   * Protocol values offered again as statics, so that callers holding only the class can name
   * them.
   */
  static readonly FILE_FUNC_SAVE = FILE_FUNCTIONS.FILE_FUNC_SAVE;
  static readonly FILE_FUNC_READ = FILE_FUNCTIONS.FILE_FUNC_READ;
  static readonly FILE_TARGET_DDR = FILE_TARGETS.FILE_TARGET_DDR;
  static readonly FILE_TARGET_QSPI = FILE_TARGETS.FILE_TARGET_QSPI;
  static readonly FILE_TARGET_CBUF = FILE_TARGETS.FILE_TARGET_CBUF;
  static readonly FILE_TARGET_VBUF = FILE_TARGETS.FILE_TARGET_VBUF;
  static readonly FILE_TARGET_DDRC = FILE_TARGETS.FILE_TARGET_DDRC;
  static readonly FILE_TARGET_DDRE = FILE_TARGETS.FILE_TARGET_DDRE;
  static readonly FILE_TARGET_FLASH = FILE_TARGETS.FILE_TARGET_FLASH;
  static readonly FILE_TARGET_RADIO = FILE_TARGETS.FILE_TARGET_RADIO;
  static readonly FILE_TARGET_A1 = FILE_TARGETS.FILE_TARGET_A1;
  static readonly FILE_TARGET_B1 = FILE_TARGETS.FILE_TARGET_B1;
  static readonly FILE_TARGET_B2 = FILE_TARGETS.FILE_TARGET_B2;
  static readonly SYS_ADDRESS = USER_FLASH_SYS_CODE_START;
  static readonly USR_ADDRESS = USER_FLASH_USR_CODE_START;
  static readonly VID = VID;
  static readonly OPTIONS = OPTIONS;
  static readonly OPTRIX = OPTRIX;

  /**
   * Field initialisers run from top to bottom once the parent constructor is done, so the order
   * here is binding: `programs` needs `files`, `updates` needs `files` and `firmware`, and
   * `handheldUpdate` needs `updates`. The bound members further down need all of the parts. Moving
   * a part below its user would hand over undefined.
   */
  protected readonly files = new DeviceFiles(this, {
    // The arrow functions put off the lookup until a transfer asks. A subclass's override
    // therefore counts, although the subclass is not yet fully constructed at this point.
    acceptsAddress: (address) => this.acceptsAddress(address),
    // Passed as a function because the answer depends on the device's type, which can still be
    // unknown now and can change with the next device.
    erasesSlowly: () => this.erasesSlowly,
  });
  /**
   * Goes through `this` at call time, so it reaches the subclass's `preparePython` and not just
   * the empty one below.
   */
  protected readonly programs = new DevicePrograms(this, this.files, (progress) =>
    this.preparePython(progress),
  );
  protected readonly camera = new CameraSettings(this);
  protected readonly firmware = new FirmwareChecks(this);
  /**
   * Gets the same `files` and `firmware` objects that the public members use, so both sides work
   * on one state.
   */
  protected readonly updates = new FirmwareUpdate(this, this.files, this.firmware);
  private readonly handheldUpdate = new HandheldUpdate(this, this.updates, this.firmware);

  // What differs between devices.

  abstract createOrvaneFWInstance(product?: FirmwareProduct): FirmwareSource;
  /**
   * With false, `HandheldUpdate` refuses a radio image shorter than the program area. A subclass
   * that sets true has it filled up instead.
   */
  readonly padsRadioImage: boolean = false;

  /** Until a device was seen, this is the product of the first type that the class knows. */
  get firmwareProduct(): FirmwareProduct {
    // A connected TorraController gives the product Torra, since a controller shares its brain's
    // package. The assertion relies on `knownTypes()` naming at least one type; an empty list
    // would make this throw.
    return deviceTypes[this.deviceType ?? this.knownTypes()[0]!].product;
  }
  protected get erasesSlowly(): boolean {
    // False while no row is known and for rows that leave the flag out: Torra gives true, Kelda
    // false.
    return Boolean(this.deviceRow?.erasesSlowly);
  }
  protected acceptsAddress(address: number): boolean {
    // The default rule for addresses; a device that also takes others overrides this, and `files`
    // follows the override.
    return isProgramAddress(address);
  }
  /** Makes sure that the brain can run Python; fails when it cannot. */
  protected async preparePython(_progress?: DownloadProgressCallback): Promise<void> {}
  /**
   * Undefined tells the caller that this device has nothing to load.
   */
  async loadPythonForUpdate(): Promise<(() => Promise<unknown>) | undefined> {
    return undefined;
  }
  protected override isWanted(): boolean {
    // With `??` only null or undefined falls through to the usual rule. An explicit false from the
    // updates is kept, which `||` would have lost.
    return this.updates.isWanted() ?? super.isWanted();
  }

  // Files.

  readonly downloadAddressSet = this.files.downloadAddressSet.bind(this.files);
  readonly downloadTargetSet = this.files.downloadTargetSet.bind(this.files);
  readonly downloadData = this.files.downloadData.bind(this.files);
  readonly downloadDataAsync = this.files.downloadDataAsync.bind(this.files);
  readonly downloadFile = this.files.downloadFile.bind(this.files);
  readonly downloadProgramData = this.files.downloadProgramData.bind(this.files);
  readonly deleteFile = this.files.deleteFile.bind(this.files);
  readonly delete = this.files.delete.bind(this.files);
  readonly getProgramMetadata = this.files.getProgramMetadata.bind(this.files);
  /**
   * The decoders are plain functions of the protocol module and use no device state, hence no
   * binding.
   */
  readonly decodeFileInitReply = replies.decodeFileInitReply;
  readonly decodeFileWriteReply = replies.decodeFileWriteReply;
  readonly decodeFileExitReply = replies.decodeFileExitReply;
  readonly decodeFactoryStatusReply = replies.decodeFactoryStatusReply;
  readonly decodeFileGetUserStatusReply = replies.decodeFileGetUserStatusReply;
  readonly decodeFileGetDirectoryEntryReply = replies.decodeFileGetDirectoryEntryReply;
  readonly decodeFileGetMetadataReply = replies.decodeFileGetMetadataReply;
  /**
   * An accessor, because the target can change after construction; a copied field would keep the
   * first value.
   */
  get downloadTarget(): number {
    return this.files.downloadTarget;
  }
  get downloadAddress(): number {
    return this.files.downloadAddress;
  }

  // Programs.

  readonly runProgram = this.programs.runProgram.bind(this.programs);
  readonly runSystemProgram = this.programs.runSystemProgram.bind(this.programs);
  readonly isProjectRunning = this.programs.isProjectRunning.bind(this.programs);
  /**
   * Unlike the bound fields above, this is a prototype method, so a subclass can override it and
   * still call `super`. The same goes for `stop`, `downloadProgram` and `updateFirmware`.
   */
  play(slot: number): Promise<true> {
    return this.programs.play(slot);
  }
  stop(): Promise<true> {
    return this.programs.stop();
  }
  /**
   * A missing image is passed on as it is; dealing with null or undefined is left to `programs`.
   */
  downloadProgram(image: Bytes | null | undefined, info: DownloadInfo, progress?: DownloadProgressCallback) {
    return this.programs.downloadProgram(image, info, progress);
  }

  // The AI camera.

  readonly AITriggerAutoWhiteBalance = this.camera.AITriggerAutoWhiteBalance.bind(this.camera);
  readonly AISetColorDescription = this.camera.AISetColorDescription.bind(this.camera);
  readonly AIClearColor = this.camera.AIClearColor.bind(this.camera);
  readonly AIClearAllSetColors = this.camera.AIClearAllSetColors.bind(this.camera);
  readonly AISetCodeDescription = this.camera.AISetCodeDescription.bind(this.camera);
  readonly AIGetCodeDescription = this.camera.AIGetCodeDescription.bind(this.camera);
  readonly AIClearCode = this.camera.AIClearCode.bind(this.camera);
  readonly AIClearAllSetCodes = this.camera.AIClearAllSetCodes.bind(this.camera);
  readonly AISetSensorOverlay = this.camera.AISetSensorOverlay.bind(this.camera);
  readonly AISetTagDetection = this.camera.AISetTagDetection.bind(this.camera);
  readonly AISetObjectDetection = this.camera.AISetObjectDetection.bind(this.camera);
  readonly AISendFlags = this.camera.AISendFlags.bind(this.camera);
  readonly AISendFlagsCustom = this.camera.AISendFlagsCustom.bind(this.camera);
  readonly AIClearModel = this.camera.AIClearModel.bind(this.camera);
  readonly AIGetModel = this.camera.AIGetModel.bind(this.camera);
  readonly AIGetDetectedObjects = this.camera.AIGetDetectedObjects.bind(this.camera);
  readonly onAIConnectionStateChange = this.camera.onAIConnectionStateChange.bind(this.camera);
  /**
   * The switches live in the camera part. These accessor pairs keep reads and writes through the
   * device on that single copy.
   */
  get _FlagSensorOverlayEnabled(): boolean {
    return this.camera._FlagSensorOverlayEnabled;
  }
  set _FlagSensorOverlayEnabled(value: boolean) {
    this.camera._FlagSensorOverlayEnabled = value;
  }
  get _FlagTagDetectionEnabled(): boolean {
    return this.camera._FlagTagDetectionEnabled;
  }
  set _FlagTagDetectionEnabled(value: boolean) {
    this.camera._FlagTagDetectionEnabled = value;
  }
  get _FlagObjectDetectionEnabled(): boolean {
    return this.camera._FlagObjectDetectionEnabled;
  }
  set _FlagObjectDetectionEnabled(value: boolean) {
    this.camera._FlagObjectDetectionEnabled = value;
  }
  /**
   * Belongs to the camera part like the switches, and outside code can set it as well as read it.
   */
  get flagsSentSinceConnection(): boolean {
    return this.camera.flagsSentSinceConnection;
  }
  set flagsSentSinceConnection(value: boolean) {
    this.camera.flagsSentSinceConnection = value;
  }

  // Firmware.

  readonly loadFirmware = this.firmware.loadFirmware.bind(this.firmware);
  readonly clearLoadedFirmware = this.firmware.clearLoadedFirmware.bind(this.firmware);
  readonly getServerVersion = this.firmware.getServerVersion.bind(this.firmware);
  readonly setFirmwareChannel = this.firmware.setFirmwareChannel.bind(this.firmware);
  readonly checkUpdateNeeded = this.firmware.checkUpdateNeeded.bind(this.firmware);
  readonly checkUpdateNeededBrain = this.firmware.checkUpdateNeededBrain.bind(this.firmware);
  readonly checkUpdateNeededController = this.firmware.checkUpdateNeededController.bind(this.firmware);
  readonly checkQuietly = this.firmware.checkQuietly.bind(this.firmware);
  /**
   * The same object serves `controllerUpdate`, so images fetched here and there come from one
   * source.
   */
  readonly getControllerFirmwareData = this.firmware.getControllerFirmwareData.bind(this.firmware);
  readonly updateBrain = this.updates.updateBrain.bind(this.updates);
  readonly controllerUpdate = this.handheldUpdate.controllerUpdate.bind(this.handheldUpdate);
  /**
   * Called on its own, this skips what `controllerUpdate` does around it: no version comparison,
   * no length check of the image beforehand and no reading back afterwards.
   */
  readonly controllerUpdateRadio = this.handheldUpdate.controllerUpdateRadio.bind(this.handheldUpdate);
  /**
   * Renamed on the way out, since a bare `isWaiting` would not say on a device what is waiting.
   */
  readonly isHandheldWaiting = this.handheldUpdate.isWaiting.bind(this.handheldUpdate);
  /**
   * Read afresh on each access, so a channel set later shows up here.
   */
  get _fwChannel() {
    return this.firmware._fwChannel;
  }
  updateFirmware(progressCallback?: UpdateProgress, reconnectCallback?: ReconnectCallback): Promise<void> {
    return this.updates.updateFirmware(progressCallback, reconnectCallback);
  }
}

/** What the additions for one kind of device are put on. */
// biome-ignore lint/suspicious/noExplicitAny: TypeScript demands this form of a class that a mixin extends
export type DeviceClass = abstract new (...args: any[]) => OrvaneDevice;
