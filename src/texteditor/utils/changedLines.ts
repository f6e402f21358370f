/** The one stretch of whole lines in which two texts differ: where it is in the first, and what the second has there. */
export function changedLines(before: string, after: string): { from: number; to: number; text: string } {
  const shorter = Math.min(before.length, after.length);
  let from = 0;
  while (from < shorter && before[from] === after[from]) from++;
  from = from === 0 ? 0 : before.lastIndexOf('\n', from - 1) + 1;
  let same = 0;
  while (same < shorter - from && before.at(-1 - same) === after.at(-1 - same)) same++;
  while (same > 0 && before.length - same > from && before.at(-1 - same) !== '\n') same--;
  return { from, to: before.length - same, text: after.slice(from, after.length - same) };
}
