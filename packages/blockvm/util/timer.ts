/** What time is it, in milliseconds? */
export interface TimeSource {
  now(): number;
}

/** Measures on the page's clock, or on a clock of its owner's choice. The owner may move `startTime`. */
export class Timer {
  startTime = 0;

  constructor(private readonly source: TimeSource = performance) {}

  start(): void {
    this.startTime = this.source.now();
  }

  timeElapsed(): number {
    return this.source.now() - this.startTime;
  }
}
