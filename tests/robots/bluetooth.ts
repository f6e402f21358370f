/** The floor robot in the place of the browser's Bluetooth. */
import { Air } from './air';
import { Dibbit, type DibbitOptions } from './dibbit';

export interface DemoRobotOptions extends DibbitOptions {
  /** What the person does with the browser's list of robots. */
  choice?: 'choose' | 'cancel';
}

/** A robot, and what can be done to it from outside. */
export const overBluetooth = (Robot: typeof Dibbit) =>
  class extends Robot {
    choice: 'choose' | 'cancel';
    readonly bluetooth: Bluetooth;
    private readonly air: Air;
    readonly device: EventTarget & { gatt: object };

    constructor(options: DemoRobotOptions = {}) {
      super(options);
      this.choice = options.choice ?? 'choose';
      this.air = new Air(this, {
        name: this.name,
        uuid: (part) => `4f8a000${part}-2c1d-4b6e-9d37-6a51c08e7b24`,
        longestReport: 20,
        latency: () => this.options.latency ?? 8,
        choice: () => this.choice,
      });
      const { air } = this;
      this.bluetooth = air.bluetooth;
      this.device = air.device;
      // Its last answer is out by then.
      this.onRestart = () => setTimeout(() => this.dropLink(3000, 2000), air.latency * 3);
    }

    get isConnected(): boolean {
      return this.air.isConnected;
    }

    /** Goes out of reach, which the page's system may notice later; with a time, comes back so long after that. */
    dropLink(comesBackAfter?: number, noticedAfter = 0): void {
      this.air.isNear = false;
      const cut = () => {
        this.air.cut();
        if (comesBackAfter !== undefined) setTimeout(() => this.comeBack(), comesBackAfter);
      };
      if (noticedAfter) setTimeout(cut, noticedAfter);
      else cut();
    }

    comeBack(): void {
      this.air.isNear = true;
    }
  };

export class DemoRobot extends overBluetooth(Dibbit) {}

/** Puts a robot in the place of the browser's Bluetooth and answers it, to be poked from outside. */
export function putInPlace<Robot extends DemoRobot>(page: { navigator: object }, robot: Robot): Robot {
  Object.defineProperty(page.navigator, 'bluetooth', { configurable: true, get: () => robot.bluetooth });
  return robot;
}

export const installDemoRobot = (page: { navigator: object }, options: DemoRobotOptions = {}): DemoRobot =>
  putInPlace(page, new DemoRobot(options));
