/** The timer that a program reads and resets. */
export class ProgramTimer {
  private start = performance.now();
  private pausedAt?: number;

  /** Whole milliseconds since the program started or reset the timer, without those for which it was paused. */
  getTime(): number {
    return Math.floor((this.pausedAt ?? performance.now()) - this.start);
  }

  reset(): void {
    this.start = this.pausedAt ?? performance.now();
  }

  pause(): void {
    this.pausedAt ??= performance.now();
  }

  resume(): void {
    this.start = performance.now() - this.getTime();
    this.pausedAt = undefined;
  }
}
