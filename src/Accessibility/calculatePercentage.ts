/** Where a value stands between two others, as a whole percentage. */
export function calculatePercentage(minimum: number, maximum: number, value: number): number {
  const share = (value - minimum) / (maximum - minimum);
  return Math.round(Math.min(1, Math.max(0, share)) * 100);
}
