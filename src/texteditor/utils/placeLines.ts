import { indentOf } from './placeCommand';

/** The blanks that the first line had. People mostly choose lines from its first letter on: then the next ones tell. */
function blanksBefore(text: string): string {
  const [first = '', ...others] = text.split('\n');
  const depths = others.filter((line) => line.trim()).map(indentOf);
  const [next = ''] = depths;
  const words = first.replace(/(#|\/\/).*/, '').trimEnd();
  if (/^\s/.test(first) || /[([,\\]$/.test(words)) return indentOf(first);
  // What belongs to a loop is deeper than its first line, by four blanks at most. What follows the loop is not.
  if (/^(if|else|for|while)\b|[:{]$/.test(words))
    return depths.find((depth) => depth.length < next.length) ?? next.slice(4);
  return next;
}

/**
 * Lines for a place that has these blanks before it. Only their first one would stand there, and the others as deep as they were:
 * they move along. `from` are the blanks that the first line had, if it came without them.
 */
export function placeLines(text: string, before: string, from = blanksBefore(text)): string {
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
