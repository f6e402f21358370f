/**
 * The floor robot's body on a mat with walls, coloured blocks and a black line. Only the clock moves it and lets something happen to
 * it, never somebody who looks. Lengths are in millimetres; heading 0 looks up, 90 to the right.
 */
export interface Block {
  x: number;
  y: number;
  color: 'red' | 'green' | 'blue';
}

export interface Mat {
  width: number;
  height: number;
  blocks: Block[];
  /** A black line across the whole mat at this height. */
  lineY: number;
}

export const demoMat: Mat = {
  width: 1200,
  height: 920,
  blocks: [
    { x: 250, y: 160, color: 'red' },
    { x: 600, y: 110, color: 'green' },
    { x: 950, y: 160, color: 'blue' },
  ],
  lineY: 330,
};

/** Half the robot's length: as near as it can come to a wall or a block. */
export const robotRadius = 60;
const blockRadius = 25;
/** How far the eye sees, from the robot's nose. What is further away, programs do not take for an object. */
export const eyeRange = { near: 100, far: 200 };

/** At full speed. */
const driveSpeed = 250;
const turnSpeed = 180;

/** Milliseconds. In a longer step it would miss a wall or a line. */
const longestStep = 10;
const sameCrash = 300;
const ballTime = 2000;
export const rollTime = 400;
/** Whoever plays traffic light begins with the one that says go. */
const ballColors = ['green', 'red', 'blue'] as const;

export type Event = 'crash' | 'object' | 'line' | 'up' | 'right' | 'sound' | 'left';

export interface Motion {
  /** Signed percent of full speed. */
  drive: number;
  turn: number;
  /** It slides that many degrees to the right of where it looks. */
  slide?: number;
  /** Millimetres or degrees still to go; endless when absent. */
  left?: number;
  until?: Event;
  /** For acts: the motion ends after this time, in milliseconds. */
  timeLeft?: number;
}

export class Body {
  x: number;
  y: number;
  /** Degrees, not wrapped. */
  heading = 0;
  motion: Motion | null = null;
  /** Gives up a move after this time, in milliseconds; 0 for never. */
  timeout = 0;
  /** How far its eye sees now. */
  sight = eyeRange.far;
  /** Set by hand, they win over what stands on the mat. */
  forcedColor: Block['color'] | 'none' | null = null;
  forcedLine: boolean | null = null;
  trail: { x: number; y: number }[] = [];
  /** Where somebody has put it down. */
  home: { x: number; y: number };
  /** It has come up against something, and has not moved since. */
  isTouching = false;
  private touchedAt = 0;
  private movedFor = 0;
  private balls = 0;
  private ballTimer?: ReturnType<typeof setTimeout>;
  private now = Date.now();
  private heart?: ReturnType<typeof setInterval>;

  constructor(
    readonly mat: Mat,
    private readonly onEvent: (event: Event) => void,
  ) {
    this.x = mat.width / 2;
    this.y = mat.height - 220;
    this.home = { x: this.x, y: this.y };
    this.trail.push(this.home);
  }

  start(motion: Motion): void {
    this.advance();
    this.movedFor = 0;
    // A program that says "drive" again and again does so once more before it hears of the crash: that is no second one.
    this.isTouching &&= motion.until === undefined && this.now - this.touchedAt < sameCrash;
    this.motion = motion;
    this.heart ??= setInterval(() => this.advance(), longestStep);
  }

  stop(): void {
    this.advance();
    this.motion = null;
  }

  /** Lets go of the wheels: it rolls out. */
  coast(): void {
    const { motion } = this;
    // Unless it rolls out already.
    if (!motion || (motion.left === undefined && motion.timeLeft !== undefined)) return;
    this.start({ drive: motion.drive / 3, turn: motion.turn / 3, timeLeft: rollTime });
  }

  /** Puts the robot down elsewhere, as near to the place as the walls let it. */
  place(x: number, y: number): void {
    this.advance();
    this.x = Math.min(Math.max(x, robotRadius), this.mat.width - robotRadius);
    this.y = Math.min(Math.max(y, robotRadius), this.mat.height - robotRadius);
    this.home = { x: this.x, y: this.y };
    this.trail = [this.home];
    this.isTouching = false;
  }

  /** Puts it back to where it was put down, looking up. */
  goHome(): void {
    this.stop();
    this.place(this.home.x, this.home.y);
    this.heading = 360 * Math.round(this.heading / 360);
    this.balls = 0;
  }

  /** Something happened that a move may have waited for. */
  event(event: Event): void {
    if (this.motion?.until === event) this.motion = null;
    this.onEvent(event);
  }

  /** Somebody holds a ball before its eye for a while, each time one of another colour. */
  holdBall(): void {
    this.forcedColor = ballColors[this.balls++ % ballColors.length]!;
    clearTimeout(this.ballTimer);
    this.ballTimer = setTimeout(() => {
      this.forcedColor = null;
    }, ballTime);
  }

  /** Lives through the time since the last call. A page that is hidden has slow timers: who brings a command or takes a report calls it. */
  advance(): void {
    let time = Date.now() - this.now;
    this.now += time;
    while (time > 0 && this.motion) {
      const step = Math.min(time, longestStep);
      time -= step;
      this.step(this.motion, step);
    }
    if (this.motion) return;
    clearInterval(this.heart);
    this.heart = undefined;
  }

  private step(motion: Motion, ms: number): void {
    const wasOnLine = this.onLine;
    const distance = (motion.drive / 100) * driveSpeed * (ms / 1000);
    const angle = (motion.turn / 100) * turnSpeed * (ms / 1000);
    const share =
      motion.left === undefined ? 1 : Math.min(1, motion.left / (Math.abs(distance) + Math.abs(angle) || 1));
    this.heading += angle * share;
    const radians = ((this.heading + (motion.slide ?? 0)) * Math.PI) / 180;
    const x = this.x + Math.sin(radians) * distance * share;
    const y = this.y - Math.cos(radians) * distance * share;
    if (distance !== 0 && this.isFree(x, y)) {
      this.x = x;
      this.y = y;
      this.isTouching = false;
      this.leaveTrail();
    } else if (distance !== 0 && !this.isTouching) {
      this.isTouching = true;
      this.touchedAt = this.now;
      // A move with an end gives up at a wall; an endless one pushes on until the program stops it.
      if (motion.left !== undefined) this.motion = null;
      this.event('crash');
    }
    if (motion.left !== undefined) motion.left -= Math.abs(distance) + Math.abs(angle);
    if (motion.timeLeft !== undefined) motion.timeLeft -= ms;
    this.movedFor += ms;
    const isLate = this.timeout > 0 && this.movedFor >= this.timeout;
    const isOver = (motion.left ?? 1) <= 1e-6 || (motion.timeLeft ?? 1) <= 0 || isLate;
    if (isOver && this.motion === motion) this.motion = null;
    if (this.onLine && !wasOnLine) this.event('line');
    if (this.motion?.until === 'object' && this.seen) this.event('object');
  }

  private leaveTrail(): void {
    const last = this.trail[this.trail.length - 1];
    if (last && Math.hypot(last.x - this.x, last.y - this.y) < 8) return;
    this.trail.push({ x: this.x, y: this.y });
    if (this.trail.length > 600) this.trail.shift();
  }

  private isFree(x: number, y: number): boolean {
    const { width, height, blocks } = this.mat;
    const inside =
      x >= robotRadius && y >= robotRadius && x <= width - robotRadius && y <= height - robotRadius;
    if (!inside) return false;
    // Backing away from what it touches is always possible.
    return blocks.every((block) => {
      const now = Math.hypot(block.x - this.x, block.y - this.y);
      const next = Math.hypot(block.x - x, block.y - y);
      return next >= robotRadius + blockRadius || next > now;
    });
  }

  /** Millimetres and degrees a second. */
  get speed(): number {
    return ((this.motion?.drive ?? 0) / 100) * driveSpeed;
  }
  get turning(): number {
    return ((this.motion?.turn ?? 0) / 100) * turnSpeed;
  }

  /** How far it could go on in the direction in which it looks. */
  get room(): number {
    const radians = (this.heading * Math.PI) / 180;
    let way = 0;
    while (way < 3000 && this.isFree(this.x + Math.sin(radians) * way, this.y - Math.cos(radians) * way))
      way += 5;
    return way;
  }

  /** How far the block is from the robot's nose, and how many degrees to the right of where it looks. */
  whereIs({ x, y }: Pick<Block, 'x' | 'y'>): { distance: number; bearing: number } {
    const distance = Math.hypot(x - this.x, y - this.y) - robotRadius - blockRadius;
    const bearing = (Math.atan2(x - this.x, this.y - y) * 180) / Math.PI - this.heading;
    return { distance: Math.max(0, distance), bearing: ((((bearing + 180) % 360) + 360) % 360) - 180 };
  }

  get onLine(): boolean {
    return this.forcedLine ?? Math.abs(this.y - this.mat.lineY) < 12;
  }

  /** The nearest block before the eye, and how far it is from the robot's nose. */
  get seen(): { color: Block['color']; distance: number } | null {
    if (this.forcedColor === 'none') return null;
    if (this.forcedColor) return { color: this.forcedColor, distance: 20 };
    const inSight = this.mat.blocks.flatMap((block) => {
      const { distance, bearing } = this.whereIs(block);
      return distance < this.sight && Math.abs(bearing) < 20 ? [{ color: block.color, distance }] : [];
    });
    return inSight.sort((a, b) => a.distance - b.distance)[0] ?? null;
  }
}
