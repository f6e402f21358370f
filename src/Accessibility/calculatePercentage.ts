import { clamp } from '@pelmora/basics';

/** Where a value stands between two others, as a whole percentage. */
export function calculatePercentage(minimum: number, maximum: number, value: number): number {
  const share = (value - minimum) / (maximum - minimum);
  return Math.round(clamp(share, 0, 1) * 100);
}
