/** A stand-in for a USB device in its update mode. It follows the state machine of DFU 1.1, and stalls on a wrong step. */
import { usbMaker } from '../../packages/device-link/protocol/values';
import { little } from './wire';

const [DNLOAD, UPLOAD, GETSTATUS, CLRSTATUS, GETSTATE, ABORT] = [1, 2, 3, 4, 5, 6];
const states = {
  idle: 2,
  blockSync: 3,
  busy: 4,
  blockIdle: 5,
  manifestSync: 6,
  manifest: 7,
  waitReset: 8,
  uploading: 9,
  error: 10,
};
const [errorWrite, errorStalled] = [0x03, 0x0f];
/**
 * Milliseconds. The host is told to wait this long, and `advance` holds it to that.
 */
const pollTimeout = 3;

export interface DfuOptions {
  transferSize?: number;
  /** It stays on the bus while it takes an image into use. */
  tolerant?: boolean;
  manufacturerName?: string;
}

const alternate = {
  alternateSetting: 0,
  interfaceClass: 0xfe,
  interfaceSubclass: 1,
  interfaceProtocol: 2,
  interfaceName: null,
};

/**
 * Takes the place of a WebUSB device. A host opens it, selects the configuration and claims the
 * interface. It then sends numbered blocks, asking for the status after each, and an empty block
 * to end. `reset` hands the image to the owner.
 */
export class DfuLoader {
  readonly vendorId = usbMaker.vendorId;
  readonly manufacturerName: string;
  readonly configurations = [
    {
      configurationValue: 1,
      interfaces: [{ interfaceNumber: 0, claimed: false, alternate, alternates: [alternate] }],
    },
  ];
  configuration?: DfuLoader['configurations'][number];
  opened = false;
  isGone = false;
  state = states.idle;
  flash: number[] = [];
  /** Runs as each block arrives; true makes its writing fail. */
  failsAt: (block: number) => boolean = () => false;
  /** It never comes to an end with a block. */
  isStuck = false;
  private status = 0;
  private nextBlock = 0;
  private hasImage = false;
  /**
   * False from the arrival of a block until the first status request after it, so that each block
   * is seen as busy at least once.
   */
  private isBlockWritten = false;
  private busyUntil = 0;

  constructor(
    readonly productId: number,
    private readonly owner: { erased(): void; start(image: Uint8Array): void },
    private readonly options: DfuOptions = {},
  ) {
    this.manufacturerName = options.manufacturerName ?? usbMaker.manufacturer;
  }

  /**
   * Being gone is checked first and wins over any other complaint. `open` passes a true condition
   * for the sake of that check alone.
   */
  private check(condition: unknown, message: string): void {
    if (this.isGone) throw new DOMException('The device was disconnected.', 'NotFoundError');
    if (!condition) throw new DOMException(message, 'InvalidStateError');
  }

  async open() {
    this.check(true, '');
    this.opened = true;
  }
  async close() {
    this.opened = this.configurations[0]!.interfaces[0]!.claimed = false;
  }
  /**
   * Configurations count from 1. An unknown value leaves none selected, and `claimInterface` then
   * refuses.
   */
  async selectConfiguration(value: number) {
    this.check(this.opened, 'The device must be opened first.');
    this.configuration = this.configurations[value - 1];
  }
  async claimInterface(number: number) {
    this.check(this.configuration, 'The device must have a configuration selected.');
    this.configuration!.interfaces[number]!.claimed = true;
  }
  async selectAlternateInterface() {
    throw new DOMException('Unable to set device interface.', 'NetworkError');
  }
  /**
   * Without a finished download this does nothing: `hasImage` is set only when the status request
   * after the empty block is answered.
   */
  async reset() {
    if (this.hasImage) this.owner.start(Uint8Array.from(this.flash));
  }

  private descriptor(type: number, index: number): number[] | undefined {
    const { transferSize = 2048, tolerant = false } = this.options;
    // The attributes differ in bit 0x04, which tells the host that the device can still talk after
    // taking an image into use.
    const functional = [9, 0x21, tolerant ? 0x0f : 0x0b, 255, 0, ...little(transferSize, 2), 0x10, 0x01];
    const text =
      index === 0 ? [0x09, 0x04] : [...'Flash'].flatMap((letter) => little(letter.charCodeAt(0), 2));
    // Types 1, 2 and 3 are the device, configuration and string descriptors; any other gives
    // undefined and so a stall. The 27 is the configuration's full length: three parts of 9 bytes.
    return [
      [18, 1, 0, 2, 0, 0, 0, 64, ...little(this.vendorId, 2), ...little(this.productId, 2), 0, 1, 0, 0, 0, 1],
      [9, 2, 27, 0, 1, 1, 0, 0x80, 50, ...[9, 4, 0, 0, 0, 0xfe, 1, 2, 4], ...functional],
      [text.length + 2, 3, ...text],
    ][type - 1];
  }

  /**
   * Returns undefined so that callers can pass it straight on; `controlTransferIn` turns that into
   * a stall. The host must clear the status before it can go on.
   */
  private stall(): undefined {
    this.state = states.error;
    this.status = errorStalled;
  }

  /**
   * Status requests drive the state machine. After a block the first one answers busy with a wait
   * of 3 ms, and the next one, after that wait, gives `blockIdle`, or `error` if the writing
   * failed. With `isStuck` it stays busy.
   */
  private advance(): number[] | undefined {
    // Asking too early is a wrong step, with one millisecond of grace: after an answer at 100 the
    // wait ends at 103, so 101 stalls and 102 passes.
    if (Date.now() < this.busyUntil - 1 || this.state === states.waitReset) return this.stall();
    if (this.state === states.blockSync || this.state === states.busy) {
      this.state = this.isBlockWritten ? (this.status ? states.error : states.blockIdle) : states.busy;
      this.isBlockWritten = !this.isStuck;
    } else if (this.state === states.manifestSync) {
      this.state = states.manifest;
      this.hasImage = true;
    } else if (this.state === states.manifest) {
      // An intolerant device answers no more status requests here, and the host has to reset it.
      if (!this.options.tolerant) return this.stall();
      this.state = states.idle;
    }
    const wait = this.state === states.busy || this.state === states.manifest ? pollTimeout : 0;
    this.busyUntil = Date.now() + wait;
    // While busy the status is sent as 0, even if the write has failed; the error shows in the
    // next answer.
    return [this.state === states.busy ? 0 : this.status, ...little(wait, 3), this.state, 0];
  }

  /**
   * A block shorter than asked ends the upload. With 5000 bytes in flash and blocks of 2048, block
   * 2 brings the last 904 and the state returns to idle.
   */
  private upload(block: number, length: number): number[] | undefined {
    if (this.state !== states.idle && this.state !== states.uploading) return this.stall();
    const at = block * (this.options.transferSize || 2048);
    const data = this.flash.slice(at, at + length);
    this.state = data.length < length ? states.idle : states.uploading;
    return data;
  }

  private classIn(request: number, value: number, length: number): number[] | undefined {
    if (request === GETSTATUS) return this.advance();
    if (request === UPLOAD) return this.upload(value, length);
    return request === GETSTATE ? [this.state] : this.stall();
  }

  async controlTransferIn({ requestType, request, value }: USBControlTransferParameters, length: number) {
    const isClass = requestType === 'class';
    this.check(
      isClass ? this.configuration?.interfaces[0]?.claimed : this.opened,
      'The interface is not claimed.',
    );
    // The high byte of `value` is the descriptor's type, the low byte its index.
    const data = isClass ? this.classIn(request, value, length) : this.descriptor(value >> 8, value & 0xff);
    return {
      status: data ? 'ok' : 'stall',
      data: data && new DataView(Uint8Array.from(data.slice(0, length)).buffer),
    };
  }

  /**
   * False means a wrong step, which the caller turns into a stall. The first block of a download
   * empties the flash and tells the owner, even if its number then proves wrong. An empty block is
   * accepted only after at least one full step, in `blockIdle`.
   */
  private download(block: number, data: Uint8Array): boolean {
    if (this.state === states.idle && data.length > 0) {
      this.flash = [];
      this.nextBlock = 0;
      this.hasImage = false;
      this.owner.erased();
    } else if (this.state !== states.blockIdle) return false;
    // The closing empty block is numbered too: after blocks 0 and 1 it must be 2.
    if (block !== this.nextBlock++ || data.length > (this.options.transferSize || 2048)) return false;
    this.state = data.length > 0 ? states.blockSync : states.manifestSync;
    this.isBlockWritten = false;
    // The bytes of a failed block are not kept, and the transfer itself still succeeds. The host
    // learns of the failure from the status.
    if (this.failsAt(block)) this.status = errorWrite;
    else this.flash.push(...data);
    return true;
  }

  async controlTransferOut({ request, value }: USBControlTransferParameters, data = new Uint8Array()) {
    this.check(this.configuration?.interfaces[0]?.claimed, 'The interface is not claimed.');
    const isWaiting = [states.idle, states.blockSync, states.blockIdle, states.uploading].includes(
      this.state,
    );
    // Clearing works only out of `error`, aborting only out of the waiting states. Both leave the
    // flash as it is; any other use falls through to the stall below.
    const backToIdle =
      (request === CLRSTATUS && this.state === states.error) || (request === ABORT && isWaiting);
    if (backToIdle) [this.state, this.status] = [states.idle, 0];
    if (backToIdle || (request === DNLOAD && this.download(value, data)))
      return { status: 'ok', bytesWritten: data.length };
    this.stall();
    return { status: 'stall', bytesWritten: 0 };
  }
}
