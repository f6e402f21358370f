/** A stand-in brain behind the browser's Bluetooth: its two lines and its lock, each as a channel. */
import { Air, type Peripheral } from '../robots/air';
import type { Brain } from './brain';
import type { SarvikBrain } from './sarvik';
import { little, textBytes } from './wire';

const [admin, user, lock, live] = [1, 2, 3, 4];
const longestReport = 180;

export class BluetoothBrain implements Peripheral {
  readonly air: Air;
  /** What the person does with the browser's list. */
  choice: 'choose' | 'cancel' = 'choose';
  /**
   * Milliseconds that one write takes. They pass on the way there: a brain whose Python starts holds the page's timers, and
   * an answer that waited for one more would seem lost.
   */
  writeTime = 20;
  /** The code is on the brain's screen. */
  showsCode = false;
  private isLocked = false;
  private send?: (channel: number, bytes: ArrayLike<number>) => void;

  constructor(
    private readonly brain: Brain,
    private readonly lockCode?: string,
  ) {
    this.air = new Air(this, {
      name: brain.type === 'Sarvik' ? 'Sarvik' : 'Mibo',
      uuid: (part) => `4f8b000${part}-2c1d-4b6e-9d37-6a51c08e7b24`,
      longestReport,
      latency: () => 0,
      writeTime: () => this.writeTime,
      choice: () => this.choice,
    });
  }

  private get wheels(): SarvikBrain | undefined {
    return this.brain.type === 'Sarvik' ? (this.brain as SarvikBrain) : undefined;
  }

  install(navigator: object): this {
    Object.defineProperty(navigator, 'bluetooth', { configurable: true, value: this.air.bluetooth });
    return this;
  }

  information(): DataView {
    const { firmware, golden, serial, settings } = this.brain;
    const product = this.brain.type === 'Sarvik' ? 513 : 32;
    const head = [...little(product, 2), 0x10, 0, ...firmware, ...golden, ...little(serial)];
    return new DataView(Uint8Array.from([...head, ...textBytes(settings.robotname ?? '')]).buffer);
  }

  connected(report: (bytes: Uint8Array) => void): void {
    this.isLocked = this.lockCode !== undefined;
    this.send = (channel, bytes) => {
      const rest = Array.from(bytes);
      while (rest.length > 0) report(Uint8Array.of(channel, ...rest.splice(0, longestReport - 1)));
    };
    this.takeLines();
  }

  private takeLines(): void {
    this.brain.admin.onData = (bytes) => this.send?.(admin, bytes);
    this.brain.user.onData = (bytes) => this.send?.(user, bytes);
  }

  disconnected(): void {
    this.send = undefined;
    this.wheels?.halt();
    this.showsCode = false;
  }

  receive([channel, ...bytes]: Uint8Array): void {
    if (channel === lock) {
      if (bytes.length === 2 && bytes[0]! + 256 * bytes[1]! === Number(this.lockCode)) this.isLocked = false;
      this.showsCode = this.isLocked;
      this.send?.(lock, [this.isLocked ? 0 : 1]);
    } else if (channel === live) {
      if (!this.isLocked) this.wheels?.hearLive(bytes, (report) => this.send?.(live, report));
    } else if (!this.isLocked) {
      // A cable has had the lines meanwhile, and is gone.
      if (!this.brain.admin.onData) this.takeLines();
      this.brain[channel === admin ? 'admin' : 'user'].write(Uint8Array.from(bytes));
    }
  }
}
