/**
 * The Bluetooth of a phone or tablet app, with one small robot in reach. It speaks the robot's own messages, and tells the
 * page what comes back in the app's notices.
 */

import { waitms } from '@pelmora/basics';
import { Dibbit, type DibbitOptions } from '../robots/dibbit';
import { Pello } from '../robots/pello';

/**
 * The first argument names the notice; the rest follow in the order in which the page's listener
 * takes them.
 */
export type Tell = (notice: string, ...args: unknown[]) => void;

const success = 0x76;
/**
 * Shares a byte with a slot's command count: 0x83 reads as 3 commands and done, 0x03 as 3 commands
 * and not done.
 */
const idle = 0x80;
/** Command numbers of the robot. */
const codes = { line: 0x20, clearPort: 0x21, stop: 0x22, lines: 0x23, eyeMode: 0x30, locate: 0x31 };
const kitCodes = { preset: 0x50, port: 0x51, button: 0xa0, values: 0xa1, save: 0xa2, sticks: 0xa3 };

/**
 * Commands go out through `send`, which waits until `hear` gets the answer with the same number.
 * All other reports go from `hear` to the page by way of `tell`. The short waits keep callers from
 * relying on an immediate effect.
 */
export class RobotRadio {
  readonly robot: Dibbit;
  readonly serial = '00A3F22C';
  isConnected = false;
  /** The robot is switched on and close by. */
  isNear = true;
  private isScanning = false;
  /**
   * Counts on without end; only its low byte goes out with a command.
   */
  private sequence = 0;
  /**
   * Waiting commands by their number. `send` adds an entry, and `hear` removes it once the answer
   * is in.
   */
  private readonly answers = new Map<number, (status: number) => void>();
  /**
   * Kept from the last motion report, since the page hears of it only together with the next
   * report of the eye. Zeros until then.
   */
  private motion = new Int16Array(9);
  private eye = { brightness: 0, hue: 0, proximity: 0, floor: 0 };

  constructor(
    private readonly tell: Tell,
    options: DibbitOptions = {},
    private readonly isKit = false,
  ) {
    this.robot = new (isKit ? Pello : Dibbit)(options);
  }

  /**
   * The conditions are looked at after the wait, so a `stopScanning` within those 150 ms keeps the
   * robot from being discovered. Each call gives one notice at most.
   */
  async startScanning(): Promise<void> {
    this.isScanning = true;
    await waitms(150);
    if (!this.isScanning || !this.isNear || this.isConnected) return;
    const [major, minor, build] = this.robot.firmware;
    const version = `${major}.${minor}.${build}`;
    this.tell(
      'onPelloDibbitBLEDeviceDiscovered',
      this.robot.name,
      this.serial,
      this.isKit ? 49 : 65,
      this.robot.mode,
      version,
      -52,
      this.robot.battery,
      true,
    );
  }
  stopScanning(): void {
    this.isScanning = false;
  }

  /**
   * Resolves before the link is up: `isConnected` and the notice follow 60 ms later, and a command
   * whose own 8 ms end before that is rejected. A wrong serial or a robot out of reach rejects at
   * once after the wait.
   */
  async connect(serial: string): Promise<void> {
    await waitms(80);
    if (serial !== this.serial || !this.isNear) throw 'peripheral not found';
    setTimeout(() => {
      this.isConnected = true;
      this.robot.connected((bytes) => this.hear(bytes));
      this.tell('onPelloDibbitBLEDeviceConnected', this.robot.name, this.serial, '1.2.0', this.robot.mode);
    }, 60);
  }

  async disconnect(): Promise<void> {
    await waitms(20);
    setTimeout(() => this.drop(), 10);
  }

  /** The link goes, by whoever's doing. */
  drop(): void {
    // A second drop, such as the timer of `disconnect` after the link has already gone, gives no
    // second notice.
    if (!this.isConnected) return;
    this.isConnected = false;
    this.robot.disconnected();
    this.tell('onPelloDibbitBLEDeviceDisconnected');
  }

  runLine = (line: string) => this.send(codes.line, new TextEncoder().encode(line));
  runLines = (lines: string) => this.send(codes.lines, new TextEncoder().encode(lines));
  clearPort = (port: number) => this.send(codes.clearPort, [port]);
  stop = () => this.send(codes.stop);
  setEyeMode = (mode: number) => this.send(codes.eyeMode, [mode]);
  locate = () => this.send(codes.locate);
  setPreset = (preset: number) => this.send(kitCodes.preset, [preset]);
  /**
   * `most` takes two bytes, the low one first: 300 goes out as 44, 1.
   */
  setPort = (port: number, kind: number, flags: number, percent: number, most: number) =>
    this.send(kitCodes.port, [port, kind, flags, percent, most & 0xff, most >> 8]);
  bindButton = (line: string, button: number, isDown: boolean) =>
    this.send(kitCodes.button, [button, Number(isDown), ...new TextEncoder().encode(line)]);
  setSticks = (layout: number, drive: number, turn: number) =>
    this.send(kitCodes.sticks, [layout, drive, turn]);
  saveGamepad = () => this.send(kitCodes.save);

  /** The robot does not answer these. */
  async steer(sticks: number[], buttons: boolean[]): Promise<void> {
    await waitms(8);
    if (!this.isConnected) throw 'no peripheral connected';
    // One bit for each button, the first being the lowest: buttons 0 and 2 held give 1 + 4 = 5.
    const bits = buttons.reduce((sum, isDown, button) => sum + (isDown ? 2 ** button : 0), 0);
    // A 0 stands where other commands carry their number, as nothing waits for an answer. The byte
    // array wraps negative values, so a stick at -100 goes out as 156.
    this.robot.receive(Uint8Array.from([kitCodes.values, 0, ...sticks, bits, 0]));
  }

  private async send(code: number, args: ArrayLike<number> = []): Promise<void> {
    await waitms(8);
    if (!this.isConnected) throw 'no peripheral connected';
    // The first command is number 1; after 255 comes 0.
    const sequence = ++this.sequence & 0xff;
    // Must be registered before the robot receives the bytes: an answer given within that call
    // would otherwise find no entry, and the command would wait forever.
    const answered = new Promise<number>((resolve) => this.answers.set(sequence, resolve));
    this.robot.receive(Uint8Array.from([code, sequence, ...Array.from(args)]));
    if ((await answered) !== success) throw 'command refused';
  }

  /** One report of the robot: 1 answers a command, 2 tells how it is, 3 how it moves, 4 what it sees. */
  private hear(bytes: Uint8Array): void {
    // The offset and length matter when the bytes are a window on a larger buffer.
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    if (bytes[0] === 1) {
      // An answer to a number that nobody waits for is ignored.
      this.answers.get(view.getUint8(2))?.(view.getUint8(3));
      this.answers.delete(view.getUint8(2));
    } else if (bytes[0] === 3) {
      // Nine signed 16-bit values, low byte first, at bytes 1, 3 and so on up to 17. A shorter
      // report throws.
      this.motion = Int16Array.from({ length: 9 }, (_, index) => view.getInt16(1 + 2 * index, true));
    } else if (bytes[0] === 4) {
      this.eye = {
        brightness: view.getUint8(1),
        hue: view.getInt16(2, true),
        proximity: view.getUint8(4),
        floor: view.getUint8(5),
      };
      const [accX, accY, accZ, gyroX, gyroY, gyroZ, pitch, roll, yaw] = this.motion;
      const moves = { accX, accY, accZ, gyroX, gyroY, gyroZ, pitch, roll, yaw };
      this.tell('onPelloDibbitBLESensorUpdate', { ...this.eye, ...moves });
    } else if (bytes[0] === 5) {
      // Report 5 tells of one port. Flags of 5, for example, mean done and bumper pressed, but
      // neither spinning nor pressed at this moment.
      const flags = view.getUint8(3);
      this.tell('onPelloDibbitBLEPortUpdate', view.getUint8(1), {
        deviceType: view.getUint8(2),
        isDone: (flags & 1) !== 0,
        isSpinning: (flags & 2) !== 0,
        bumperPressed: (flags & 4) !== 0,
        bumperCurrentlyPressed: (flags & 8) !== 0,
        position: view.getInt32(4, true),
        velocity: view.getInt8(8),
        current: view.getUint8(9),
      });
    } else if (bytes[0] === 2) {
      // Bytes 1 to 6 are the slots, one byte each. The heading comes in tenths, so 905 is told as
      // 90.5.
      const flags = view.getUint8(14);
      this.tell('onPelloDibbitBLEStatusUpdate', {
        slots: Array.from(bytes.subarray(1, 7), (slot) => ({
          commandCount: slot & ~idle,
          isDone: (slot & idle) !== 0,
        })),
        drivetrain: {
          heading: view.getInt32(7, true) / 10,
          velocity: view.getInt8(11),
          current: view.getUint8(12),
        },
        button: view.getUint8(13),
        batteryLow: (flags & 1) !== 0,
        crashed: (flags & 2) !== 0,
        lineDetected: (flags & 4) !== 0,
        shaken: (flags & 8) !== 0,
        battery: view.getUint8(15),
      });
    }
  }
}
