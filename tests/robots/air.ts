/**
 * The browser's side of a stand-in: offers a device through `navigator.bluetooth` as a browser does, with its delays and
 * its refusals. A second write while one is under way fails, and the list of devices opens only inside a click.
 */
import { waitms } from '@pelmora/basics';

/** A device with one service: something to write to, something that notifies, and something to read. */
export interface Peripheral {
  information(): DataView;
  receive(bytes: Uint8Array): void;
  /** The page listens from now on. */
  connected(send: (bytes: Uint8Array) => void): void;
  disconnected(): void;
}

export interface AirOptions {
  name: string;
  /** Part 1 is the service; then commands, reports and information. */
  uuid(part: number): string;
  longestReport: number;
  /** Milliseconds for one way. */
  latency(): number;
  /** Milliseconds until it has a write. By default that takes one way, and as long again until the page knows. */
  writeTime?(): number;
  /** What the person does with the browser's list of devices. */
  choice(): 'choose' | 'cancel';
}

const failure = (name: string, message: string) => new DOMException(message, name);

class Characteristic extends EventTarget {
  value?: DataView;
  isNotifying = false;
  private isBusy = false;

  constructor(
    private readonly air: Air,
    private readonly read?: () => DataView,
  ) {
    super();
  }

  async readValue(): Promise<DataView> {
    await this.air.cross();
    if (!this.read) throw failure('NotSupportedError', 'GATT operation not permitted.');
    this.value = this.read();
    return this.value;
  }

  async writeValueWithResponse(value: BufferSource): Promise<void> {
    if (this.isBusy) throw failure('NetworkError', 'GATT operation already in progress.');
    const bytes = ArrayBuffer.isView(value)
      ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength).slice()
      : new Uint8Array(value.slice(0));
    if (bytes.length > 512) throw failure('InvalidModificationError', "Value can't exceed 512 bytes.");
    this.isBusy = true;
    const { writeTime } = this.air.options;
    try {
      await this.air.cross(writeTime?.());
      this.air.peripheral.receive(bytes);
      if (!writeTime) await this.air.cross();
    } finally {
      this.isBusy = false;
    }
  }

  async startNotifications(): Promise<this> {
    await this.air.cross();
    this.isNotifying = true;
    this.air.peripheral.connected((bytes) => {
      if (bytes.length > this.air.options.longestReport) throw new Error('a report must fit into one packet');
      const { session } = this.air;
      setTimeout(() => {
        if (session !== this.air.session || !this.air.isConnected || !this.air.isNear) return;
        this.value = new DataView(bytes.buffer);
        this.dispatchEvent(new Event('characteristicvaluechanged'));
      }, this.air.latency);
    });
    return this;
  }
}

/** The connection through the air: everything takes a moment, and fails once it is gone. */
export class Air {
  isConnected = false;
  /** The device can be reached. Once it cannot, its system may hold the connection for a while: nothing crosses it then. */
  isNear = true;
  session = 0;
  readonly bluetooth: Bluetooth;
  readonly device: EventTarget & { gatt: object };

  constructor(
    readonly peripheral: Peripheral,
    readonly options: AirOptions,
  ) {
    const { name, uuid, choice } = options;
    const air = this;
    const characteristics: Record<string, () => Characteristic> = {
      [uuid(2)]: () => new Characteristic(air),
      [uuid(3)]: () => new Characteristic(air),
      [uuid(4)]: () => new Characteristic(air, () => peripheral.information()),
    };
    const service = {
      getCharacteristic: async (id: string) => {
        await air.cross();
        const make = characteristics[id];
        if (!make) throw failure('NotFoundError', `No Characteristics matching UUID ${id} found in Service.`);
        return make();
      },
    };
    const gatt = {
      get connected() {
        return air.isConnected;
      },
      connect: async () => {
        await waitms(air.latency * 3);
        if (!air.isNear) throw failure('NetworkError', 'Connection attempt failed.');
        if (!air.isConnected) air.session += 1;
        air.isConnected = true;
        return gatt;
      },
      disconnect: () => this.cut(),
      getPrimaryService: async (id: string) => {
        await air.cross();
        if (id !== uuid(1))
          throw failure('NotFoundError', `No Services matching UUID ${id} found in Device.`);
        return service;
      },
    };
    this.device = Object.assign(new EventTarget(), { id: 'demo-robot', name, gatt });
    this.bluetooth = Object.assign(new EventTarget(), {
      getAvailability: async () => true,
      requestDevice: async ({ filters = [] }: { filters?: { services?: string[] }[] } = {}) => {
        // Only pages know of clicks.
        const activation = (globalThis.navigator as Navigator | undefined)?.userActivation;
        if (activation && !activation.isActive) {
          throw failure('SecurityError', 'Must be handling a user gesture to show a permission request.');
        }
        await waitms(air.latency * 5);
        const isOffered = air.isNear && filters.some((filter) => filter.services?.includes(uuid(1)));
        if (choice() === 'cancel' || !isOffered) {
          // People read the list before they leave it.
          await waitms(300);
          throw failure('NotFoundError', 'User cancelled the requestDevice() chooser.');
        }
        return this.device;
      },
    }) as unknown as Bluetooth;
  }

  get latency(): number {
    return this.options.latency();
  }

  async cross(time = this.latency): Promise<void> {
    const { session } = this;
    await (time > 0 ? waitms(time) : undefined);
    if (this.isConnected && !this.isNear && session === this.session) {
      await new Promise((gone) =>
        this.device.addEventListener('gattserverdisconnected', gone, { once: true }),
      );
    }
    if (!this.isConnected || session !== this.session) {
      throw failure('NetworkError', 'GATT Server is disconnected. Cannot perform GATT operations.');
    }
  }

  cut(): void {
    if (!this.isConnected) return;
    this.isConnected = false;
    this.session += 1;
    this.peripheral.disconnected();
    this.device.dispatchEvent(new Event('gattserverdisconnected'));
  }
}
