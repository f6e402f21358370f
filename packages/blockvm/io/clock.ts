import { Timer } from '../util/timer';

/** The project timer. It reads the machine's own time, which stands still during a step. */
export class Clock {
  private readonly timer: Timer;
  /** What the timer shows while it is paused, in milliseconds. */
  private pausedTime: number | null = null;

  constructor(runtime: { readonly currentMSecs: number }) {
    this.timer = new Timer({ now: () => runtime.currentMSecs });
    this.timer.start();
  }

  /** Seconds since the program started. */
  projectTimer(): number {
    return (this.pausedTime ?? this.timer.timeElapsed()) / 1000;
  }

  pause(): void {
    this.pausedTime ??= this.timer.timeElapsed();
  }

  resume(): void {
    if (this.pausedTime === null) return;
    this.timer.startTime += this.timer.timeElapsed() - this.pausedTime;
    this.pausedTime = null;
  }

  resetProjectTimer(): void {
    this.timer.start();
  }
}
