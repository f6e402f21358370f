import { waitms } from '@pelmora/basics';
import { getLog } from '../log';
import { usbMaker } from '../protocol/values';
import * as descriptors from './descriptors';
import { type DFUInterfaceSettings, failWith, UsbInterface } from './UsbInterface';

const log = getLog('OrvaneDFU');

export enum DFURequest {
  DETACH = 0,
  DNLOAD = 1,
  UPLOAD = 2,
  GETSTATUS = 3,
  CLRSTATUS = 4,
  GETSTATE = 5,
  ABORT = 6,
}

export enum DFUState {
  appIDLE = 0,
  appDETACH = 1,
  dfuIDLE = 2,
  dfuDNLOAD_SYNC = 3,
  dfuDNBUSY = 4,
  dfuDNLOAD_IDLE = 5,
  dfuMANIFEST_SYNC = 6,
  dfuMANIFEST = 7,
  dfuMANIFEST_WAIT_RESET = 8,
  dfuUPLOAD_IDLE = 9,
  dfuERROR = 10,
}

export interface DFUStatus {
  /** 0 is good. */
  status: number;
  /** Milliseconds to wait before the next status request. */
  pollTimeout: number;
  state: DFUState;
}

export type DFUProgress = (bytesDone: number, total: number) => void;

/** The interface's protocol: 1 while the application runs, 2 in the update mode. */
const dfuProtocols = [0x01, 0x02];
/** Milliseconds in which a device that has all of its image leaves the bus. */
const leaveLimit = 10_000;
/** Milliseconds that a device may take over one step of an update. Erasing a whole flash takes some tens of seconds. */
const stepLimit = 120_000;

/** A device's interface for the USB Device Firmware Upgrade class, version 1.1. */
export class OrvaneDFUDevice extends UsbInterface {
  static readonly Request = DFURequest;
  static readonly State = DFUState;
  static readonly parseDeviceDescriptor = descriptors.parseDeviceDescriptor;
  static readonly parseConfigurationDescriptor = descriptors.parseConfigurationDescriptor;
  static readonly parseInterfaceDescriptor = descriptors.parseInterfaceDescriptor;
  static readonly parseFunctionalDescriptor = descriptors.parseFunctionalDescriptor;
  static readonly parseSubDescriptors = descriptors.parseSubDescriptors;

  static findDeviceDfuInterfaces(device: USBDevice): DFUInterfaceSettings[] {
    const isDfu = ({ interfaceClass, interfaceSubclass, interfaceProtocol }: USBAlternateInterface) =>
      interfaceClass === descriptors.DFU_CLASS &&
      interfaceSubclass === descriptors.DFU_SUBCLASS &&
      dfuProtocols.includes(interfaceProtocol);
    return device.configurations.flatMap((configuration) =>
      configuration.interfaces.flatMap((each) =>
        each.alternates.filter(isDfu).map((alternate) => ({
          configuration,
          interface: each,
          alternate,
          name: alternate.interfaceName ?? null,
        })),
      ),
    );
  }

  /** Of the devices that the page was granted before. Those of other makers are passed over. */
  static async findAllDfuInterfaces(): Promise<OrvaneDFUDevice[]> {
    return (await navigator.usb.getDevices())
      .filter(({ manufacturerName }) => manufacturerName === usbMaker.manufacturer)
      .flatMap((device) =>
        OrvaneDFUDevice.findDeviceDfuInterfaces(device).map(
          (settings) => new OrvaneDFUDevice(device, settings),
        ),
      );
  }

  /** Hears how far an upload has come; the total is known only when the upload is bounded. */
  logProgress: (bytesDone: number, total?: number) => void = (...progress) =>
    log.debug('upload', ...progress);

  readonly dnload = this.download;
  readonly clrStatus = this.clearStatus;

  detach() {
    return this.requestOut(DFURequest.DETACH, undefined, 1000);
  }
  download(data: Uint8Array, blockNumber: number) {
    return this.requestOut(DFURequest.DNLOAD, data, blockNumber & 0xffff);
  }
  upload(length: number, blockNumber: number) {
    return this.requestIn(DFURequest.UPLOAD, length, blockNumber & 0xffff);
  }
  async clearStatus(): Promise<void> {
    await this.requestOut(DFURequest.CLRSTATUS);
  }
  async abort(): Promise<void> {
    await this.requestOut(DFURequest.ABORT);
  }
  async getState(): Promise<DFUState> {
    return (await this.requestIn(DFURequest.GETSTATE, 1))[0]!;
  }

  async getStatus(): Promise<DFUStatus> {
    const reply = await this.requestIn(DFURequest.GETSTATUS, 6).catch(failWith('DFU GETSTATUS failed: '));
    const [status = 0, low = 0, middle = 0, high = 0, state = DFUState.dfuERROR] = reply;
    return { status, pollTimeout: low | (middle << 8) | (high << 16), state };
  }

  async abortToIdle(): Promise<void> {
    await this.abort();
    let state = await this.getState();
    if (state === DFUState.dfuERROR) {
      await this.clearStatus();
      state = await this.getState();
    }
    if (state !== DFUState.dfuIDLE)
      throw new Error(`Failed to return to idle state after abort: state ${state}`);
  }

  /** Ends when the state fits or is dfuERROR, and fails when the device is gone. The caller looks which it was. */
  async poll_until(predicate: (state: DFUState) => boolean): Promise<DFUStatus> {
    for (;;) {
      const status = await this.getStatus();
      if (predicate(status.state) || status.state === DFUState.dfuERROR) return status;
      log.debug('Sleeping for', status.pollTimeout, 'ms');
      await waitms(status.pollTimeout);
    }
  }

  /** Fails on any state that is neither one of `passing` nor one of `wanted`, and when `passing` has no end. */
  private async pollThrough(passing: DFUState[], wanted: DFUState[]): Promise<DFUStatus> {
    const end = Date.now() + stepLimit;
    const result = await this.poll_until((state) => !passing.includes(state) || Date.now() > end);
    if (result.status !== 0 || !wanted.includes(result.state)) {
      throw new DeviceRefusal(`DFU download failed: state ${result.state}, status ${result.status}`);
    }
    return result;
  }

  async do_download(
    transferSize: number,
    image: Uint8Array,
    manifestationTolerant: boolean,
    progress?: DFUProgress,
  ) {
    let block = 0;
    progress?.(0, image.length);
    for (let at = 0; at < image.length; at += transferSize) {
      const data = image.subarray(at, at + transferSize);
      if ((await this.download(data, block++)) !== data.length) throw new Error('DFU block was cut short');
      await this.pollThrough([DFUState.dfuDNLOAD_SYNC, DFUState.dfuDNBUSY], [DFUState.dfuDNLOAD_IDLE]);
      progress?.(at + data.length, image.length);
    }
    await this.download(new Uint8Array(), block);
    if (!manifestationTolerant) return this.manifestAndLeave();
    await this.pollThrough([DFUState.dfuMANIFEST_SYNC, DFUState.dfuMANIFEST], [DFUState.dfuIDLE]);
    await this.resetIntoFirmware();
  }

  /** Such a device answers nothing more once it has begun to take the image into use. */
  private async manifestAndLeave(): Promise<void> {
    const gone = this.waitDisconnected(leaveLimit);
    gone.catch(() => {});
    try {
      const { dfuMANIFEST_SYNC, dfuMANIFEST, dfuMANIFEST_WAIT_RESET } = DFUState;
      const { pollTimeout } = await this.pollThrough(
        [dfuMANIFEST_SYNC],
        [dfuMANIFEST, dfuMANIFEST_WAIT_RESET],
      );
      await waitms(pollTimeout);
    } catch (error) {
      if (error instanceof DeviceRefusal) throw error;
    }
    if (!this.disconnected) await this.resetIntoFirmware();
    await gone;
  }

  /** The reset fails when the device leaves the bus over it, which is what it is for. */
  private resetIntoFirmware(): Promise<void> {
    return this.device_.reset().catch((error) => log.debug('reset:', error));
  }

  async do_upload(transferSize: number, maxSize = Number.POSITIVE_INFINITY, firstBlock = 0): Promise<Blob> {
    log.info('Copying data from DFU device to browser');
    const blocks: Uint8Array<ArrayBuffer>[] = [];
    let read = 0;
    this.logProgress(0);
    for (let block = firstBlock, isShort = false; read < maxSize && !isShort; block++) {
      const asked = Math.min(transferSize, maxSize - read);
      const data = await this.upload(asked, block);
      blocks.push(data.slice());
      read += data.length;
      isShort = data.length < asked;
      this.logProgress(read, Number.isFinite(maxSize) ? maxSize : undefined);
    }
    if (read === maxSize) await this.abortToIdle();
    log.info(`Read ${read} bytes`);
    return new Blob(blocks, { type: 'application/octet-stream' });
  }
}

/** The device itself has said that something is wrong. */
class DeviceRefusal extends Error {
  override readonly name = 'DeviceRefusal';
}
