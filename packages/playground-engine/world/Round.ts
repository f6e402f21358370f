import type {
  DeviceCommand,
  DeviceRecord,
  EngineMessage,
  Feedback,
  RobotDevice,
  SensorSnapshot,
} from '../protocol';
import { makeRules } from '../rules';
import type { Frame, Outcome, Pose, Scene, Setup, Zone } from '../scene';
import { obey } from './commands';
import type { Field, Rules } from './Field';
import { Floor } from './Floor';
import { asHeading, rounded, seededRandom, stepTime } from './geometry';
import { Physics } from './physics';
import { Robot } from './Robot';
import { Sensors } from './sensors';

/** A program's commands are answered at once, up to so many between two steps. One that sends them without end waits for the next. */
const promptAnswers = 8;

/** A pushed thing slides on for fewer steps than this. */
const settleSteps = 60;

/** The next program goes on from there, unless somebody resets the playground. */
const stuck: Outcome = { title: 'engine.stuck', isSuccess: false, stats: [] };
/** In millimetres. A program that pushes no further may be about to turn round. */
const patience = 1000;

/** The readings whose changes a program can wait for, with the events of their rise and their fall. */
const edges = [
  ['state', 'pressed', 'released'],
  ['isNearObject', 'detected', 'lost'],
] as const;

/** A scene from one reset to the next. */
export class Round implements Field {
  readonly zones: Zone[];
  readonly physics: Physics;
  readonly floor: Floor;
  readonly robot: Robot;
  readonly random: () => number;
  readonly rules: Rules | undefined;
  time = 0;
  isRunning = false;
  hasRun = false;
  /** Time stands still. */
  isHeld = false;
  outcome: Outcome | null = null;
  /** The last report to the program. Until the program has dealt with it, the world waits; then it goes on up to `end`. */
  private moment = { id: 0, time: 0, end: 0 };
  private answersLeft = promptAnswers;
  private timerZero = 0;
  private restingSteps = 0;
  private readonly sensors = new Sensors(this);
  private readings: Record<number, DeviceRecord> = {};
  /** Told after the readings that go with them. */
  private news: EngineMessage[] = [];
  private later: { time: number; command: DeviceCommand }[] = [];
  private sounds: string[] = [];

  constructor(
    readonly scene: Scene,
    setup: Setup,
    start: Pose,
    private readonly devices: RobotDevice[],
    seed: number,
    private readonly tell: (message: EngineMessage) => void,
  ) {
    this.zones = setup.zones ?? [];
    this.random = seededRandom(seed);
    this.physics = new Physics(setup.things, start, scene.robot.radius);
    this.floor = new Floor(scene.size, scene.floor, setup.paints);
    this.robot = new Robot(scene.robot, start, devices, this.physics, this.floor, (done) =>
      this.answer(done),
    );
    this.rules = scene.rules && makeRules[scene.rules](this);
  }

  answer({ device, command, port, id }: DeviceCommand): void {
    if (id !== undefined) this.news.push({ kind: 'commandStatus', device, instruction: command, port, id });
  }

  answerAfter(seconds: number, command: DeviceCommand): void {
    this.later.push({ time: this.time + seconds, command });
  }

  feedback(event: Feedback['event'], deviceType: string): void {
    const port = this.devices.find(({ type }) => type === deviceType)?.port;
    if (port !== undefined) this.news.push({ kind: 'feedback', data: { event, port } });
  }

  playSound(name: string): void {
    this.sounds.push(name);
  }

  conclude(outcome: Outcome, message?: EngineMessage): void {
    if (this.outcome) return;
    this.outcome = outcome;
    if (this.rules?.isGame && this.isRunning) {
      this.news.push({ kind: 'requestStop' });
      this.halt();
    }
    if (message) this.news.push(message);
  }

  start(): void {
    this.robot.beginProgram();
    this.isRunning = this.hasRun = true;
    this.time = this.timerZero = this.moment.time = this.moment.end = 0;
  }

  /** Time stands still until the program has dealt with what it was told. The wait ends with its word or with its stop. */
  get isAwaitingProgram(): boolean {
    return this.isRunning && this.time >= this.moment.end;
  }

  /** The world goes on by a step at least. */
  endMoment(id: number, rest: number): void {
    if (id === this.moment.id) this.moment.end = this.time + Math.max(rest, stepTime / 2);
  }

  /** The program waits for a step. In a game its clock, and with it the robot, must not go on meanwhile. */
  hold(): void {
    this.isHeld = this.isRunning && this.rules?.isGame === true;
  }

  /** The program has ended. */
  stop(): void {
    if (!this.isRunning) return;
    this.halt();
    // A program with a mistake in its text has ended before any time passed: that was no run.
    if (this.time > 0) this.rules?.onStop?.();
  }

  /** Stops every motion and answers every command that still waits. */
  halt(): void {
    this.isRunning = this.isHeld = false;
    this.robot.halt();
    for (const { command } of this.later.splice(0)) this.answer(command);
  }

  /** A command that comes after the stop is refused: no robot drives on. */
  obey(command: DeviceCommand): void {
    if (command.device === 'timer') this.timerZero = this.time;
    if (!this.isRunning) this.answer(command);
    else if (!this.rules?.obey?.(command)) obey(command, this, this.sensors);
  }

  /** Answers false when all is at rest, and there is nothing new to see. */
  step(): boolean {
    if (this.isHeld) return false;
    this.answersLeft = promptAnswers;
    const isSettling = this.rules?.settle?.() ?? false;
    this.restingSteps = this.isRunning || isSettling ? 0 : this.restingSteps + 1;
    if (this.restingSteps > settleSteps) return false;
    this.robot.step();
    if (this.isRunning) {
      this.time += stepTime;
      for (const due of this.later.filter(({ time }) => time <= this.time)) this.answer(due.command);
      this.later = this.later.filter(({ time }) => time > this.time);
      this.rules?.step();
    }
    this.report();
    return true;
  }

  /** The readings come first, so that a program that goes on after a command reads what the command has done. */
  report(): void {
    this.tell({ kind: 'sensors', data: this.snapshot() });
    const news = this.news.splice(0);
    for (const message of news) this.tell(message);
    const { id, time, end } = this.moment;
    if (!this.isRunning || (news.length === 0 && this.time < end)) return;
    this.moment = { id: id + 1, time: this.time, end: this.time };
    this.tell({ kind: 'moment', id: id + 1, seconds: this.time - time });
  }

  /** After a command. */
  reportPromptly(): void {
    if (this.isRunning && this.answersLeft-- <= 0) return;
    this.report();
  }

  private snapshot(): SensorSnapshot {
    const before = this.readings;
    this.readings = {};
    for (const device of this.devices) {
      const { type, name, port } = device;
      const reading = this.rules?.read?.(device) ?? this.sensors.read(device);
      const record = { deviceType: type, name, ...reading };
      this.readings[port] = record;
      for (const [field, rise, fall] of edges) {
        const [was, is] = [Reflect.get(before[port] ?? record, field), Reflect.get(record, field)];
        if (was !== is && this.isRunning) {
          this.news.push({ kind: 'feedback', data: { event: is ? rise : fall, port } });
        }
      }
    }
    return { timer: rounded(this.time - this.timerZero, 3), devices: this.readings };
  }

  frame(): Frame {
    const { robot } = this;
    return {
      robot: robot.view(),
      things: this.physics.pieces.flatMap(({ thing, x, y, z, heading }, index): Frame['things'] =>
        thing.mass ? [[index, x, y, z, heading]] : [],
      ),
      stats: [
        ...(this.rules?.stats() ?? []),
        ['engine.time', this.time.toFixed(1)],
        ['engine.heading', `${Math.round(asHeading(robot.heading - robot.headingZero)) % 360}°`],
        ['engine.x', rounded(robot.x)],
        ['engine.y', rounded(robot.y)],
      ],
      outcome: this.outcome ?? (robot.hasOnlyPushed(this.isRunning ? patience : 0) ? stuck : null),
      ink: this.floor.takeChanges(),
      sounds: this.sounds.splice(0),
    };
  }
}
