/**
 * A stand-in for the Pello construction kit. Its brain speaks as the floor robot's does, and has four ports besides. It
 * refuses what a real one would: a motor's line for a port without a motor, and work soon after a new configuration.
 */
import { type DemoRobot, type DemoRobotOptions, overBluetooth, putInPlace } from './bluetooth';
import { eyeRange, type Motion } from './body';
import { Dibbit } from './dibbit';
import { Shaft } from './shaft';

/**
 * Read both ways: configuration looks a kind up by its id, and `sendStatus` searches for the id of
 * a kind, so no kind may stand here twice. Id 0 is a valid entry that empties a port.
 */
const kinds: Record<number, Kind> = { 0: 'empty', 16: 'magnet', 32: 'motor', 128: 'bumper', 160: 'wheel' };
type Kind = 'empty' | 'magnet' | 'motor' | 'bumper' | 'wheel';

/** Milliseconds: the brain restarts its ports, and its gyro finds its rest. */
const restartTime = 3000;
/**
 * Only the starting value: a robot copies it into its own `gyroTime`, which `CAL_GYRO` reads, so
 * one robot can be given another time.
 */
const gyroTime = 1200;
/** Degrees a second for each unit of a motor's velocity; 33 units are full speed. */
const motorSpeed = 12;
/**
 * A whole turn of 360 degrees is 160 mm, so `DRIVE_FOR` with 720 degrees goes 320 mm.
 */
const mmPerWheelDegree = 160 / 360;

/**
 * One port with whatever is plugged into it. A new configuration changes only the kind and the
 * flags, so position, velocity and timeout outlive it.
 */
class KitPort extends Shaft {
  kind: Kind = 'empty';
  flags = 0;
  /**
   * Used by `SPIN_FOR` and `SPIN_TO`, whose lines bring no velocity of their own; 17 makes 204
   * degrees a second.
   */
  velocity = 17;
  /**
   * Milliseconds, and 0 means no limit. It cuts short only moves that have a distance.
   */
  timeout = 0;
  /** Positive is green. */
  light = 0;
  isHolding = false;
  isPressed = false;
  /**
   * Keeps a short press until the next status, even if the bumper is let go before that.
   */
  wasPressed = false;
  /**
   * Counts moves from 0 to 127 and then starts again, which leaves the highest bit free for
   * `portSlots`.
   */
  begun = 0;

  /**
   * With a distance, its sign alone gives the direction: velocity -17 and 90 degrees turn forwards
   * at 204 degrees a second, for about 441 ms. A distance of 0 is over at once but still counts as
   * a move.
   */
  spin(velocity: number, degrees?: number): void {
    const speed = (degrees === undefined ? velocity : Math.sign(degrees) * Math.abs(velocity)) * motorSpeed;
    // A timeout of 0 has to become undefined here, as `go` would take a limit of 0 literally and
    // end the move where it began.
    this.go(speed, degrees, degrees !== undefined && this.timeout > 0 ? this.timeout : undefined);
    this.begun = (this.begun + 1) % 128;
  }
}

/** What a line needs, how many numbers it takes (the port not counted), and its work. */
type Line = [
  needs: Kind | 'brain',
  args: number,
  run: (robot: Pello, port: KitPort, a: number, b: number) => void,
];

/**
 * Nobody could see these. The page repeats the speeds in each move. The robot is so light that it stands at once, and nothing is too
 * heavy for it.
 */
export const unseen = ['SET_VELOCITY', 'SET_TURNRATE', 'SET_MOTOR_BRAKE', 'SET_ILIMIT'];
const noted: Line[2] = () => {};
const wheels = (args: number, motion: (a: number, b: number, robot: Pello) => Motion): Line => [
  'wheel',
  args,
  (robot, _, a, b) => robot.begin(motion(a, b, robot)),
];
/**
 * The angle gives the direction and the velocity only the pace: -90 at 50 becomes a turn of -100
 * with 90 left.
 */
const turnBy = (angle: number, velocity: number): Motion => ({
  drive: 0,
  turn: Math.sign(angle) * Math.abs(velocity) * 2,
  left: Math.abs(angle),
});
/**
 * For lines that only set fields of their port. They take exactly one number after the port, even
 * where `change` ignores it, as for the magnet.
 */
const onPort = (needs: Kind, change: (value: number) => Partial<KitPort>): Line => [
  needs,
  1,
  (_, port, value) => Object.assign(port, change(value)),
];

/**
 * `runLine` looks up a line's first word here. `TURN_TO` and `SPIN_TO` become relative moves:
 * position 90 asked for at position 30 spins by 60.
 */
const lines: Record<string, Line> = {
  DRIVE: wheels(1, (velocity) => ({ drive: velocity * 2, turn: 0 })),
  DRIVE_FOR: wheels(2, (degrees, velocity) => ({
    drive: Math.sign(degrees) * Math.abs(velocity) * 2,
    turn: 0,
    left: Math.abs(degrees) * mmPerWheelDegree,
  })),
  DRIVE_UNTIL: wheels(2, (event, velocity) => ({
    drive: velocity * 2,
    turn: 0,
    until: event === 1 ? 'crash' : 'object',
  })),
  TURN: wheels(1, (velocity) => ({ drive: 0, turn: velocity * 2 })),
  TURN_FOR: wheels(2, turnBy),
  TURN_TO: wheels(2, (target, velocity, robot) => turnBy(target - robot.heading, velocity)),
  DRIVE_STOP: ['brain', 1, (robot) => robot.body.stop()],
  CAL_GYRO: ['brain', 0, (robot) => robot.begin({ drive: 0, turn: 0, timeLeft: robot.gyroTime })],
  SET_HEADING: ['brain', 1, (robot, _, degrees) => (robot.zeroHeading += robot.heading - degrees)],
  SET_VELOCITY: ['brain', 1, noted],
  SET_TURNRATE: ['brain', 1, noted],
  SET_TIMEOUT: ['brain', 1, (robot, _, ms) => (robot.body.timeout = ms)],
  SET_SENSOR_LED: ['brain', 1, (robot, _, power) => (robot.eyeLight = power)],
  SET_SENSOR_PROX: [
    'brain',
    1,
    (robot, _, range) => (robot.body.sight = range ? eyeRange.far : eyeRange.near),
  ],
  END: ['brain', 0, (robot) => robot.rest()],
  SPIN: ['motor', 1, (_, port, velocity) => port.spin(velocity)],
  SPIN_FOR: ['motor', 1, (_, port, degrees) => port.spin(port.velocity, degrees)],
  SPIN_TO: ['motor', 1, (_, port, position) => port.spin(port.velocity, position - port.position)],
  STOP_MOTOR: ['motor', 1, (_, port) => port.stop()],
  SET_MOTOR_POS: ['motor', 1, (_, port, position) => port.stop(position)],
  SET_MOTOR_VEL: onPort('motor', (velocity) => ({ velocity })),
  SET_MOTOR_TIMEOUT: onPort('motor', (timeout) => ({ timeout })),
  SET_MOTOR_BRAKE: ['motor', 1, noted],
  SET_ILIMIT: ['motor', 1, noted],
  MAG_BOOST: onPort('magnet', () => ({ isHolding: true })),
  MAG_DROP: onPort('magnet', () => ({ isHolding: false })),
  SET_SWITCH_LED: onPort('bumper', (light) => ({ light })),
};

/**
 * Moves the byte's top bit to the sign of a 32-bit number and back: 200 becomes -56, and 100 stays
 * 100.
 */
const signed = (byte = 0) => (byte << 24) >> 24;

/** How far forward and to the right the sticks say, for each layout. */
const mixers: Record<
  number,
  (leftX: number, leftY: number, rightX: number, rightY: number) => [number, number]
> = {
  // One stick for each side: left 100 and right 50 give 75 forward and 25 to the right.
  1: (_, left, __, right) => [(left + right) / 2, (left - right) / 2],
  2: (x, y) => [y, x],
  3: (_, __, x, y) => [y, x],
  4: (_, y, x) => [y, x],
  5: (x, _, __, y) => [y, x],
};

/**
 * Adds ports, a gamepad and port lines to the floor robot. Lines that the page binds to buttons
 * are run by the same `runLine` as others, and so can be refused in the same way.
 */
export class Pello extends Dibbit {
  protected override readonly productType = 49;
  readonly ports = Array.from({ length: 4 }, () => new KitPort());
  gyroTime = gyroTime;
  /** The gamepad's newest state: left X and Y, right X and Y. */
  sticks = [0, 0, 0, 0];
  private buttons = 0;
  private layout = 1;
  /**
   * The key is the button and its new state: "2 1" is the line for button 2 going down, "2 0" for
   * letting it go.
   */
  private readonly bound = new Map<string, string>();
  /**
   * So far back that a brain which was never configured counts as awake.
   */
  private configuredAt = Number.NEGATIVE_INFINITY;

  pressBumper(isPressed = true): void {
    for (const port of this.ports.filter(({ kind }) => kind === 'bumper')) {
      port.isPressed = isPressed;
      // Letting go must not wipe out a press that no status has told of yet.
      port.wasPressed ||= isPressed;
    }
    this.sendStatus();
  }

  override rest(): void {
    super.rest();
    for (const port of this.ports) port.stop();
  }

  /**
   * Ports forget their kinds, so lines for motors, magnets and bumpers are refused until the page
   * configures them again. Bound lines and the layout stay.
   */
  override connected(report: (bytes: Uint8Array) => void): void {
    for (const port of this.ports) Object.assign(port, { kind: 'empty', begun: 0, light: 0 });
    this.buttons = 0;
    super.connected(report);
  }

  override receive(message: Uint8Array): void {
    // The stream of sticks gets no answers.
    if (message[0] === 0xa1) this.takeGamepad(message.subarray(2));
    else super.receive(message);
  }

  /**
   * Answers 0x76 for what it took and 0xff for a port or kind that does not exist; commands it
   * does not know go to the floor robot.
   */
  protected override obey(command: number, args: Uint8Array): number {
    const [first = 0, second = 0, third = 0] = args;
    if (command === 0x51) {
      const [port, kind] = [this.ports[first], kinds[second]];
      if (!port || !kind) return 0xff;
      Object.assign(port, { kind, flags: third });
      // One time for the whole brain: configuring a single port makes work on the others wait as
      // well.
      this.configuredAt = Date.now();
      this.note(`(port ${first + 1} ${kind})`);
    } else if (command === 0xa0)
      this.bound.set(`${first} ${second}`, new TextDecoder().decode(args.subarray(2)));
    else if (command === 0xa2) this.note('(gamepad saved)');
    else if (command === 0xa3) this.layout = first;
    else {
      if (command === 0x22) for (const port of this.ports) port.stop();
      return super.obey(command, args);
    }
    return 0x76;
  }

  private takeGamepad(args: Uint8Array): void {
    const [leftX = 0, leftY = 0, rightX = 0, rightY = 0] = [...args].map((byte) => signed(byte));
    this.sticks = [leftX, leftY, rightX, rightY];
    // A layout that is not in the table gives no numbers, and both fall back to 0, which stops the
    // body.
    const [drive = 0, turn = 0] = mixers[this.layout]?.(leftX, leftY, rightX, rightY) ?? [];
    if (this.has('wheel') && (drive || turn)) this.body.start({ drive, turn: turn / 2 });
    else this.body.stop();
    const buttons = args[4] ?? 0;
    // The exclusive or leaves the bits that differ: 0101 after 0001 leaves 0100, so only button 2
    // has changed.
    const changed = [0, 1, 2, 3].filter((button) => (buttons ^ this.buttons) & (1 << button));
    this.buttons = buttons;
    // What is let go comes first: its line would undo that of the button which goes down with it.
    for (const isDown of [0, 1]) {
      for (const button of changed.filter((each) => ((buttons >> each) & 1) === isDown)) {
        const line = this.bound.get(`${button} ${isDown}`) ?? 'NONE';
        if (line !== 'NONE') this.runLine(line);
      }
    }
  }

  private has(kind: Kind): boolean {
    return this.ports.some((port) => port.kind === kind);
  }

  /**
   * Takes a line or refuses it, and notes which. An unknown word has no count, which equals no
   * length, so it is refused too.
   */
  protected override runLine(line: string): boolean {
    const [word = '', ...texts] = line.split(' ');
    const [needs, count, run] = lines[word] ?? [];
    const numbers = texts.map(Number);
    const isOfPort = needs !== 'brain' && needs !== 'wheel';
    // A port's line spends its first number on the port, counted from 0. The others get the first
    // port merely as a filler, since `run` expects one.
    const port = this.ports[isOfPort ? (numbers.shift() ?? -1) : 0];
    const isWheel = word === 'SET_MOTOR_BRAKE' && port?.kind === 'wheel';
    const isThere = isOfPort ? port?.kind === needs || isWheel : needs === 'brain' || this.has('wheel');
    // What stops the robot is obeyed even while the ports restart.
    const isAwake = Date.now() - this.configuredAt >= restartTime || /STOP|END/.test(word);
    const isTaken =
      isThere && isAwake && count === numbers.length && texts.every((text) => /^-?\d+$/.test(text));
    this.note(isTaken ? line : `(refused) ${line}`);
    if (isTaken && port) run?.(this, port, numbers[0] ?? 0, numbers[1] ?? 0);
    return isTaken;
  }

  /**
   * The highest bit says that the move is over: the third move is 3 under way and 131 afterwards.
   * The count tells a new move from the one before.
   */
  protected override portSlots(): number[] {
    return this.ports.map(({ begun, isUnderWay }) => begun | (isUnderWay ? 0 : 0x80));
  }

  protected override sendStatus(): void {
    this.ports.forEach((port, index) => {
      const { kind, speed, isPressed, wasPressed } = port;
      if (kind === 'empty') return;
      const type = Number(Object.keys(kinds).find((id) => kinds[Number(id)] === kind));
      // A bumper that is held down since the last status gives 1 + 4 + 8 = 13.
      const flags = (speed ? 2 : 1) | (wasPressed ? 4 : 0) | (isPressed ? 8 : 0);
      const at = Math.round(port.position);
      // Cleared once read, so one press shows in a single status.
      port.wasPressed = false;
      this.send([
        5,
        index,
        type,
        flags,
        at,
        at >> 8,
        at >> 16,
        at >> 24,
        (3 * speed) / motorSpeed,
        speed ? 25 : 0,
      ]);
    });
    super.sendStatus();
  }
}

export type DemoPello = DemoRobot & Pello;

export function installDemoPello(page: { navigator: object }, options: DemoRobotOptions = {}): DemoPello {
  // The options come after the name, so a test can give its own.
  const robot = new (overBluetooth(Pello))({ name: 'Pello Demo', ...options });
  return putInPlace(page, robot as DemoPello);
}
