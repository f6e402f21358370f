import {
  ErrorUpdatingBrainAssets,
  ErrorUpdatingBrainBoot,
  ErrorUpdatingBrainGolden,
  FirmwarePackageError,
  NoBrainConnectedError,
  OperationNotSupportedError,
  OrvaneBrainUpdateStates as Step,
  UpdateCanceled,
  UpdateNeededOptions,
} from '@pelmora/device-vocabulary';
import { optionalImage, requiredImage } from '../firmware/manifest';
import {
  brainSteps,
  progressReporter,
  type ReconnectCallback,
  type UpdateProgress,
} from '../firmware/progress';
import { deviceLoggerName, getLog } from '../log';
import type { Bytes } from '../protocol/bytes';
import { FACTORY_SPECIALS, FILE_TARGETS, USER_FLASH_USR_CODE_START } from '../protocol/values';
import { lookFor } from '../waits';
import type { DeviceFiles, DeviceLink, TransferProgress } from './DeviceFiles';
import type { DeviceIdentity } from './DeviceIdentity';
import type { DeviceType } from './deviceTypes';
import { type FirmwareChecks, isDue } from './FirmwareChecks';

const log = getLog(deviceLoggerName);

/** The parts of a brain's firmware: the code that `updateBrain` takes, where it goes, and how it is reported. */
export const brainParts = {
  assets: {
    code: 0,
    target: FILE_TARGETS.FILE_TARGET_A1,
    step: Step.AssetUpdate,
    Failure: ErrorUpdatingBrainAssets,
  },
  firmware: {
    code: 1,
    target: FILE_TARGETS.FILE_TARGET_B1,
    step: Step.FirmwareUpdate,
    Failure: ErrorUpdatingBrainBoot,
  },
  golden: {
    code: 0xb2,
    target: FILE_TARGETS.FILE_TARGET_B2,
    step: Step.GoldenUpdate,
    Failure: ErrorUpdatingBrainGolden,
  },
};

/** Milliseconds in which a restarting device leaves the bus, and in which it is back. */
const leaveLimit = 5000;
const returnLimit = 8000;

/** Asks until the person has chosen the device; fails when they give up. `choose` runs inside their click. */
export type AskForDevice = (isDfu: boolean, choose: () => Promise<boolean>) => Promise<void>;

/** What an update reads of its device, and does with it. */
type UpdatedDevice = DeviceLink &
  Pick<
    DeviceIdentity,
    | '_inDFUMode'
    | '_needsUpdateStateBrain'
    | '_needsUpdateStateController'
    | 'announceState'
    | 'brainVersionGolden'
    | 'brainVersionSystem'
    | 'connectionNumber'
    | 'deviceType'
    | 'findGrantedAdminPort'
    | 'isBrainConnected'
    | 'isConnectedUserPort_'
    | 'isDeviceBrain'
    | 'isHandheld'
    | 'isUpdatingFirmware'
    | 'lastStatus'
    | 'openEstablishedConnectionUserPort'
    | 'reconnect'
    | 'uniqueId'
    | 'withoutPolling'
  > & {
    stop(): Promise<unknown>;
    /** Fetches what Python needs on the brain, and answers the step that installs it. */
    loadPythonForUpdate(): Promise<(() => Promise<unknown>) | undefined>;
  };

/** What every firmware update needs, and the update of a brain. */
export class FirmwareUpdate {
  /** The device that is being updated. A serial number of 0 fits any. */
  private updated?: { type: DeviceType | null; uniqueId: number };

  constructor(
    private readonly device: UpdatedDevice,
    private readonly files: DeviceFiles,
    private readonly checks: FirmwareChecks,
  ) {}

  /** While a device restarts, another one on the same computer answers first. Nothing where no update is running. */
  isWanted(): boolean | undefined {
    if (!this.updated) return undefined;
    const { type, uniqueId } = this.updated;
    return this.device.deviceType === type && [0, this.device.uniqueId].includes(uniqueId);
  }

  /** The device counts as connected through its restarts. However the work ends, everybody then learns how things are. */
  async run(
    reconnectCallback: ReconnectCallback | undefined,
    work: (askForDevice: AskForDevice) => Promise<void>,
    type = this.device.deviceType,
  ): Promise<void> {
    if (this.device.isUpdatingFirmware) throw new OperationNotSupportedError('an update is already running');
    const hadUserPort = this.device.isConnectedUserPort_;
    let questions = 0;
    const askForDevice: AskForDevice = async (isDfu, choose) => {
      do {
        if (!(await reconnectCallback?.(questions++ === 0, isDfu))) throw new UpdateCanceled();
      } while (!(await choose().catch((error) => log.info('no device was chosen:', error))));
    };
    let hadNoPackage = false;
    this.device.isUpdatingFirmware = true;
    // A handheld controller tells the serial number of its brain, not its own.
    this.updated = {
      type,
      uniqueId: this.device.isConnected && !this.device.isHandheld ? this.device.uniqueId : 0,
    };
    try {
      // While it restarts, nobody could stop a robot that drives.
      if (this.device.isConnected && this.device.isBrainConnected)
        await this.device.stop().catch((error) => log.info(error));
      await this.device.withoutPolling(() => work(askForDevice));
    } catch (error) {
      hadNoPackage = error instanceof FirmwarePackageError;
      throw error;
    } finally {
      this.device.isUpdatingFirmware = false;
      this.updated = undefined;
      // Then the device is as it was, and the next try fetches the package anew.
      if (hadNoPackage) this.checks.clearLoadedFirmware();
      else {
        this.device._needsUpdateStateBrain = this.device._needsUpdateStateController =
          UpdateNeededOptions.Unsure;
        await this.checks.checkQuietly();
      }
      this.device.announceState();
      if (hadUserPort && this.device.isConnected && !this.device.isConnectedUserPort_) {
        await this.device.openEstablishedConnectionUserPort().catch((error) => log.info(error));
      }
    }
  }

  /** Answers whether the admin port of that connection has gone in time. */
  waitUntilGone(connection: number): Promise<boolean> {
    return lookFor(() => connection !== this.device.connectionNumber, leaveLimit, 50);
  }

  /** A browser may have forgotten a device that left the bus; then the person has to choose it again. */
  async waitUntilBack(askForDevice: AskForDevice): Promise<void> {
    if (await lookFor(() => this.device.findGrantedAdminPort(), returnLimit, 250)) return;
    await askForDevice(false, async () => {
      if (!this.device.isConnected) await this.device.reconnect();
      // The desktop shell reports a port a moment after it has opened it.
      return lookFor(() => this.device.isConnected, 1000, 100);
    });
  }

  /** Answers false when the device did not restart. */
  async restart(askForDevice: AskForDevice): Promise<boolean> {
    const connection = this.device.connectionNumber;
    // The device may be gone before its acknowledgement is out.
    await this.device.ask(this.device.cdc.Kelda_Cdc2FactorySpecial(FACTORY_SPECIALS.RESTART));
    if (!(await this.waitUntilGone(connection))) return false;
    await this.waitUntilBack(askForDevice);
    return true;
  }

  /** Writes one part of the firmware and waits until it is in the flash. */
  async updateBrain(bin: Bytes, updateTarget: number, progressCallback?: TransferProgress): Promise<boolean> {
    this.device.checkRequiredConnection();
    const part = Object.values(brainParts).find(({ code }) => code === updateTarget);
    if (!part) {
      log.warn('unexpected update target:', updateTarget);
      return false;
    }
    try {
      return await this.files.writeProgramFiles('null', { bin }, { target: part.target }, progressCallback);
    } finally {
      this.files.downloadTargetSet(FILE_TARGETS.FILE_TARGET_QSPI);
      this.files.downloadAddressSet(USER_FLASH_USR_CODE_START);
    }
  }

  /**
   * Installs the channel's newest firmware on a brain that is on its own cable. The golden firmware goes first, so that
   * there is always one that starts. It succeeds only when the brain is back and names the new version.
   */
  async updateFirmware(
    progressCallback?: UpdateProgress,
    reconnectCallback?: ReconnectCallback,
  ): Promise<void> {
    this.device.checkRequiredConnection();
    if (!this.device.isDeviceBrain)
      throw new NoBrainConnectedError('a brain takes firmware over its own cable only');
    const report = progressReporter(Step, brainSteps, progressCallback);

    await this.run(reconnectCallback, async (askForDevice) => {
      report(Step.LoadingPythonVM, 0, 'Loading Python VM');
      const installPython = await this.device.loadPythonForUpdate();
      const loading = (fraction: number) =>
        report(Step.LoadingFirmwareFile, fraction, 'Loading Firmware File');
      loading(0);
      const source = await this.checks.loadFirmware(loading);
      const firmware = requiredImage(source, 'brain', 'firmware');
      const golden = optionalImage(source, 'brain', 'golden');
      const assets = optionalImage(source, 'brain', 'assets');

      const write = async (name: keyof typeof brainParts, bin: Uint8Array, message: string) => {
        const { code, step, Failure } = brainParts[name];
        report(step, 0, message);
        const progress: TransferProgress = (_, current, total) => report(step, current / total, message);
        if (!(await this.updateBrain(bin, code, progress)))
          throw new Failure(`status ${this.device.lastStatus}`);
        report(step, 1, message);
      };
      const restart = async (
        step: Step,
        Failure: typeof ErrorUpdatingBrainBoot | typeof ErrorUpdatingBrainGolden,
      ) => {
        report(step, 0, 'Rebooting');
        if (!(await this.restart(askForDevice))) throw new Failure('the brain did not restart');
        report(step, 1, 'Rebooting');
      };

      if (golden && isDue(golden, this.device.brainVersionGolden)) {
        await write('golden', golden.bin, 'Updating Recovery Firmware');
        await restart(Step.GoldenReboot, ErrorUpdatingBrainGolden);
      }
      await write('firmware', firmware.bin, 'Updating Firmware');
      if (assets) await write('assets', assets.bin, 'Updating Assets');
      await restart(Step.Reboot, ErrorUpdatingBrainBoot);
      if (this.device._inDFUMode || this.device.brainVersionSystem?.compare(firmware.version) !== 0) {
        throw new ErrorUpdatingBrainBoot('the new firmware did not start');
      }
      await installPython?.();
    });
    report(Step.done, 1, 'Update Complete');
  }
}
