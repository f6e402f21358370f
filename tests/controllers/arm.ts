/**
 * A stand-in for the workcell's arm. Its admin port is a brain's. On its user port it reads the arm's frames on its own
 * account, moves in time, knows its reach, and can refuse, delay, crash, need zeroing or fall silent.
 */
import {
  COMMAND,
  HEADER,
  KEEP_LIGHT,
  MESSAGE,
  MOVE_FLAGS,
  PEN_OFFSET_RESET,
  REACH,
  RESULT,
  STATE,
} from '../../src/HardwareInterface/Wendal/protocol';
import { Brain, type BrainOptions } from './brain';
import { crc16, little, textBytes } from './wire';

export type ArmCommand = keyof typeof COMMAND;
type Result = keyof typeof RESULT;
/** A refusal; the command is lost; its reply is damaged or follows noise; or it comes so many milliseconds late. */
export type ArmTrouble = Result | 'silence' | 'damaged' | 'garbage' | number;

const big = (value: number, width: number) => little(value, width).reverse();
const readBig = (bytes: number[], at: number, width: 2 | 4) =>
  (bytes.slice(at, at + width).reduce((value, byte) => (value << 8) | byte, 0) << (32 - 8 * width)) >>
  (32 - 8 * width);

/** The numbers of the tools. */
const [magnet, pen] = [1, 7];
/** So many millimetres above the table a pen still draws. */
const inkHeight = 1;

/** Degrees that the tool turns each way: yaw, roll, pitch. */
const turnLimits = [170, 90, 90];

function reaches([x = 0, y = 0, z = 0]: number[]): boolean {
  const out = Math.sqrt(x * x + y * y);
  const isBehind = x / out < Math.cos((REACH.baseDegrees * Math.PI) / 180);
  const isFar = out ** 2 + (z - REACH.shoulderHeight) ** 2 > REACH.radius ** 2;
  return z >= 0 && out >= REACH.columnRadius && !isFar && !isBehind;
}

const between = (from: number[], to: number[], share: number) =>
  from.map((at, axis) => at + (to[axis]! - at) * share);

export class StandInArm extends Brain {
  /** Every command but the requests for the status, in order. */
  readonly commands: { name: ArmCommand; payload: number[] }[] = [];
  /** What somebody who watches would tell: "to 120 0 100", "magnet on", "halt". */
  readonly story: string[] = [];
  /** Red, yellow, green, blue, white. */
  lights = [0, 0, 0, 0, 0];
  jointErrors = [0, 0, 0, 0, 0];
  speed = 50;
  tool = magnet;
  /** What the pen has drawn on its sheet since it was put on: from where to where. */
  strokes: [from: number[], to: number[]][] = [];
  /** Degrees. */
  toolAngle = 0;
  penOffset = 0;
  /** Millimetres or degrees a second for each percent of speed. */
  pace = 2;
  isSilent = false;
  readonly state = {
    ...{ controlStop: false, zeroNeeded: false, manual: false, cutShort: false, magnet: false },
    ...{ towerEnabled: true, towerConnected: true, towerPressed: false },
  };
  private resting = [150, 20, 60, 0, 0, 0];
  private move?: { to: number[]; began: number; time: number; timer: ReturnType<typeof setTimeout> };
  private heard: number[] = [];
  private armTroubles: [ArmCommand, ArmTrouble][] = [];

  constructor(options?: BrainOptions) {
    super('Wendal', options);
  }

  /** x, y, z, yaw, roll, pitch. */
  get pose(): number[] {
    const { move, resting } = this;
    return move ? between(resting, move.to, Math.min(1, (Date.now() - move.began) / move.time)) : resting;
  }
  get place(): number[] {
    return this.pose.slice(0, 3).map(Math.round);
  }
  get isMoving(): boolean {
    return this.move !== undefined;
  }
  get hasPen(): boolean {
    return this.tool === pen;
  }

  /** At the next command of that name, or the next few. With "ok" it says yes, and does nothing. */
  armTrouble(name: ArmCommand, trouble: ArmTrouble, times = 1): void {
    this.armTroubles.push(...Array<[ArmCommand, ArmTrouble]>(times).fill([name, trouble]));
  }

  /** It has hit something, and stops for safety. */
  crash(): void {
    this.state.controlStop = true;
    this.endMove();
    this.notice();
  }

  pressTower(isDown: boolean): void {
    this.state.towerPressed = isDown;
    this.notice();
  }

  /** Its motors give way only in manual movement. */
  push(x: number, y: number, z: number): void {
    if (this.state.manual) this.resting = [x, y, z, ...this.resting.slice(3)];
  }

  protected override changed(): void {
    this.heard = [];
    super.changed();
  }

  protected override hearUser(bytes: Uint8Array): void {
    this.heard.push(...bytes);
    while (this.heard.length >= 9 + (this.heard[6] ?? 0)) {
      const frame = this.heard.slice(0, 9 + this.heard[6]!);
      const begins = [...HEADER, MESSAGE.command].every((byte, at) => frame[at] === byte);
      // Over a frame with its CRC at the end, the CRC is 0.
      const isSound = begins && crc16(frame) === 0;
      this.heard.splice(0, isSound ? frame.length : 1);
      if (isSound && !this.isSilent) this.obey(frame[5]!, frame.slice(7, -2), frame.slice(-2));
    }
  }

  /** What it has accepted without doing anything for it. */
  readonly undone: ArmCommand[] = [];

  private obey(id: number, payload: number[], crc: number[]): void {
    const name = (Object.keys(COMMAND) as ArmCommand[]).find((each) => COMMAND[each] === id);
    if (!name) return;
    if (name !== 'GET_STATUS') this.commands.push({ name, payload });
    const due = this.armTroubles.findIndex(([each]) => each === name);
    const trouble = due < 0 ? undefined : this.armTroubles.splice(due, 1)[0]![1];
    if (trouble === 'silence' || name === 'BOOTLOAD') return;
    if (!this.work[name]) this.undone.push(name);
    const refusal = typeof trouble === 'string' && trouble in RESULT ? (trouble as Result) : undefined;
    const answer = refusal ?? this.work[name]?.(payload) ?? [];
    const [result, data] =
      typeof answer === 'string'
        ? [RESULT[answer], answer === 'failed' ? textBytes('a hot motor') : []]
        : [0, answer];
    this.tell(MESSAGE.reply, id, [result, ...crc, ...data], trouble);
  }

  private tell(type: number, id: number, payload: number[], trouble?: ArmTrouble): void {
    const body = [...HEADER, type, id, payload.length, ...payload];
    const frame = [...body, ...big(crc16(body), 2)];
    if (trouble === 'damaged') frame[7]! ^= 1;
    if (trouble === 'garbage') frame.unshift(...textBytes('joint 2 ok\n'), ...HEADER.slice(0, 3));
    if (this.isOnBus && !this.isSilent) this.user.say(frame, typeof trouble === 'number' ? trouble : 0);
  }

  private notice(): void {
    this.tell(MESSAGE.notice, COMMAND.GET_STATUS, this.status());
  }

  private status(): number[] {
    const word = Object.entries({ ...this.state, moving: this.isMoving })
      .filter(([, isSet]) => isSet)
      .reduce((sum, [name]) => sum + STATE[name as keyof typeof STATE], 0);
    const pose = this.pose.flatMap((value) => big(Math.round(value * 100), 4));
    return [...big(word, 2), ...pose, ...Array(6).fill(0), ...this.jointErrors];
  }

  private endMove(hasArrived = false): void {
    if (!this.move) return;
    clearTimeout(this.move.timer);
    const [from, to] = [this.resting, hasArrived ? this.move.to : this.pose];
    if (this.hasPen && Math.max(from[2]!, to[2]!) < inkHeight)
      this.strokes = [...this.strokes.slice(-500), [from, to]];
    this.resting = to;
    this.move = undefined;
    this.state.cutShort = !hasArrived;
  }

  /** Where a move would end, or why it cannot. What it leaves out, and what it adds to, is the goal of the move under way. */
  private goalOf([flags = 0, ...values]: number[]): number[] | Result {
    const goal = (this.move?.to ?? this.resting).map((now, axis) => {
      if (flags & (axis < 3 ? MOVE_FLAGS.ignoreXYZ : MOVE_FLAGS.ignoreYPR)) return now;
      return readBig(values, axis * 4, 4) / 100 + (flags & MOVE_FLAGS.relative ? now : 0);
    });
    if (!reaches(goal)) return 'invalidPosition';
    return turnLimits.every((limit, axis) => Math.abs(goal[3 + axis]!) <= limit)
      ? goal
      : 'invalidPoseTransition';
  }

  private startMove(payload: number[], isStraight: boolean): Result | undefined {
    if (this.state.zeroNeeded) return 'zeroNeeded';
    if (this.state.controlStop) return 'controlStop';
    const [from, to] = [this.pose, this.goalOf(payload)];
    if (typeof to === 'string') return to;
    const way = Array.from({ length: 50 }, (_, step) => between(from, to, step / 50));
    if (isStraight && !way.every(reaches)) return 'invalidPath';
    this.endMove();
    this.state.cutShort = this.state.manual = false;
    const length = Math.hypot(...to.map((at, axis) => at - from[axis]!));
    const time = Math.max(1, (1000 * length) / (this.speed * this.pace));
    const arrive = () => {
      this.endMove(true);
      this.notice();
    };
    this.move = { to, began: Date.now(), time, timer: setTimeout(arrive, time) };
    const told = to.slice(0, to.slice(3).some(Boolean) ? 6 : 3).map(Math.round);
    if (length > 0) this.story.push(`${isStraight ? 'line to' : 'to'} ${told.join(' ')}`);
    return undefined;
  }

  /** Each answers the reply's data or a refusal; a command without a row is just accepted. */
  private readonly work: Partial<Record<ArmCommand, (payload: number[]) => number[] | Result | undefined>> = {
    GET_STATUS: () => this.status(),
    GET_DETAILS: () => [...this.firmware, ...big(this.serial, 4)],
    MOVE_JOINT: (payload) => this.startMove(payload, false),
    MOVE_LINEAR: (payload) => this.startMove(payload, true),
    TEST_MOVE: (payload) => {
      const goal = this.goalOf(payload);
      return typeof goal === 'string' ? goal : [];
    },
    HALT: () => {
      if (this.move) this.story.push('halt');
      return void this.endMove();
    },
    SET_SPEED: (payload) => {
      const speed = readBig(payload, 0, 2);
      if (speed < 1 || speed > 100) return 'invalidParameter';
      this.speed = speed;
      return [];
    },
    SET_CONTROL_STOP: ([isOn]) => {
      if (isOn) this.endMove();
      this.state.controlStop = isOn === 1;
      return [];
    },
    SET_PEN_OFFSET: (payload) => {
      const offset = readBig(payload, 0, 4) / 100;
      if (offset !== PEN_OFFSET_RESET && Math.abs(offset) > 100) return 'invalidParameter';
      this.penOffset = offset === PEN_OFFSET_RESET ? 0 : offset;
      return [];
    },
    SET_END_EFFECTOR: ([tool]) => {
      if (tool !== magnet && tool !== pen) return 'invalidParameter';
      if (tool === pen && !this.hasPen) this.strokes = [];
      this.tool = tool;
      return [];
    },
    SET_EE_ANGLE: (payload) => {
      this.toolAngle = readBig(payload, 0, 4) / 100;
      return [];
    },
    SET_MAGNET: ([isOn]) => {
      if (this.state.magnet !== (isOn === 1)) this.story.push(isOn ? 'magnet on' : 'magnet off');
      this.state.magnet = isOn === 1;
      return [];
    },
    SET_TOWER: (lights) => {
      if (lights.some((light) => light > 2 && light !== KEEP_LIGHT)) return 'invalidParameter';
      this.lights = lights.map((light, at) => (light === KEEP_LIGHT ? this.lights[at]! : light));
      return [];
    },
    ENABLE_PORT: ([isOn]) => void Object.assign(this.state, { towerEnabled: isOn === 1 }),
    ENABLE_PROF: ([isOn]) => {
      this.endMove();
      this.state.manual = isOn === 0;
      return [];
    },
    SAVE_ZERO: () => void Object.assign(this.state, { zeroNeeded: false }),
    CLEAR_ZERO: () => void Object.assign(this.state, { zeroNeeded: true }),
  };
}
