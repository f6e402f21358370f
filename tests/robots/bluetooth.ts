/**
 * The browser's side of the stand-in: offers a robot through `navigator.bluetooth` as a browser does, with its delays and
 * its refusals. A second write while one is under way fails, and the list of robots opens only inside a click.
 */
import { Dibbit, type DibbitOptions } from './dibbit';

/** Part 0001 is the service; then commands, reports and information. */
const uuid = (part: number) => `4f8a000${part}-2c1d-4b6e-9d37-6a51c08e7b24`;

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
const failure = (name: string, message: string) => new DOMException(message, name);

export interface DemoRobotOptions extends DibbitOptions {
  /** What the person does with the browser's list of robots. */
  choice?: 'choose' | 'cancel';
}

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
    try {
      await this.air.cross();
      this.air.robot.receive(bytes);
      await this.air.cross();
    } finally {
      this.isBusy = false;
    }
  }

  async startNotifications(): Promise<this> {
    await this.air.cross();
    this.isNotifying = true;
    this.air.robot.connected((bytes) => {
      if (bytes.length > 20) throw new Error('a report must fit into one packet');
      const { session } = this.air;
      setTimeout(() => {
        if (session !== this.air.session || !this.air.isConnected) return;
        this.value = new DataView(bytes.buffer);
        this.dispatchEvent(new Event('characteristicvaluechanged'));
      }, this.air.latency);
    });
    return this;
  }
}

/** The connection through the air: everything takes a moment, and fails once it is gone. */
class Air {
  isConnected = false;
  /** The robot can be reached. */
  isNear = true;
  session = 0;
  constructor(readonly robot: Dibbit) {}

  get latency(): number {
    return this.robot.options.latency ?? 8;
  }

  async cross(): Promise<void> {
    const { session } = this;
    await wait(this.latency);
    if (!this.isConnected || session !== this.session) {
      throw failure('NetworkError', 'GATT Server is disconnected. Cannot perform GATT operations.');
    }
  }
}

/** A robot, and what can be done to it from outside. */
export class DemoRobot extends Dibbit {
  choice: 'choose' | 'cancel';
  readonly bluetooth: Bluetooth;
  private readonly air: Air;
  readonly device: EventTarget & { gatt: object };

  constructor(options: DemoRobotOptions = {}) {
    super(options);
    this.choice = options.choice ?? 'choose';
    this.air = new Air(this);
    const { air } = this;
    const characteristics: Record<string, () => Characteristic> = {
      [uuid(2)]: () => new Characteristic(air),
      [uuid(3)]: () => new Characteristic(air),
      [uuid(4)]: () => new Characteristic(air, () => this.information()),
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
        await wait(air.latency * 3);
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
    this.device = Object.assign(new EventTarget(), { id: 'demo-robot', name: this.name, gatt });
    this.bluetooth = Object.assign(new EventTarget(), {
      getAvailability: async () => true,
      requestDevice: async ({ filters = [] }: { filters?: { services?: string[] }[] } = {}) => {
        // Only pages know of clicks.
        const activation = (globalThis.navigator as Navigator | undefined)?.userActivation;
        if (activation && !activation.isActive) {
          throw failure('SecurityError', 'Must be handling a user gesture to show a permission request.');
        }
        await wait(air.latency * 5);
        const isOffered = air.isNear && filters.some((filter) => filter.services?.includes(uuid(1)));
        if (this.choice === 'cancel' || !isOffered) {
          throw failure('NotFoundError', 'User cancelled the requestDevice() chooser.');
        }
        return this.device;
      },
    }) as unknown as Bluetooth;
    this.onRestart = () => setTimeout(() => this.dropLink(800), air.latency * 3);
  }

  get isConnected(): boolean {
    return this.air.isConnected;
  }

  /** Goes out of reach; with a time, comes back after it. */
  dropLink(comesBackAfter?: number): void {
    this.air.isNear = false;
    this.cut();
    if (comesBackAfter !== undefined) setTimeout(() => this.comeBack(), comesBackAfter);
  }

  comeBack(): void {
    this.air.isNear = true;
  }

  private cut(): void {
    if (!this.air.isConnected) return;
    this.air.isConnected = false;
    this.air.session += 1;
    this.disconnected();
    this.device.dispatchEvent(new Event('gattserverdisconnected'));
  }
}

/** Puts a robot in the place of the browser's Bluetooth and answers it, to be poked from outside. */
export function installDemoRobot(page: { navigator: object }, options: DemoRobotOptions = {}): DemoRobot {
  const robot = new DemoRobot(options);
  Object.defineProperty(page.navigator, 'bluetooth', { configurable: true, get: () => robot.bluetooth });
  return robot;
}
