/**
 * The robot around a stand-in controller: what Python programs ask of its library happens on a mat, or above it, and takes its
 * time. `rover.py` is the program's side. What has no row here does nothing, and is answered with a sample.
 */
import { waitms } from '@pelmora/basics';
import { Body, demoMat, type Motion } from '../robots/body';
import { Shaft } from '../robots/shaft';

type Value = string | number | boolean;

export interface LibraryCall {
  /** Such as "Motor.spin". */
  title: string;
  /** How its object was made: "Motor(Ports.PORT8, False)". */
  device: string;
  values: Value[];
  keywords: Record<string, Value>;
}

/** A list holds what the camera sees. */
export type Answer = Value | Record<string, Value>[] | undefined;

/** The calls that ask to hear of what has just happened, and whether the robot still does something. */
export interface News {
  events: string[];
  isBusy: boolean;
  /** Of several functions that wait for such an event, only this one hears of it. They are counted round. */
  turn?: number;
}

/** At full speed, each second. */
const motorDegrees = 600;
const climbHeight = 600;
/** Degrees to each side. */
const cameraSight = 35;
/** Milliseconds. */
const pressTime = 300;
const soundTime = 1500;
/** What the camera finds on the mat, in the order of the mat's blocks. */
const things = ['SPORTS_BALL', 'ORANGE_BARREL', 'BLUE_BARREL'];
const switches = ['Bumper', 'Limit'];
const buttons = ['Button', 'Brain.Button', 'Controller.Button', 'Touchled', 'Screen', 'Brain.Lcd'];

/** Who takes a command, where several devices know one of that name. */
const groups: Record<string, string> = {
  ...{ DriveTrain: 'wheels', SmartDrive: 'wheels', Robot: 'wheels', Drone: 'wheels' },
  ...{ Motor: 'motor', MotorGroup: 'motor', MotorKesh: 'motor' },
  ...{ 'Brain.Lcd': 'screen', Screen: 'screen' },
};

/** What a call says, as its row needs it. */
const read = ({ title, device, values, keywords }: LibraryCall) => {
  const given = [...values, ...Object.values(keywords)];
  const numbers = given.filter((value) => typeof value === 'number');
  const { precision } = keywords;
  const factor = given.includes('INCHES') ? 25.4 : given.includes('TURNS') ? 360 : 1;
  return {
    title,
    device,
    given,
    numbers,
    owner: title.replace(/\.\w+$/, ''),
    sign: given.some((value) => ['REVERSE', 'LEFT', 'DOWN'].includes(String(value))) ? -1 : 1,
    /** The first number in millimetres or degrees. */
    amount: (numbers[0] ?? 0) * factor,
    factor,
    text: values
      .map((value) =>
        typeof value === 'number' && typeof precision === 'number' ? value.toFixed(precision) : value,
      )
      .join(' '),
  };
};

/** A promise settles when the robot has got there. */
type Row = (rover: Rover, call: ReturnType<typeof read>) => Answer | Promise<void>;

const turnTo: Row = (rover, { amount }) => rover.turnTo(amount);
const heading: Row = (rover) => ((rover.heading % 360) + 360) % 360;
const rotation: Row = (rover) => rover.heading;
const setHeading: Row = (rover, { amount }) => {
  rover.zeroHeading = rover.body.heading - amount;
};
const room: Row = (rover, { factor }) => rover.body.room / rover.scale / factor;
const isNear: Row = ({ body }) => body.seen !== null;
const isMoving: Row = ({ isBusy }) => isBusy;
const isStill: Row = ({ isBusy }) => !isBusy;
const yes: Row = () => true;
const battery: Row = ({ brain }) => brain?.battery;
const seconds: Row = (rover, { given }) =>
  (Date.now() - rover.timerBegan) / (given.includes('MSEC') ? 1 : 1000);
const resetTimer: Row = (rover) => {
  rover.timerBegan = Date.now();
};
const setSpeed =
  (of: 'drive' | 'turn' | 'climb'): Row =>
  (rover, { numbers: [percent = 50] }) => {
    rover.speeds[of] = percent;
  };
const sound: Row = (rover) => {
  rover.soundUntil = Date.now() + soundTime;
};
const showFace: Row = (rover, { given }) => {
  rover.face = String(given[0]).toLowerCase();
};
const spin =
  (way?: (position: number, call: ReturnType<typeof read>) => number): Row =>
  (rover, call) => {
    const motor = rover.motorOf(call.device);
    const degrees = way?.(motor.position, call);
    const speed = (Math.sign(degrees ?? call.sign) * motorDegrees * motor.percent) / 100;
    motor.go(speed, degrees);
    return degrees === undefined ? undefined : rover.until(() => motor.speed === 0);
  };

const rows: Record<string, Row> = {
  'wheels.drive': (rover, { sign }) => void rover.move({ drive: sign * rover.speeds.drive }),
  'wheels.drive_for': (rover, { sign, amount }) => rover.move({ drive: sign * rover.speeds.drive }, amount),
  'wheels.move_at': (rover, { amount }) => void rover.move({ drive: rover.speeds.drive, slide: amount }),
  'wheels.move_for': (rover, { owner, numbers: [first = 0, second = 0], factor }) => {
    const [distance, slide] = owner === 'Drone' ? [second * factor, first] : [first, second];
    return rover.move({ drive: Math.sign(distance) * rover.speeds.drive, slide }, Math.abs(distance));
  },
  'wheels.move_with_vectors': (rover, { owner, numbers: [ahead = 0, right = 0, third = 0, fourth = 0] }) => {
    const [up, turn] = owner === 'Drone' ? [third, fourth] : [0, third];
    if (up) rover.height.go((up * climbHeight) / 100);
    else rover.height.stop();
    const slide = (Math.atan2(right, ahead) * 180) / Math.PI;
    if (ahead || right || turn)
      void rover.move({ drive: Math.min(100, Math.hypot(ahead, right)), turn, slide });
    else rover.body.stop();
  },
  // Counted from where the program began: to the right, ahead and up.
  'wheels.move_to': async (rover, { numbers: [right = 0, ahead = 0, up = 0], factor }) => {
    const { body, scale } = rover;
    const x = body.home.x + right * factor * scale - body.x;
    const y = body.home.y - ahead * factor * scale - body.y;
    const slide = (Math.atan2(x, -y) * 180) / Math.PI - body.heading;
    const flown = rover.move({ drive: rover.speeds.drive, slide }, Math.hypot(x, y) / scale);
    await Promise.all([flown, rover.climbTo(up * factor)]);
  },
  'wheels.turn': (rover, { sign }) => void rover.move({ turn: sign * rover.speeds.turn }),
  'wheels.turn_for': (rover, { sign, amount }) => rover.turnBy(sign * amount),
  'wheels.turn_to': turnTo,
  'wheels.turn_to_heading': turnTo,
  'wheels.turn_to_rotation': (rover, { amount }) => rover.turnBy(amount - rover.heading),
  'wheels.stop': (rover) => void rover.halt(),
  'wheels.stop_all_movement': (rover) => void rover.halt(),
  'wheels.hover': (rover) => void rover.halt(),
  'wheels.take_off': (rover, { amount }) => rover.climbTo(amount || 500),
  'wheels.land': (rover) => {
    rover.body.stop();
    return rover.climbTo(0);
  },
  'wheels.climb': (rover, { sign }) => void rover.climbTo(sign > 0 ? 2000 : 0),
  'wheels.climb_for': (rover, { sign, amount }) => rover.climbTo(rover.height.position + sign * amount),
  'wheels.climb_to': (rover, { amount }) => rover.climbTo(amount),
  set_drive_velocity: setSpeed('drive'),
  set_move_velocity: setSpeed('drive'),
  set_turn_velocity: setSpeed('turn'),
  set_climb_velocity: setSpeed('climb'),

  'motor.spin': spin(),
  'motor.spin_for': spin((_, { sign, amount }) => sign * amount),
  'motor.spin_to_position': spin((position, { amount }) => amount - position),
  'motor.stop': (rover, { device }) => void rover.motorOf(device).stop(),
  'motor.set_position': (rover, { device, amount }) => void rover.motorOf(device).stop(amount),
  'motor.set_velocity': (rover, { device, numbers: [percent = 50] }) => {
    rover.motorOf(device).percent = percent;
  },
  'motor.position': (rover, { device, factor }) => rover.motorOf(device).position / factor,
  'motor.is_spinning': (rover, { device }) => rover.motorOf(device).speed !== 0,
  'motor.is_done': (rover, { device }) => rover.motorOf(device).speed === 0,

  'screen.print': ({ screen }, { text }) => {
    screen.push((screen.pop() ?? '') + text);
  },
  'screen.next_row': ({ screen }) => void screen.push(''),
  'screen.clear_screen': ({ screen }) => void screen.splice(0),
  'screen.clear_row': ({ screen }) => void screen.pop(),

  heading,
  rotation,
  get_heading: heading,
  get_yaw: heading,
  get_rotation: rotation,
  set_heading: setHeading,
  set_rotation: setHeading,
  reset_heading: setHeading,
  reset_rotation: setHeading,
  object_distance: room,
  distance: room,
  get_distance: room,
  is_object_detected: isNear,
  found_object: isNear,
  is_near_object: isNear,
  color: ({ body }) => `Color.${(body.seen?.color ?? 'none').toUpperCase()}`,
  detects: ({ body }, { given }) => given.includes(`Color.${body.seen?.color.toUpperCase()}`),
  pressing: (rover, { owner }) =>
    switches.includes(owner) ? rover.body.isTouching || rover.isBumped : rover.isPressed,
  is_done: isStill,
  is_stopped: isStill,
  is_moving: isMoving,
  is_move_active: isMoving,
  is_turn_active: isMoving,
  // A stick that nobody holds.
  position: () => 0,
  get_name: ({ brain }) => brain?.settings.robotname,
  get_battery_level: battery,
  capacity: battery,
  is_enabled: yes,
  is_driver_control: yes,
  time: seconds,
  // Programs begin their random numbers with these.
  system: () => Math.round(performance.now()),
  system_high_res: () => Math.round(performance.now() * 1000),
  reset: resetTimer,
  clear: resetTimer,
  'Timer.event': (rover, { numbers: [wait = 0] }) => void setTimeout(() => rover.tell(['Timer.event']), wait),
  'Led.on': (rover, { given }) => {
    rover.light = String(given.at(-1)).toLowerCase();
  },
  'Led.off': (rover) => {
    rover.light = '';
  },
  'Emoji.show': showFace,
  'Emoji.act': showFace,
  play: sound,
  play_file: sound,
  play_note: sound,
  play_sound: sound,

  get_data: (rover, { given }) => {
    const place = rover.placeOf(things.indexOf(String(given[0])));
    const exists = place !== undefined && Math.abs(place.bearing) < cameraSight;
    const size = exists ? Math.round(8000 / (place.distance + 40)) : 0;
    const bearing = exists ? place.bearing : 0;
    const sight = { exists, bearing, id: 0, angle: 0, width: size, height: size };
    return [{ ...sight, centerX: 160 + 4 * bearing, centerY: 120, originX: 160, originY: 120 }];
  },
  has_ball: (rover) => rover.holds(0),
  has_orange_barrel: (rover) => rover.holds(1),
  has_blue_barrel: (rover) => rover.holds(2),
  has_barrel: (rover) => rover.holds(1) || rover.holds(2),
  kick: (rover) => void rover.kick(),
  // There is no other robot on the desk, and its message never comes: until Stop.
  receive: () => new Promise(() => {}),
};

class Motor extends Shaft {
  percent = 50;
}

export class Rover {
  readonly body: Body;
  readonly height = new Shaft();
  /** By the port that they are on. */
  readonly motors = new Map<string, Motor>();
  readonly screen: string[] = [];
  speeds = { drive: 50, turn: 50, climb: 50 };
  zeroHeading = 0;
  timerBegan = 0;
  soundUntil = 0;
  /** The colour in which it shines, and its face, where it has one. */
  light = '';
  face = 'happy';
  isPressed = false;
  presses = 0;
  isBumped = false;
  /** The program that runs hears its news here. */
  onNews?: (news: News) => void;
  private wasBusy = false;
  private watch?: ReturnType<typeof setInterval>;

  /** Large robots have a large field, which looks as the small ones' mat does: `scale` of its millimetres are one of theirs. */
  constructor(
    readonly scale = 1,
    readonly brain?: { settings: Record<string, string>; battery: number },
  ) {
    this.body = new Body({ ...demoMat, blocks: demoMat.blocks.map((each) => ({ ...each })) }, (event) => {
      if (event === 'crash') this.tell([...switches.map((each) => `${each}.pressed`), 'Inertial.crashed']);
    });
  }

  get heading(): number {
    this.body.advance();
    return this.body.heading - this.zeroHeading;
  }

  get isBusy(): boolean {
    this.body.advance();
    return (
      this.body.motion !== null || [this.height, ...this.motors.values()].some(({ speed }) => speed !== 0)
    );
  }

  tell(events: string[], turn?: number): void {
    this.wasBusy = this.isBusy;
    this.onNews?.({ events, isBusy: this.wasBusy, ...(turn !== undefined && { turn }) });
  }

  /** A program begins: somebody has put the robot back, and nothing of the last one is left. */
  begin(): void {
    this.rest();
    this.body.goHome();
    for (const [at, thing] of this.body.mat.blocks.entries()) Object.assign(thing, demoMat.blocks[at]);
    this.zeroHeading = this.body.heading;
    this.motors.clear();
    this.presses = 0;
    this.screen.length = 0;
    Object.assign(this, { speeds: { drive: 50, turn: 50, climb: 50 }, light: '', face: 'happy' });
    this.timerBegan = Date.now();
    this.watch = setInterval(() => this.isBusy !== this.wasBusy && this.tell([]), 50);
  }

  /** Its program is over. A drone lands. */
  rest(): void {
    clearInterval(this.watch);
    this.onNews = undefined;
    this.body.stop();
    for (const motor of this.motors.values()) motor.stop();
    void this.climbTo(0);
  }

  halt(): void {
    this.body.stop();
    this.height.stop();
  }

  motorOf(device: string): Motor {
    const port = /PORT_?(\w+)/.exec(device)?.[1] ?? '';
    const motor = this.motors.get(port) ?? new Motor();
    this.motors.set(port, motor);
    return motor;
  }

  /** Settles when that is so, or the program over. */
  async until(isSo: () => boolean): Promise<void> {
    const { onNews } = this;
    while (!isSo() && this.onNews === onNews) await waitms(15);
  }

  move(motion: Partial<Motion>, distance?: number): Promise<void> {
    const left = distance === undefined ? undefined : distance * this.scale;
    const begun: Motion = { drive: 0, turn: 0, left, ...motion };
    this.body.start(begun);
    return this.until(() => {
      this.body.advance();
      return this.body.motion !== begun;
    });
  }

  turnBy(angle: number): Promise<void> {
    return this.move({ turn: Math.sign(angle) * this.speeds.turn, left: Math.abs(angle) });
  }

  /** The shorter way. */
  turnTo(heading: number): Promise<void> {
    return this.turnBy(((((heading - this.heading) % 360) + 540) % 360) - 180);
  }

  climbTo(height: number): Promise<void> {
    const way = Math.max(0, height) - this.height.position;
    this.height.go((Math.sign(way) * climbHeight * this.speeds.climb) / 100, way);
    return this.until(() => this.height.speed === 0);
  }

  /** A thing on the mat, as the robot sees it. */
  placeOf(thing: number) {
    this.body.advance();
    const block = this.body.mat.blocks[thing];
    return block && this.body.whereIs(block);
  }

  holds(thing: number): boolean {
    const { distance, bearing } = this.placeOf(thing)!;
    return distance < 10 && Math.abs(bearing) < cameraSight;
  }

  /** What it holds flies off. */
  kick(): void {
    const radians = (this.body.heading * Math.PI) / 180;
    const { width, height, blocks } = this.body.mat;
    for (const [at, thing] of blocks.entries()) {
      if (!this.holds(at)) continue;
      thing.x = Math.min(Math.max(thing.x + 200 * Math.sin(radians), 25), width - 25);
      thing.y = Math.min(Math.max(thing.y - 200 * Math.cos(radians), 25), height - 25);
    }
  }

  bump(): void {
    this.isBumped = true;
    setTimeout(() => (this.isBumped = false), pressTime);
    this.body.event('crash');
  }

  /** The button that the program listens to. Where it listens to several, each press is the next one's. */
  press(): void {
    const turn = this.presses++;
    this.isPressed = true;
    this.tell(
      buttons.map((each) => `${each}.pressed`),
      turn,
    );
    setTimeout(() => {
      this.isPressed = false;
      this.tell(
        buttons.map((each) => `${each}.released`),
        turn,
      );
    }, pressTime);
  }

  /** A command that reaches the camera robot while no program of its own runs. Settles when it has got there. */
  async live(line: string): Promise<void> {
    const [word, ...texts] = line.split(' ');
    const [first = 0, second = 0, , drive = 0] = texts.map(Number);
    if (word === 'CMD_BLE_PROG_START') this.begin();
    if (word === 'CMD_BLE_PROG_STOP') this.rest();
    if (word === 'CMD_MOTOR_STOP_ALL') this.halt();
    if (word === 'CMD_DRIVE') return this.move({ drive: second, slide: first });
    if (word === 'CMD_DRIVE_FOR') {
      return this.move({ drive: Math.sign(first) * drive, slide: second }, Math.abs(first));
    }
    if (word === 'CMD_TURN') return this.move({ turn: first });
    this.speeds.turn = second || this.speeds.turn;
    if (word === 'CMD_TURN_FOR') return this.turnBy(first);
    if (word === 'CMD_TURN_TO') return this.turnTo(first);
  }

  /** Answers when the robot has done what the call waits for. */
  async ask(call: LibraryCall): Promise<Answer> {
    const [, owner = '', name = ''] = /^(.+)\.(\w+)$/.exec(call.title) ?? [];
    const row = rows[`${groups[owner]}.${name}`] ?? rows[call.title] ?? rows[name];
    const answer = row?.(this, read(call));
    const goesOn = call.keywords.wait === false || call.values.at(-1) === false;
    if (answer instanceof Promise && !goesOn) await answer;
    if (this.isBusy !== this.wasBusy) this.tell([]);
    return answer instanceof Promise ? undefined : answer;
  }
}
