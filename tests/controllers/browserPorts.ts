/** Stand-in devices behind the browser's serial and USB interfaces, with their choosers and grants. */
import { waitms } from '../../packages/basics';
import { usbMaker } from '../../packages/device-link/protocol/values';
import type { StandInDevice } from './device';
import type { DfuLoader } from './dfu';
import type { Line } from './wire';

export interface BrowserOptions {
  /** The person has chosen the devices' ports on an earlier visit. */
  granted?: boolean;
  /** A device that leaves the bus has to be chosen again. */
  forgetsGrants?: boolean;
  /** The user port is listed before the admin port. */
  userPortFirst?: boolean;
  withoutUsb?: boolean;
}

/** People read the list before they leave it. */
async function dismiss(): Promise<never> {
  await waitms(300);
  throw new DOMException('No device selected.', 'NotFoundError');
}

/** A chooser opens only within a click, where the page can tell. */
function needClick(): void {
  if (globalThis.navigator?.userActivation?.isActive === false) {
    throw new DOMException('Must be handling a user gesture to show a permission request.', 'SecurityError');
  }
}

export class StandInPort {
  readable: ReadableStream<Uint8Array> | null = null;
  writable: WritableStream<Uint8Array> | null = null;
  isGone = false;
  private incoming?: ReadableStreamDefaultController<Uint8Array>;

  constructor(
    readonly line: Line,
    private readonly usbProductId: number,
  ) {}

  getInfo() {
    return { usbVendorId: usbMaker.vendorId, usbProductId: this.usbProductId };
  }

  async open(): Promise<void> {
    if (this.writable) throw new DOMException('The port is already open.', 'InvalidStateError');
    if (this.isGone) throw new DOMException('Failed to open serial port.', 'NetworkError');
    this.writable = new WritableStream({
      write: (bytes) => {
        if (this.isGone) throw new DOMException('The device has been lost.', 'NetworkError');
        this.line.write(bytes);
      },
    });
    this.newReadable();
  }

  private newReadable(): void {
    this.readable = new ReadableStream({
      start: (controller) => {
        this.incoming = controller;
        this.line.onData = (bytes) => controller.enqueue(bytes);
      },
      cancel: () => {
        this.line.onData = undefined;
      },
    });
  }

  /** An error after which the port stays open, with a new stream. */
  loseAByte(): void {
    this.incoming?.error(new DOMException('Buffer overrun.', 'BufferOverrunError'));
    this.newReadable();
  }

  lose(): void {
    this.isGone = true;
    this.incoming?.error(new DOMException('The device has been lost.', 'NetworkError'));
    this.line.onData = undefined;
    this.readable = null;
  }

  async close(): Promise<void> {
    if (this.readable?.locked || this.writable?.locked) throw new TypeError('Cannot cancel a locked stream');
    if (!this.isGone) this.line.onData = undefined;
    this.readable = this.writable = null;
  }
}

/** Its events have the port or the device where a browser puts them. */
class Notices {
  private listeners: [name: string, listener: (event: object) => void][] = [];
  addEventListener(name: string, listener: (event: object) => void): void {
    this.listeners.push([name, listener]);
  }
  removeEventListener(_name: string, listener: (event: object) => void): void {
    this.listeners = this.listeners.filter(([, each]) => each !== listener);
  }
  tell(name: 'connect' | 'disconnect', event: object): void {
    for (const [of, listener] of this.listeners)
      if (of === name) listener({ stopPropagation: () => {}, ...event });
  }
}

export class BrowserPorts {
  ports: StandInPort[] = [];
  loaders: DfuLoader[] = [];
  /** So many of the next choosers are closed without a choice. */
  dismissals = 0;
  choosersShown = 0;
  private readonly grants = new Set<Line | number>();

  readonly serial = Object.assign(new Notices(), {
    getPorts: async () => this.ports.filter(({ line }) => this.grants.has(line)),
    /** The person takes the first port that fits and is not open. */
    requestPort: async ({ filters = [] }: SerialPortRequestOptions = {}) => {
      const fits = (port: StandInPort) =>
        filters.length === 0 ||
        filters.some(({ usbProductId }) => [undefined, port.getInfo().usbProductId].includes(usbProductId));
      const free = this.ports.filter((each) => fits(each) && !each.writable);
      // Where a brain is offered beside what is asked for first, they know which one they mean.
      const meant = free.find((each) => each.getInfo().usbProductId === filters[0]?.usbProductId);
      const port = await this.choose(meant ?? free[0]);
      this.grants.add(port.line);
      return port;
    },
  });

  readonly usb = Object.assign(new Notices(), {
    getDevices: async () => this.loaders.filter(({ productId }) => this.grants.has(productId)),
    requestDevice: async ({ filters }: USBDeviceRequestOptions) => {
      const loader = await this.choose(
        this.loaders.find((each) => filters.some(({ productId }) => productId === each.productId)),
      );
      this.grants.add(loader.productId);
      return loader;
    },
  });

  constructor(private readonly options: BrowserOptions = {}) {}

  private async choose<T>(candidate?: T): Promise<T> {
    needClick();
    this.choosersShown++;
    const isDismissed = this.dismissals > 0;
    if (isDismissed) this.dismissals--;
    return isDismissed || !candidate ? dismiss() : candidate;
  }

  install(navigator: object): this {
    const interfaces = { serial: this.serial, usb: this.options.withoutUsb ? undefined : this.usb };
    for (const [name, value] of Object.entries(interfaces)) {
      Object.defineProperty(navigator, name, { value, configurable: true });
    }
    return this;
  }

  /** Only the device's update mode: for the desktop shell, whose serial ports are its own. */
  attachLoader(device: StandInDevice & { loader?: DfuLoader }): void {
    let shown: DfuLoader | undefined;
    const follow = () => {
      this.loaders = this.loaders.filter((each) => each !== shown);
      if (shown) this.usb.tell('disconnect', { device: shown });
      if (shown && this.options.forgetsGrants) this.grants.delete(shown.productId);
      shown = device.loader;
      if (shown) this.loaders.push(shown);
    };
    device.watch(follow);
    follow();
  }

  attach(device: StandInDevice, userPortFirst = this.options.userPortFirst): void {
    let shown: StandInPort[] = [];
    const follow = () => {
      this.ports = this.ports.filter((port) => !shown.includes(port));
      for (const port of shown) {
        port.lose();
        if (this.options.forgetsGrants) this.grants.delete(port.line);
        this.serial.tell('disconnect', { target: port });
      }
      shown = device.lines.map((line) => new StandInPort(line, device.productId));
      this.ports.push(...(userPortFirst ? [...shown].reverse() : shown));
      // A page hears of the ports that it knows, one after the other.
      for (const [place, port] of shown.entries())
        if (this.grants.has(port.line))
          setTimeout(() => port.isGone || this.serial.tell('connect', { target: port }), 40 * place);
    };
    if (this.options.granted) this.grants.add(device.admin).add(device.user);
    device.watch(follow);
    follow();
    this.attachLoader(device);
  }
}
