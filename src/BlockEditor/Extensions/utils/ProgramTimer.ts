/** The timer that a program reads and resets. */
export class ProgramTimer {
  private start = performance.now();

  /** Milliseconds since the program started or reset the timer. */
  getTime(): number {
    return performance.now() - this.start;
  }

  reset(): void {
    this.start = performance.now();
  }
}
