export { clamp } from '@pelmora/basics';

/** Round and round: one past `most` is `least`. */
export function wrapClamp(value: number, least: number, most: number): number {
  const period = most - least + 1;
  return value - Math.floor((value - least) / period) * period;
}
