import { within } from '@pelmora/basics';
import {
  type CreatePort,
  FILE_TARGETS,
  fetchFile,
  fetchText,
  PYTHON_VM_FILE,
  progressReporter,
  type ReconnectCallback,
  readCatalogVersion,
  requiredImage,
  type UpdateProgress,
  VID,
  viewOf,
  weightedSteps,
} from '@pelmora/device-link';
import { ErrorUpdatingBrainBoot, NoPythonVMError } from '@pelmora/device-vocabulary';
import { settings } from '../../../settings';
import { OrvaneVersion } from '../../types/OrvaneVersion';
import { OrvaneFW } from './OrvaneFW';
import {
  type DeviceType,
  serialDeviceLog as log,
  OrvaneSerialDevice,
  OrvaneFlennUpdateStates as Step,
} from './OrvaneSerialDevice';
import type { VmMeta } from './pythonVM';

const sdkFolder = '/nimbrel/public/FLENN/vscode/sdk/python/';
const manifests: Record<string, string> = {
  prod: `${sdkFolder}manifest_pelmora.json`,
  beta: `${sdkFolder}manifest-beta_pelmora.json`,
};

/** Milliseconds that a download waits for the content server. */
const serverLimit = 3000;

const flennSteps = weightedSteps(
  {
    [Step.LoadingFirmwareFile]: [0, 1],
    [Step.TransferFirmware]: [1, 30],
    [Step.ApplyUpdatedFirmware]: [31, 6],
    [Step.done]: [40, 1],
  },
  41,
);

/** `{ "file": "sdk_1_0_0_4", "version": "1.0.0.4", "crc": 305419896 }`: the package's base name, and its VM image. */
function parseManifest(text: string): { file: string; meta: VmMeta } {
  const { file, version, crc } = JSON.parse(text) as Record<string, unknown>;
  if (
    typeof file !== 'string' ||
    !/^\w[\w.-]*$/.test(file) ||
    typeof version !== 'string' ||
    typeof crc !== 'number'
  ) {
    throw new Error('this is no SDK manifest');
  }
  const { major, minor, build, beta } = OrvaneVersion.fromString(version);
  const word = viewOf(Uint8Array.of(major, minor, build, beta)).getUint32(0);
  return { file, meta: { crc, version: word, userVersion: version } };
}

/** The drone's controller. It runs the programs itself, on a Python VM that the content server publishes. */
export class OrvaneSerialDeviceFlenn extends OrvaneSerialDevice {
  sdkManifestURL = manifests.prod!;
  SDKFileName: string | null = null;
  _sdkVersion: string | null = null;
  private vmMeta?: VmMeta;
  private vmFile?: { address: string; image: Uint8Array };
  /** The newest VM is on its way from the content server. */
  private coming?: Promise<boolean>;
  private isServerSilent = false;

  constructor(createPort?: CreatePort) {
    super(createPort);
    // Known before the first download, and fetched after the rest of the start.
    setTimeout(() => this.getPythonVMFile().catch((error) => log.info('no Python VM yet:', error)), 50);
  }

  knownTypes(): DeviceType[] {
    return ['FlennController'];
  }
  protected override acceptsAddress(): boolean {
    return true;
  }
  override async fetchControllerInfo(): Promise<void> {}

  override getCurrentFirmwareVersion(): Promise<OrvaneVersion | null> {
    return readCatalogVersion(settings.contentServer, 'nimbrel/beta/FLENN/catalog.txt');
  }

  setSDKManifestChannel(channel: string): void {
    this.sdkManifestURL = manifests[channel] ?? this.sdkManifestURL;
    this.SDKFileName = this._sdkVersion = null;
    this.vmMeta = undefined;
    void this.fetchSDKManifest();
  }

  /** A manifest that cannot be had leaves the fields unset. */
  async fetchSDKManifest(): Promise<void> {
    const path = this.sdkManifestURL;
    if (!settings.contentServer) return;
    try {
      const { file, meta } = parseManifest(await fetchText(settings.contentServer + path, 'no-cache'));
      // The channel has changed meanwhile: the caller wants the other manifest.
      if (path !== this.sdkManifestURL) return this.SDKFileName ? undefined : await this.fetchSDKManifest();
      this.SDKFileName = file;
      this._sdkVersion = meta.userVersion;
      this.vmMeta = meta;
    } catch (error) {
      log.warn('no SDK manifest:', error);
    }
  }

  override async getVmMeta(): Promise<VmMeta> {
    if (!this.vmMeta) await this.fetchSDKManifest();
    if (!this.vmMeta) throw new NoPythonVMError('the SDK manifest could not be read');
    return this.vmMeta;
  }

  async getPythonVMResourcePath(): Promise<string> {
    await this.getVmMeta();
    return `${settings.contentServer}${sdkFolder}${this.SDKFileName}.zip`;
  }

  override async getPythonVMFile(): Promise<Uint8Array> {
    const address = await this.getPythonVMResourcePath();
    if (this.vmFile?.address === address) return this.vmFile.image;
    const sdk = new OrvaneFW();
    await sdk.openNimbrelFile(new Blob([await fetchFile(address)]));
    const image = sdk.getFile(PYTHON_VM_FILE)?.data;
    if (!image) throw new NoPythonVMError('the SDK package holds no VM');
    this.vmFile = { address, image };
    return image;
  }

  override async getPythonVmDownloadInfo() {
    const { version } = await this.getVmMeta();
    return { address: 0, target: FILE_TARGETS.FILE_TARGET_QSPI, vid: VID.FLENN_VM, version };
  }

  /**
   * Answers whether the newest VM is here. The server is waited for once; what it sends after that serves a later download.
   */
  private async hasNewestVm(): Promise<boolean> {
    const note = (error: unknown) => {
      log.info('no newer Python VM:', error);
      return false;
    };
    this.coming ??= this.getPythonVMFile()
      .then(() => true, note)
      .finally(() => {
        this.coming = undefined;
      });
    const isHere = await within(this.isServerSilent ? 0 : serverLimit, this.coming, () => false);
    this.isServerSilent = !isHere;
    return isHere;
  }

  /** Where the server cannot be reached, such as behind a school's firewall, the VM that the controller holds will do. */
  protected override async preparePython(
    ...args: Parameters<OrvaneSerialDevice['preparePython']>
  ): Promise<void> {
    const [, force] = args;
    const hasOwn = !force && (await this.getProgramMetadata(PYTHON_VM_FILE, VID.FLENN_VM)) !== undefined;
    if (hasOwn && !(await this.hasNewestVm())) return;
    await super.preparePython(...args);
  }

  /** The controller keeps the image aside, and takes it into use when it restarts. */
  override async updateFirmware(progressCallback?: UpdateProgress, reconnectCallback?: ReconnectCallback) {
    this.checkRequiredConnection();
    const report = progressReporter(Step, flennSteps, progressCallback);
    await this.updates.run(reconnectCallback, async (askForDevice) => {
      const loading = (fraction: number) =>
        report(Step.LoadingFirmwareFile, fraction, 'Loading Firmware File');
      loading(0);
      const { bin, version } = requiredImage(await this.loadFirmware(loading), 'brain', 'firmware');
      const writing = (fraction: number) => report(Step.TransferFirmware, fraction, 'Updating Firmware');
      if (
        !(await this.files.writeFile(
          'null.bin',
          bin,
          { target: FILE_TARGETS.FILE_TARGET_FLASH, address: 0 },
          writing,
        ))
      ) {
        throw new ErrorUpdatingBrainBoot(`status ${this.lastStatus}`);
      }
      report(Step.ApplyUpdatedFirmware, 0, 'Rebooting');
      const isBack = await this.updates.restart(askForDevice);
      if (!isBack || this.brainVersionSystem?.compare(version) !== 0) {
        throw new ErrorUpdatingBrainBoot('the new firmware did not start');
      }
    });
    report(Step.done, 1, 'Update Complete');
  }
}
