import { rollTime } from './body';

/** What turns, or rises, at an even speed. It is where the clock says, however seldom somebody looks. */
export class Shaft {
  private at = 0;
  private move?: { from: number; to: number; since: number; speed: number; until: number };

  get position(): number {
    const { move, at } = this;
    if (!move) return at;
    const now = Date.now();
    return now >= move.until ? move.to : move.from + (move.speed * (now - move.since)) / 1000;
  }

  /** At speed 0 it never gets there. */
  get isUnderWay(): boolean {
    return this.move !== undefined && Date.now() < this.move.until;
  }

  /** So much a second. */
  get speed(): number {
    return this.isUnderWay ? this.move!.speed : 0;
  }

  stop(at = this.position): void {
    this.at = at;
    this.move = undefined;
  }

  /** Lets go: it runs out. */
  coast(): void {
    this.go(this.speed / 3, undefined, rollTime);
  }

  /** Goes on until it is stopped, has gone this way, or the milliseconds are over. */
  go(speed: number, way?: number, limit = Number.POSITIVE_INFINITY): void {
    const needed = way === undefined ? Number.POSITIVE_INFINITY : Math.abs((1000 * way) / speed) || 0;
    const [from, since] = [this.position, Date.now()];
    const isCut = way === undefined || limit < needed;
    const to = from + (isCut ? (speed * limit) / 1000 : way);
    this.move = { from, to, since, speed, until: since + Math.min(needed, limit) };
  }
}
