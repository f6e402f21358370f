/**
 * The robot around a stand-in controller: what Python programs ask of its library happens on a mat, or above it, and takes its
 * time. `rover.py` is the program's side, and `roverCalls.ts` knows what each call means.
 */
import { waitms } from '@pelmora/basics';
import { Body, demoMat, type Motion } from '../robots/body';
import { Shaft } from '../robots/shaft';
import { Light } from './light';
import { type Lack, perform, wallTag } from './roverCalls';
import { LittleScreen } from './screen';

type Value = string | number | boolean;

export interface LibraryCall {
  /** Such as "Motor.spin". */
  title: string;
  /** How its object was made: "Motor(Ports.PORT8, False)". */
  device: string;
  values: Value[];
  keywords: Record<string, Value>;
  /** The milliseconds that the program itself has let pass since the last answer. */
  pause?: number;
}

/** What the camera sees, by the names of the library. */
type Thing = Record<string, Value | string[]>;
export type Answer = Value | Thing | Thing[] | undefined;

/** The calls that ask to hear of what has just happened, and whether the robot still does something. */
export interface News {
  events: string[];
  isBusy: boolean;
  /** Of several functions that wait for such an event, only this one hears of it. They are counted round. */
  turn?: number;
}

/** At full speed, each second. */
const climbHeight = 600;
/** Degrees to each side. */
const cameraSight = 35;
/** Milliseconds. */
const pressTime = 300;
/** What a program asks within so many milliseconds, a robot answers as of one moment. */
const sameMoment = 10;
/** How programs ask for what the camera finds on the mat, in the order of the mat's blocks, and for any of it. */
const thingKinds = ['SPORTS_BALL', 'ORANGE_BARREL', 'BLUE_BARREL'];
const anyThing = 'AiVision.ALL_AIOBJS';
const anyTag = ['ALL_TAGS', 'AiVision.ALL_TAGS'];
const buttons = ['Button', 'Brain.Button', 'Controller.Button', 'Touchled', 'Screen', 'Brain.Lcd'];

/** "8", "A", or "8A" on an expander. */
const portOf = (device: string) =>
  `${/PORT_?(\d+)/.exec(device)?.[1] ?? ''}${/Triport\.(\w)\b/.exec(device)?.[1]?.toUpperCase() ?? ''}`;

/** Something that the camera sees. */
export type Sight = Rover['sights'][number];

class Motor extends Shaft {
  percent = 50;
  timeout = Number.POSITIVE_INFINITY;
  stopping = 'BRAKE';

  halt(): void {
    if (this.stopping === 'COAST') this.coast();
    else this.stop();
  }
}

/** What a program changes, as it finds it. */
class Start {
  speeds = { drive: 50, turn: 50, climb: 50 };
  /** A move that has an end is given up after so many milliseconds. */
  timeout = Number.POSITIVE_INFINITY;
  stopping = 'BRAKE';
  /** How briskly it moves. */
  pace = 1;
  /** It goes ahead as whoever steers it looks, and not as it looks itself. */
  isSteeredFromOutside = false;
  /** By the port that they are on. */
  readonly motors = new Map<string, Motor>();
  readonly screen = new LittleScreen();
  /** By their names, or by the port that they are on. */
  readonly lights = new Map<string, Light>();
  /** How bright its colour sensor makes what it looks at, in percent. */
  eyeLight = 0;
  face = 'happy';
  /** How many degrees to the right its eyes look. */
  gaze = 0;
  headset = { volume: 50, isMuted: false };
  /** What the program counts its start as, in its own millimetres. */
  readonly origin = { x: 0, y: 0, z: 0 };
  /** What it counts the middle of the field as. */
  readonly middle = { x: 0, y: 0 };
  /** It stands still until then, and finds out what straight ahead is. */
  calibratedAt = 0;
  /** How much light has to come back from an object, in percent. */
  threshold = 50;
  /** The height that a drone never passes. */
  ceiling = 2000;
  /** A drone was told to fly on while it stood on the ground. */
  isKeptDown = false;
  /** What the program has asked for in vain. */
  readonly lacks = new Set<Lack>();
  presses = 0;
  /** The times at which the program wants to hear of its timer. */
  alarms = 0;
}

export class Rover extends Start {
  readonly body: Body;
  readonly height = new Shaft();
  zeroHeading = 0;
  timerBegan = 0;
  soundUntil = 0;
  /** The handheld controller shakes. */
  rumblesUntil = 0;
  isPressed = false;
  isBumped = false;
  /** The program that runs hears its news here. */
  onNews?: (news: News) => void;
  /** What a drone does while it rises or sinks. */
  private aim: 'takingOff' | 'flying' | 'landing' = 'landing';
  private noticed: string[] = [];
  private wasBusy = false;
  /** What its program has asked for last, if that was a picture: where it looked then, and what it was doing. */
  private picture?: { heading: number; motion: Motion | null };
  private watch?: ReturnType<typeof setInterval>;

  /** Large robots have a large field, which looks as the small ones' mat does: `scale` of its millimetres are one of theirs. */
  constructor(
    readonly scale = 1,
    readonly brain?: { settings: Record<string, string>; battery: number; print?(text: string): void },
  ) {
    super();
    this.body = new Body({ ...demoMat, blocks: demoMat.blocks.map((each) => ({ ...each })) }, (event) => {
      if (event === 'crash') this.notice('Inertial.crashed');
    });
  }

  get heading(): number {
    return this.body.heading - this.zeroHeading;
  }

  takePicture(): void {
    this.picture = { heading: this.heading, motion: this.body.motion };
  }

  /**
   * A program that turns to what it sees asks for a picture, and at once for the heading. On a robot both are of one moment. Here the
   * second question may be long on its way, while the robot turns on.
   */
  headingAfter(pause: number): number {
    const { picture, heading, body } = this;
    return picture?.motion === body.motion && pause < sameMoment ? picture.heading : heading;
  }

  get isBusy(): boolean {
    return (
      this.body.motion !== null || [this.height, ...this.motors.values()].some(({ speed }) => speed !== 0)
    );
  }

  tell(events: string[], turn?: number): void {
    this.wasBusy = this.isBusy;
    this.onNews?.({ events, isBusy: this.wasBusy, ...(turn !== undefined && { turn }) });
  }

  /** Somebody has put the robot back, and nothing is left of the last program. */
  reset(): void {
    this.rest();
    this.body.goHome();
    this.height.stop(0);
    for (const [at, thing] of this.body.mat.blocks.entries()) Object.assign(thing, demoMat.blocks[at]);
    this.zeroHeading = this.body.heading;
    Object.assign(this, new Start());
  }

  /** A program begins. */
  begin(): void {
    this.reset();
    this.timerBegan = Date.now();
    this.noticed = this.senses;
    this.watch = setInterval(() => this.notice(), 50);
  }

  private notice(...events: string[]): void {
    const { noticed, senses } = this;
    this.noticed = senses;
    events.push(...senses.filter((each, at) => each !== noticed[at]).flatMap((each) => each.split(' ')));
    if (events.length > 0 || this.isBusy !== this.wasBusy) this.tell(events);
  }

  /** For each of its senses, the events that told how it is now. */
  private get senses(): string[] {
    return [
      this.isTouching ? 'Bumper.pressed Limit.pressed' : 'Bumper.released Limit.released',
      this.body.seen
        ? 'Optical.object_detected ObjectSensor.object_detected'
        : 'Optical.object_lost ObjectSensor.object_lost',
      `Gyro.changed Inertial.changed Gps.changed ${Math.round(this.heading)}`,
    ];
  }

  get isTouching(): boolean {
    return this.body.isTouching || this.isBumped;
  }

  /** Its program is over. A drone lands. */
  rest(): void {
    clearInterval(this.watch);
    this.onNews = undefined;
    this.body.stop();
    for (const motor of this.motors.values()) motor.stop();
    void this.land();
  }

  halt(): void {
    if (this.stopping === 'COAST') this.body.coast();
    else this.body.stop();
    if (this.flight !== 'landed') this.climb(0);
  }

  /** By the port that it is on, or else by its own name. */
  lightOf(name: string): Light {
    const key = portOf(name) || name;
    const light = this.lights.get(key) ?? new Light();
    this.lights.set(key, light);
    return light;
  }

  motorOf(device: string): Motor {
    const port = portOf(device);
    const motor = this.motors.get(port) ?? new Motor();
    this.motors.set(port, motor);
    return motor;
  }

  /** Settles when that is so, or the program over. */
  async until(isSo: () => boolean): Promise<void> {
    const { onNews } = this;
    while (!isSo() && this.onNews === onNews) await waitms(15);
  }

  /** Once so many milliseconds are over. Each of the functions that wait for the timer has a time of its own. */
  setAlarm(time: number): void {
    const { onNews } = this;
    const turn = this.alarms++;
    setTimeout(() => this.onNews === onNews && this.tell(['Timer.event'], turn), time);
  }

  move(motion: Partial<Motion>, distance?: number): Promise<void> {
    const left = distance === undefined ? undefined : distance * this.scale;
    const begun: Motion = { drive: 0, turn: 0, left, ...motion };
    begun.drive *= this.pace;
    begun.turn *= this.pace;
    if (this.isSteeredFromOutside) begun.slide = (begun.slide ?? 0) - this.body.heading;
    if (begun.left !== undefined) begun.timeLeft = this.timeout;
    this.body.start(begun);
    return this.until(() => this.body.motion !== begun);
  }

  turnBy(angle: number): Promise<void> {
    return this.move({ turn: Math.sign(angle) * this.speeds.turn, left: Math.abs(angle) });
  }

  /** The shorter way. */
  turnTo(heading: number): Promise<void> {
    return this.turnBy(((((heading - this.heading) % 360) + 540) % 360) - 180);
  }

  get flight(): 'landed' | 'takingOff' | 'flying' | 'landing' {
    if (this.height.speed !== 0) return this.aim;
    return this.aim === 'landing' ? 'landed' : 'flying';
  }

  takeOff(height: number): Promise<void> {
    this.aim = 'takingOff';
    return this.climbTo(height);
  }

  land(): Promise<void> {
    this.body.stop();
    this.aim = 'landing';
    return this.climbTo(0, 50);
  }

  climbBy(way: number): Promise<void> {
    this.aim = 'flying';
    return this.climbTo(this.height.position + way);
  }

  /** Until it is told otherwise. */
  climb(percent: number): void {
    this.aim = 'flying';
    if (percent) void this.climbTo(percent > 0 ? this.ceiling : 0, Math.abs(percent));
    else this.height.stop();
  }

  private climbTo(height: number, percent = this.speeds.climb): Promise<void> {
    const way = Math.min(Math.max(0, height), this.ceiling) - this.height.position;
    this.height.go((Math.sign(way) * climbHeight * percent) / 100, way);
    return this.until(() => this.height.speed === 0);
  }

  /** Where it is, as its program counts: so far to the right of its start, ahead of it and above it. */
  get place() {
    const { body, scale, origin, height } = this;
    return {
      x: (body.x - body.home.x) / scale + origin.x,
      y: (body.home.y - body.y) / scale + origin.y,
      z: height.position + origin.z,
    };
  }

  /** As its GPS counts: from the middle of the field. */
  get fieldPlace() {
    const { x, y, mat } = this.body;
    return {
      x: (x - mat.width / 2) / this.scale + this.middle.x,
      y: (mat.height / 2 - y) / this.scale + this.middle.y,
    };
  }

  /** What the camera sees, the largest first. Its picture is 320 dots wide and 240 high. */
  get sights() {
    const { body } = this;
    const things = [
      ...body.mat.blocks.map((block, id) => ({
        ...{
          block,
          id,
          size: 8000,
          kinds: [thingKinds[id]!, anyThing],
          color: block.color.toUpperCase(),
          isHigh: false,
        },
      })),
      {
        block: wallTag,
        id: wallTag.id,
        size: 24_000,
        kinds: [`TAG${wallTag.id}`, ...anyTag],
        color: '',
        isHigh: true,
      },
    ];
    return things
      .map(({ block, size, ...thing }) => ({ ...thing, ...body.whereIs(block), size }))
      .filter(({ bearing }) => Math.abs(bearing) < cameraSight)
      .map(({ id, kinds, color, isHigh, bearing, distance, size }) => {
        const width = Math.round(size / (distance + 40));
        const [centerX, centerY] = [Math.round(160 + 4 * bearing), isHigh ? 75 : 120];
        const [originX, originY] = [centerX, centerY].map((center) =>
          Math.max(0, Math.round(center - width / 2)),
        );
        return {
          ...{ exists: true, id, kinds: [...kinds, 'ALL_VISION'], color, bearing, angle: 0, score: 95 },
          ...{ width, height: width, centerX, centerY, originX: originX!, originY: originY! },
        };
      })
      .sort((one, other) => other.width - one.width);
  }

  /** A thing on the mat, as the robot sees it. */
  placeOf(thing: number) {
    const block = this.body.mat.blocks[thing];
    return block && this.body.whereIs(block);
  }

  holds(thing: number): boolean {
    const { distance, bearing } = this.placeOf(thing)!;
    return distance < 10 && Math.abs(bearing) < cameraSight;
  }

  /** What it holds flies off, so far. */
  kick(way: number): void {
    const radians = (this.body.heading * Math.PI) / 180;
    const { width, height, blocks } = this.body.mat;
    for (const [at, thing] of blocks.entries()) {
      if (!this.holds(at)) continue;
      thing.x = Math.min(Math.max(thing.x + way * Math.sin(radians), 25), width - 25);
      thing.y = Math.min(Math.max(thing.y - way * Math.cos(radians), 25), height - 25);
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
    this.body.advance();
    const { picture } = this;
    const answer = perform(this, call);
    if (this.picture === picture) this.picture = undefined;
    const goesOn = call.keywords.wait === false || call.values.at(-1) === false;
    if (answer instanceof Promise && !goesOn) await answer;
    if (this.isBusy !== this.wasBusy) this.tell([]);
    return answer instanceof Promise ? undefined : answer;
  }
}
