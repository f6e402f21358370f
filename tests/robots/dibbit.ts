/**
 * A stand-in for the Dibbit floor robot: takes the bytes that a page writes to it, does what they say in real time, and
 * reports as the real one would. It reads and writes the messages on its own account, with the robot's own numbers.
 */
import { Body, demoMat, type Event, type Mat, type Motion } from './body';

export interface DibbitOptions {
  name?: string;
  mat?: Mat;
  /** Major, minor, build and beta number of the stored programs. Without firmware, all are 0, and it only takes updates. */
  firmware?: [number, number, number, number];
  bootloader?: [number, number, number, number];
  battery?: number;
  /** Milliseconds between two reports. */
  reportEvery?: number;
  /** Milliseconds that a message takes through the air, each way. */
  latency?: number;
}

export type ButtonName = 'left' | 'right' | 'up' | 'sound';

export interface LogEntry {
  time: number;
  /** A command line as received, or the name of another message in brackets. */
  text: string;
}

const success = 0x76;
const lowBattery = 0xfe;
const refused = 0xff;

const buttonCodes: Record<ButtonName, number> = { left: 1, right: 2, up: 3, sound: 4 };
const eventsByCode: Record<number, Event> = {
  1: 'crash',
  2: 'object',
  3: 'up',
  4: 'right',
  5: 'sound',
  6: 'left',
  7: 'line',
};
const soundNames: Record<number, string> = { 1: 'honk', 2: 'doorbell', 3: 'crash' };
const moodNames: Record<number, string> = { 0: 'calm', 1: 'sad', 2: 'crazy', 3: 'happy' };
const glowNames: Record<number, string> = { 0: 'off', 2: 'green', 3: 'blue', 6: 'purple' };
const hues = { red: 0, green: 120, blue: 230 };
/** After each it stands as before, so that the program's next move leads where it should. */
const wiggles: Record<number, Motion> = {
  0: { drive: 0, turn: 0, timeLeft: 300 },
  1: { drive: 0, turn: 0, timeLeft: 1200 },
  2: { drive: 0, turn: 100, left: 360 },
  3: { drive: 0, turn: -100, left: 360 },
};

/** What each line does: how many numbers it takes, and its work. */
type Line = [args: number, run: (robot: Dibbit, ...args: [number, number]) => void];

const begin = (motion: (...args: [number, number]) => Motion): Line[1] => {
  return (robot, ...args) => robot.begin(motion(...args));
};

const set = (field: 'speed' | 'turnRate' | 'eyeLight' | 'floorLight'): Line => [
  1,
  (robot, value) => {
    robot[field] = value;
  },
];

const lines: Record<string, Line> = {
  DRIVE: [1, begin((speed) => ({ drive: speed, turn: 0 }))],
  DRIVE_FOR: [
    2,
    begin((mm, speed) => ({ drive: Math.sign(mm) * Math.abs(speed), turn: 0, left: Math.abs(mm) })),
  ],
  DRIVE_UNTIL: [2, begin((event, speed) => ({ drive: speed, turn: 0, until: eventsByCode[event] }))],
  DRIVE_STOP: [0, (robot) => robot.body.stop()],
  TURN: [1, begin((speed) => ({ drive: 0, turn: speed }))],
  TURN_FOR: [
    2,
    begin((angle, speed) => ({ drive: 0, turn: Math.sign(angle) * Math.abs(speed), left: Math.abs(angle) })),
  ],
  TURN_TO: [
    2,
    (robot, target, speed) => {
      const angle = target - (robot.body.heading - robot.zeroHeading);
      robot.begin({ drive: 0, turn: Math.sign(angle) * Math.abs(speed), left: Math.abs(angle) });
    },
  ],
  TURN_UNTIL: [
    1,
    (robot, event) => robot.begin({ drive: 0, turn: robot.turnRate, until: eventsByCode[event] }),
  ],
  TURN_RANDOM: [1, begin((speed) => ({ drive: 0, turn: speed, left: 30 + Math.random() * 300 }))],
  ACT: [
    1,
    (robot, mood) => {
      robot.mood = moodNames[mood] ?? 'calm';
      robot.begin({ ...(wiggles[mood] as Motion) });
    },
  ],
  SET_VELOCITY: set('speed'),
  SET_TURNRATE: set('turnRate'),
  SET_TIMEOUT: [
    1,
    (robot, ms) => {
      robot.body.timeout = ms;
    },
  ],
  RESET_HEADING: [
    1,
    (robot, degrees) => {
      robot.zeroHeading = robot.body.heading - degrees;
    },
  ],
  RESET_POS: [1, () => {}],
  GLOW: [
    1,
    (robot, color) => {
      robot.glow = glowNames[color] ?? 'off';
    },
  ],
  PLAY_SOUND: [
    1,
    (robot, sound) => {
      robot.sound = soundNames[sound] ?? '';
      robot.onSound?.(robot.sound);
    },
  ],
  SET_SENSOR_LED: set('eyeLight'),
  SET_FLOOR_LED: set('floorLight'),
  END: [0, (robot) => robot.rest()],
};

/** Lines whose first number is a code that the robot has to know. */
const codes: Record<string, Record<number, unknown>> = {
  DRIVE_UNTIL: eventsByCode,
  TURN_UNTIL: eventsByCode,
  PLAY_SOUND: soundNames,
  ACT: moodNames,
};

export class Dibbit {
  readonly name: string;
  readonly body: Body;
  battery: number;
  glow = 'off';
  mood = 'calm';
  sound = '';
  eyeLight = 0;
  floorLight = 0;
  speed = 50;
  turnRate = 50;
  /** The body's heading at which the robot reports 0. */
  zeroHeading = 0;
  /** Everything that reached the robot, oldest first. */
  readonly received: LogEntry[] = [];
  firmware: [number, number, number, number];
  bootloader: [number, number, number, number];
  onSound?: (name: string) => void;
  /** Carries a report to the page. Set while a page listens. */
  report?: (bytes: Uint8Array) => void;
  /** Asked to let the page go for a time, as after an update. */
  onRestart?: () => void;
  /** The next answers that get lost on their way, and the next commands that are refused. */
  answersToLose = 0;
  commandsToRefuse = 0;
  /** The robot neither reports nor answers. */
  isSilent = false;

  protected readonly productType: number = 65;
  private button = 0;
  private hasCrashed = false;
  private wasShaken = false;
  private begun = 0;
  private update: { image: number; bytes: Uint8Array; checksum: number; taken: number } | null = null;
  private timer?: ReturnType<typeof setInterval>;

  constructor(readonly options: DibbitOptions = {}) {
    this.name = options.name ?? 'Dibbit Demo';
    this.battery = options.battery ?? 87;
    this.firmware = options.firmware ?? [1, 2, 0, 0];
    this.bootloader = options.bootloader ?? [1, 0, 0, 0];
    this.body = new Body(options.mat ?? demoMat, (event) => this.happened(event));
  }

  /** The lines and other messages received, without their times. */
  get log(): string[] {
    return this.received.map((entry) => entry.text);
  }

  /** Degrees, as the robot reports them: not wrapped. */
  get heading(): number {
    return this.body.heading - this.zeroHeading;
  }

  get isMoving(): boolean {
    return this.body.motion !== null;
  }

  crash(): void {
    this.body.advance();
    this.body.event('crash');
  }

  press(button: ButtonName = 'up'): void {
    this.body.advance();
    this.button = buttonCodes[button];
    this.body.event(button);
  }

  release(): void {
    this.button = 0;
    this.sendStatus();
  }

  shake(): void {
    this.wasShaken = true;
    this.sendStatus();
  }

  begin(motion: Motion): void {
    this.begun = (this.begun + 1) % 128;
    this.body.start(motion);
  }

  /** Stops, goes dark and calm. */
  rest(): void {
    this.body.stop();
    this.glow = 'off';
    this.mood = 'calm';
  }

  connected(report: (bytes: Uint8Array) => void): void {
    this.report = report;
    this.begun = 0;
    clearInterval(this.timer);
    this.timer = setInterval(() => this.sendReports(), this.options.reportEvery ?? 100);
    this.sendReports();
  }

  /** Without a page that could stop it, the robot stops by itself. */
  disconnected(): void {
    clearInterval(this.timer);
    this.report = undefined;
    this.update = null;
    this.rest();
  }

  private get hasFirmware(): boolean {
    return this.firmware.some((number) => number > 0);
  }
  /** It waits for commands, or only for updates. */
  get mode(): number {
    return this.hasFirmware ? 0x10 : 0x20;
  }

  /** Who the robot is: product, mode, updates allowed, two versions, serial and name. */
  information(): DataView {
    const head = [
      this.productType,
      0,
      this.mode,
      1,
      ...this.firmware,
      ...this.bootloader,
      0x2c,
      0xf2,
      0xa3,
      0x00,
    ];
    return new DataView(Uint8Array.from([...head, ...new TextEncoder().encode(this.name)]).buffer);
  }

  /** One message of the page: command, sequence number, arguments. */
  receive(message: Uint8Array): void {
    const [command = 0, sequence = 0] = message;
    const args = message.subarray(2);
    let status = refused;
    if (this.commandsToRefuse > 0) {
      this.commandsToRefuse -= 1;
      this.note(`(refused) ${new TextDecoder().decode(args)}`);
    } else if (this.hasFirmware || command >= 0xf0) {
      status = this.obey(command, args);
    }
    if (this.answersToLose > 0) this.answersToLose -= 1;
    else this.send([1, command, sequence, status]);
    this.sendStatus();
  }

  protected obey(command: number, args: Uint8Array): number {
    const text = new TextDecoder().decode(args);
    switch (command) {
      case 0x20:
        return this.runLine(text) ? success : refused;
      case 0x21:
        this.note(`(clear port ${args[0]})`);
        this.hasCrashed = false;
        this.wasShaken = false;
        return success;
      case 0x22:
        this.note('(stop)');
        this.body.stop();
        return success;
      case 0x23:
        return text.split('\n').every((line) => this.runLine(line)) ? success : refused;
      case 0x30:
      case 0x31:
        this.note(command === 0x30 ? `(eye mode ${args[0]})` : '(locate)');
        return success;
      case 0xf0:
        return this.beginUpdate(args);
      case 0xf1:
        return this.takePiece(args);
      case 0xf2:
        return this.finishUpdate();
      default:
        return refused;
    }
  }

  protected runLine(line: string): boolean {
    this.note(line);
    const [word = '', ...texts] = line.split(' ');
    const [count, run] = lines[word] ?? [];
    const args = texts.map(Number);
    const isKnown = run && count === texts.length && texts.every((text) => /^-?\d+$/.test(text));
    const known = codes[word];
    if (!isKnown || (known && !((args[0] as number) in known))) return false;
    run(this, args[0] ?? 0, args[1] ?? 0);
    return true;
  }

  private beginUpdate(args: Uint8Array): number {
    const view = new DataView(args.buffer, args.byteOffset, args.byteLength);
    this.note('(update)');
    if (this.battery < 20) return lowBattery;
    this.update = {
      image: view.getUint8(0),
      bytes: new Uint8Array(view.getUint32(1, true)),
      checksum: view.getUint32(5, true),
      taken: 0,
    };
    return success;
  }

  private takePiece(args: Uint8Array): number {
    const offset = new DataView(args.buffer, args.byteOffset).getUint32(0, true);
    if (!this.update || offset !== this.update.taken) return refused;
    this.update.bytes.set(args.subarray(4), offset);
    this.update.taken += args.length - 4;
    return success;
  }

  /** An image begins with its version. */
  private finishUpdate(): number {
    const { update } = this;
    this.update = null;
    if (!update || update.taken !== update.bytes.length || checksum(update.bytes) !== update.checksum) {
      return refused;
    }
    const [major = 0, minor = 0, build = 0, beta = 0] = update.bytes;
    this[update.image === 0 ? 'firmware' : 'bootloader'] = [major, minor, build, beta];
    this.onRestart?.();
    return success;
  }

  private happened(event: Event): void {
    if (event === 'crash') this.hasCrashed = true;
    this.sendStatus();
  }

  protected note(text: string): void {
    this.received.push({ time: Date.now(), text });
  }

  protected send(bytes: number[]): void {
    if (!this.isSilent) this.report?.(Uint8Array.from(bytes, (byte) => byte & 0xff));
  }

  /** Somebody puts it back. A program that begins now sees what is there, and no longer what was before its eye. */
  goHome(): void {
    this.body.goHome();
    this.sendReports();
  }

  private sendReports(): void {
    if (!this.hasFirmware) return;
    this.body.advance();
    const { seen, onLine, motion } = this.body;
    const turning = ((motion?.turn ?? 0) * 180) / 100;
    const pull = 8192;
    this.send([3, ...words(0, 0, pull, 0, 0, turning, 0, 0, this.heading % 360)]);
    const near = seen ? Math.round(255 * (1 - seen.distance / 250)) : 0;
    this.send([4, seen ? 70 : 8, ...words(seen ? hues[seen.color] : 0), near, onLine ? 5 : 80]);
    this.sendStatus();
  }

  /** The floor robot has nothing on its four ports. */
  protected portSlots(): number[] {
    return Array(4).fill(0x80);
  }

  protected sendStatus(): void {
    if (!this.report || !this.hasFirmware) return;
    const heading = Math.round(this.heading * 10);
    const { motion, onLine } = this.body;
    const isMoving = motion !== null;
    const idle = 0x80;
    const flags =
      (this.battery < 15 ? 1 : 0) | (this.hasCrashed ? 2 : 0) | (onLine ? 4 : 0) | (this.wasShaken ? 8 : 0);
    this.hasCrashed = false;
    this.wasShaken = false;
    const velocity = Math.round((motion?.drive || motion?.turn || 0) / 2);
    this.send([
      2,
      ...[...this.portSlots(), this.begun | (isMoving ? 0 : idle), idle],
      ...[heading, heading >> 8, heading >> 16, heading >> 24],
      ...[velocity, isMoving ? 30 : 0, this.button, flags, Math.round(this.battery)],
    ]);
  }
}

const words = (...values: number[]) => values.flatMap((value) => [Math.round(value), Math.round(value) >> 8]);

function checksum(bytes: Uint8Array): number {
  let crc = 0xffffffff;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit += 1) crc = crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1;
  }
  return ~crc >>> 0;
}
