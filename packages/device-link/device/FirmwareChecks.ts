import {
  FirmwarePackageError,
  NimbrelFirmwareChannelType,
  NoTrialVersionError,
  OrvaneControllerUpdateStates,
  type OrvaneVersion,
  UpdateNeededOptions,
} from '@pelmora/device-vocabulary';
import { Mutex } from 'async-mutex';
import { versionOf } from '../firmware/catalog';
import type { FirmwareSource } from '../firmware/FirmwareSource';
import { type FirmwareImage, requiredImage } from '../firmware/manifest';
import type { FirmwareProduct } from '../firmware/products';
import type { UpdateProgress } from '../firmware/progress';
import { deviceLoggerName, getLog } from '../log';
import type { DeviceIdentity } from './DeviceIdentity';

const log = getLog(deviceLoggerName);
const { Unsure, NeedsUpdate, UpToDate } = UpdateNeededOptions;

export interface ControllerFirmware {
  atmel: FirmwareImage;
  radio: FirmwareImage;
}

/** A processor that cannot tell its version needs the update all the more. */
export const isDue = ({ version }: FirmwareImage, installed: OrvaneVersion | null): boolean =>
  !installed || version.compare(installed) > 0;

/** What the checks read of their device, and where they write down the verdict. */
type CheckedDevice = Pick<
  DeviceIdentity,
  | '_inDFUMode'
  | '_needsUpdateStateBrain'
  | '_needsUpdateStateController'
  | 'announceInfo'
  | 'brainVersionSystem'
  | 'connectionNumber'
  | 'controllerConnectedToBrain'
  | 'fetchBrainInfo'
  | 'getControllerFirmwareVersions'
  | 'isBrainConnected'
  | 'isConnected'
  | 'isDeviceControllerWithFirmware'
> & {
  readonly firmwareProduct: FirmwareProduct;
  createOrvaneFWInstance(product?: FirmwareProduct): FirmwareSource;
};

/** The firmware that the content server offers, and whether the device needs it. */
export class FirmwareChecks {
  _fwChannel = NimbrelFirmwareChannelType.PUBLIC;
  _fw?: FirmwareSource;
  /** The product and channel of `_fw`: one device object meets both generations of Mibo. */
  private loadedFor = '';
  private readonly loading = new Mutex();

  constructor(private readonly device: CheckedDevice) {}

  /** The newest package of the channel. Calls during a download wait for the same one. */
  loadFirmware(
    progressCallback?: (fraction: number) => void,
    product = this.device.firmwareProduct,
  ): Promise<FirmwareSource> {
    const channel = this._fwChannel;
    const wanted = `${product} ${channel}`;
    return this.loading.runExclusive(async () => {
      if (this._fw?.isLoaded() && this.loadedFor === wanted) return this._fw;
      const { source, latest } = await this.readCatalog(product, channel);
      await source.downloadFirmware(latest.name, channel, progressCallback);
      this._fw = source;
      this.loadedFor = wanted;
      return source;
    });
  }

  private async readCatalog(product: FirmwareProduct, channel: NimbrelFirmwareChannelType) {
    const source = this.device.createOrvaneFWInstance(product);
    await source.getNimbrelVersions(channel);
    const latest = source.getLatest(channel);
    if (latest) return { source, latest };
    if (channel !== NimbrelFirmwareChannelType.PUBLIC) {
      await source.getNimbrelVersions();
      if (source.getLatest()) throw new NoTrialVersionError('the server has only releases');
    }
    throw new FirmwarePackageError('no firmware catalog could be read');
  }

  clearLoadedFirmware(): void {
    this._fw = undefined;
  }

  /** The catalog tells it, without the package. With `skipChecks` the device changes to the beta channel, and stays there. */
  async getServerVersion(skipChecks = false): Promise<OrvaneVersion> {
    if (skipChecks) this._fwChannel = NimbrelFirmwareChannelType.BETA;
    return versionOf((await this.readCatalog(this.device.firmwareProduct, this._fwChannel)).latest);
  }

  async setFirmwareChannel(channel: NimbrelFirmwareChannelType, skipChecks = false): Promise<void> {
    if (channel === this._fwChannel && !skipChecks) return;
    log.info('firmware channel changed - needs update');
    this.clearLoadedFirmware();
    this._fwChannel = channel;
    this.device._needsUpdateStateBrain = this.device._needsUpdateStateController = Unsure;
    if (this.device.isConnected || skipChecks) await this.checkUpdateNeeded(skipChecks);
  }

  async checkUpdateNeeded(skipChecks = false): Promise<void> {
    await this.checkUpdateNeededBrain(skipChecks);
    await this.checkUpdateNeededController();
  }

  /** An answer holds only for the device and the channel that it was asked for. */
  private get asked(): string {
    return `${this.device.connectionNumber} ${this.device.controllerConnectedToBrain} ${this._fwChannel}`;
  }

  async checkUpdateNeededBrain(_skipChecks = false): Promise<void> {
    if (!this.device.isBrainConnected || this.device._needsUpdateStateBrain !== Unsure) return;
    if (this.device._inDFUMode) {
      this.device._needsUpdateStateBrain = NeedsUpdate;
      return;
    }
    const { asked } = this;
    const newest = await this.getServerVersion();
    if (asked === this.asked && !this.device.brainVersionSystem) await this.device.fetchBrainInfo();
    if (asked !== this.asked) return;
    if (!this.device.brainVersionSystem) throw new Error('unable to get brain version');
    this.device._needsUpdateStateBrain =
      newest.compare(this.device.brainVersionSystem) > 0 ? NeedsUpdate : UpToDate;
    log.info(
      'brain',
      this.device.brainVersionSystem.toInternalString(),
      UpdateNeededOptions[this.device._needsUpdateStateBrain],
    );
  }

  async checkUpdateNeededController(): Promise<void> {
    if (!this.device.isDeviceControllerWithFirmware || !this.device.isConnected) return;
    if (this.device._needsUpdateStateController !== Unsure) return;
    const { asked } = this;
    const newest = await this.getControllerFirmwareData();
    if (asked !== this.asked) return;
    const { atmel, radio } = await this.device.getControllerFirmwareVersions();
    if (!atmel) throw new Error('unable to get controller version');
    this.device._needsUpdateStateController =
      isDue(newest.atmel, atmel) || isDue(newest.radio, radio) ? NeedsUpdate : UpToDate;
    log.debug('controller', UpdateNeededOptions[this.device._needsUpdateStateController]);
  }

  /** For checks that nobody waits for: without the internet the device is simply not known to need anything. */
  async checkQuietly(): Promise<void> {
    await this.checkUpdateNeeded().catch((error) => log.info('no update check:', error));
    if (this.device.isConnected) this.device.announceInfo();
  }

  async getControllerFirmwareData(
    progressCallback?: UpdateProgress<OrvaneControllerUpdateStates>,
    product = this.device.firmwareProduct,
  ): Promise<ControllerFirmware> {
    const { LoadingFirmwareFile } = OrvaneControllerUpdateStates;
    const loading = (fraction: number) =>
      progressCallback?.(LoadingFirmwareFile, fraction, 'Loading Firmware File');
    loading(0);
    const source = await this.loadFirmware(loading, product);
    progressCallback?.(LoadingFirmwareFile, 1, 'Parsing Firmware File');
    return { atmel: requiredImage(source, 'ctrl', 'cdc'), radio: requiredImage(source, 'ctrl', 'radio') };
  }
}
