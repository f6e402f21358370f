/**
 * Lines for a place that has these blanks before it. Only their first one would stand there, and the others as deep as they were:
 * they move along. `from` are the blanks that the first line had, if it came without them.
 */
export function placeLines(text: string, before: string, from = /^[ \t]*/.exec(text)?.[0] ?? ''): string {
  // Whole lines that are put at the beginning of a line stay as deep as they are.
  if (before.trim() || !text.trim() || (!before && /^\s/.test(text))) return text;
  const [first = '', ...others] = text.split('\n');
  const moved = others.map((line, index) => {
    // What stands behind the cursor goes on here.
    if (!line && index === others.length - 1) return before;
    return line.trim() && line.startsWith(from) ? before + line.slice(from.length) : line;
  });
  return [first.trimStart(), ...moved].join('\n');
}
