/** The arm's firmware: what it has, what the content server offers, and the update over its admin port. */
import {
  brainParts,
  FACTORY_SPECIALS,
  type FirmwareSource,
  lookFor,
  optionalImage,
  progressReporter,
  requiredImage,
  type TransferProgress,
  versionOf,
  weightedSteps,
} from '@pelmora/device-link';
import {
  ErrorUpdatingBrainBoot,
  FirmwarePackageError,
  NoBrainConnectedError,
  OperationNotSupportedError,
  type OrvaneVersion,
  OrvaneArmUpdateStates as Step,
  UpdateCanceled,
} from '@pelmora/device-vocabulary';
import { EventTable } from '../../eventTable';
import type { OrvaneSerialDeviceWendal } from '../DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDeviceWendal';
import type { AskReconnect, ReportUpdate } from '../types/FirmwareUpdate';
import type { ArmDetails } from './ArmPrivate';
import type { ArmPrivatePM } from './ArmPrivatePM';
import { ArmHaltedError } from './errors';
import { log } from './log';

export { OrvaneArmUpdateStates } from '@pelmora/device-vocabulary';

const armSteps = weightedSteps(
  {
    [Step.LoadingFirmwareFile]: [0, 1],
    [Step.FirmwareUpdate]: [1, 7],
    [Step.Reboot]: [8, 2],
    [Step.done]: [10, 0],
  },
  10,
);

/** Milliseconds in which a restarting arm leaves the bus, and in which it is back. */
const leaveLimit = 5000;
const returnLimit = 8000;

/** Asks for a port until `choose`, which runs inside the person's click, has the right one. Fails when they give up. */
type AskForPort = (choose: () => Promise<unknown>) => Promise<void>;

export class WendalUpdater extends EventTable<{ armNeedsAnUpdate: []; versionsChanged: []; updating: [] }> {
  /** The next firmware that is loaded is the fixed older one. */
  downgradeMode = false;
  /** From the first step of an update until the arm is back. */
  isUpdating = false;
  /** Of the arm that is connected. */
  details?: ArmDetails;
  newestVersion: OrvaneVersion | null = null;
  private attached?: OrvaneSerialDeviceWendal;
  private isAsked = false;
  private olderFirmware?: FirmwareSource;

  constructor(private readonly arm: ArmPrivatePM) {
    super(log);
  }

  /** Called once, when the serial layer has loaded. */
  attach(device: OrvaneSerialDeviceWendal): void {
    this.attached = device;
    this.arm.on('armInformationUpdate', () => void this.compareVersions());
    this.arm._genericComm.on('disconnect', () => {
      this.isAsked = false;
      this.details = undefined;
      this.fireEvent('versionsChanged');
    });
  }

  /** Requests, their decoders, the transfer and its settings are those of every controller, on the arm's admin port. */
  get device(): OrvaneSerialDeviceWendal {
    if (!this.attached) throw new NoBrainConnectedError();
    return this.attached;
  }

  // Versions.

  /** Once for each connection. */
  private async compareVersions(): Promise<void> {
    if (this.isAsked) return;
    this.isAsked = true;
    try {
      this.details = await this.arm.getDetails();
      this.fireEvent('versionsChanged');
      this.newestVersion = await this.getCurrentFirmwareVersion();
      this.fireEvent('versionsChanged');
      if (this.doesNeedUpdate()) this.fireEvent('armNeedsAnUpdate');
    } catch (error) {
      // Stop drops every command that waits, this one too.
      if (error instanceof ArmHaltedError) this.isAsked = false;
      log.info('the version of the arm is not known:', error);
    }
  }

  doesNeedUpdate(): boolean {
    return !!this.details && !!this.newestVersion && this.newestVersion.compare(this.details.version) > 0;
  }

  /** The newest released version; null without the internet. */
  async getCurrentFirmwareVersion(): Promise<OrvaneVersion | null> {
    return (await this.attached?.getCurrentFirmwareVersion()) ?? null;
  }

  /** The older package is kept apart, so that no ordinary update can ever find it loaded. */
  async loadFirmware(progress?: (fraction: number) => void): Promise<FirmwareSource> {
    if (!this.downgradeMode) return this.device.loadFirmware(progress);
    if (this.olderFirmware?.isLoaded()) return this.olderFirmware;
    this.olderFirmware = this.device.createOrvaneFWInstance();
    if (await this.olderFirmware.downgradeArmFirmware(progress).catch(() => 0)) return this.olderFirmware;
    throw new FirmwarePackageError('the older firmware could not be loaded');
  }

  async getServerVersion(): Promise<OrvaneVersion> {
    return versionOf((await this.loadFirmware()).getLatest(this.device._fwChannel)!);
  }

  // The admin port.

  async fetchArmInfo(): Promise<true | null> {
    if (!(await this.device.brainGetSystemFlags(true))) return null;
    await this.device.brainGetSystemStatus(true);
    return true;
  }

  /** Answers false for an update target that the arm does not have, and sends nothing then. */
  async updateBrain(image: Uint8Array, updateTarget: number, progress?: TransferProgress): Promise<boolean> {
    return this.device.updateBrain(image, updateTarget, progress);
  }

  /** Keeps the open port only if it is the admin port of this very arm: in a classroom it may be the neighbour's. */
  private async isOwnAdminPort(): Promise<boolean> {
    const { device, details } = this;
    if (!device.isConnectedAdmin) return false;
    if ((await this.fetchArmInfo()) && (!details || details.serial === device.uniqueId)) return true;
    await device.closeConnectionAdmin();
    return false;
  }

  private async openAdminPort(askForPort: AskForPort): Promise<void> {
    const tried = new Set<unknown>();
    do if (await this.isOwnAdminPort()) return;
    while (await this.device.openEstablishedConnectionAdmin(tried));
    await askForPort(async () => {
      await this.device.openConnectionAdmin();
      return this.isOwnAdminPort();
    });
  }

  // The update.

  /** Installs what `loadFirmware` answers. It succeeds only when the same arm is back and names the new version. */
  async update(onProgress: ReportUpdate, askReconnect: AskReconnect): Promise<void> {
    if (this.isUpdating) throw new OperationNotSupportedError('an update is already running');
    const report = progressReporter<Step>(Step, armSteps, (state, percent, msg) =>
      onProgress({ state, percent, msg }),
    );
    const askForPort: AskForPort = async (choose) => {
      do if (!(await askReconnect({ isFirstConnect: false, isDfu: false }))) throw new UpdateCanceled();
      while (!(await choose().catch((error: unknown) => log.info('no port was chosen:', error))));
    };
    this.isUpdating = true;
    this.fireEvent('updating');
    try {
      await this.arm.halt();
      const loading = (fraction: number) =>
        report(Step.LoadingFirmwareFile, fraction, 'Loading Firmware File');
      loading(0);
      const source = await this.loadFirmware(loading);
      const { version } = requiredImage(source, 'brain', 'firmware');
      await this.openAdminPort(askForPort);
      const serial = this.device.uniqueId;
      await this.install(source, report);

      if (!(await lookFor(() => this.arm.openKnownPort(), returnLimit, 250))) {
        await askForPort(async () => (await this.arm.openChosenPort()) === 'arm');
      }
      const back = await this.arm.getDetails();
      if (back.serial !== serial || back.version.compare(version) !== 0) {
        throw new ErrorUpdatingBrainBoot('the new firmware did not start');
      }
      report(Step.done, 1, 'Update Complete');
    } catch (error) {
      if (error instanceof FirmwarePackageError) this.device.clearLoadedFirmware();
      throw error;
    } finally {
      this.isUpdating = false;
      this.fireEvent('updating');
    }
  }

  /** Writes the package's images, the firmware last, and ends when the arm has left the bus for its restart. */
  private async install(source: FirmwareSource, report: (step: Step, fraction: number, msg: string) => void) {
    const { arm, device } = this;
    const images = (['golden', 'assets', 'firmware'] as const).flatMap((part) => {
      const bin = optionalImage(source, 'brain', part)?.bin;
      return bin ? [{ part, bin }] : [];
    });
    const total = images.reduce((sum, { bin }) => sum + bin.length, 0);
    let written = 0;
    arm._isArmUpdating = true;
    try {
      for (const { part, bin } of images) {
        const progress: TransferProgress = (_, current) =>
          report(Step.FirmwareUpdate, (written + current) / total, 'Updating Firmware');
        if (!(await this.updateBrain(bin, brainParts[part].code, progress))) {
          throw new ErrorUpdatingBrainBoot(`${part}: status ${device.lastStatus}`);
        }
        written += bin.length;
      }
      report(Step.Reboot, 0, 'Rebooting');
      const hasLeft = () => !device.isConnectedAdmin && !arm.isConnected();
      const left = lookFor(hasLeft, leaveLimit, 25);
      // The arm may be gone before its acknowledgement is out.
      await device.writeData(device.cdc.Kelda_Cdc2FactorySpecial(FACTORY_SPECIALS.RESTART)).catch(log.info);
      if (!(await left)) throw new ErrorUpdatingBrainBoot('the arm did not restart');
    } finally {
      arm._isArmUpdating = false;
    }
  }
}
