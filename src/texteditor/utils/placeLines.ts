import { beginsInText, readLines, statementsIn } from '@pelmora/statements';
import type { TextLanguage } from '../../lines/types';
import { indentOf } from './placeCommand';

/** The blanks that the first line had. People mostly choose lines from its first letter on: then the next ones tell. */
function blanksBefore(text: string, language: TextLanguage): string {
  const lines = text.split('\n');
  const statements = statementsIn(lines, language);
  // What goes on with a line above it stands where people like it.
  const rest = new Set<number>();
  for (const { first, last } of statements) for (let line = first + 1; line <= last; line++) rest.add(line);
  const depths = lines.filter((line, at) => at > 0 && line.trim() && !rest.has(at)).map(indentOf);
  const [next = ''] = depths;
  const words = statements.flatMap(({ first, tokens }) => (first > 0 ? [] : tokens.map(({ text }) => text)));
  const end = words.at(-1) ?? '';
  if (/^\s/.test(text) || /^[([,\\]$/.test(end)) return indentOf(text);
  // What belongs to a loop is deeper than its first line, by four blanks at most. What follows the loop is not.
  const isHeader = language === 'cpp' && /^(if|else|for|while)$/.test(words[0] ?? '') && end !== ';';
  if (isHeader || /^[:{]$/.test(end))
    return depths.find((depth) => depth.length < next.length) ?? next.slice(4);
  return next;
}

/** Lines of a text that the program may print: more blanks would change it. A text that stands alone describes a function. */
function linesOfTexts(lines: readonly string[], language: TextLanguage): Set<number> {
  const rows = readLines(lines, language);
  const found = new Set<number>();
  for (const { first, last, tokens } of statementsIn(lines, language))
    for (let at = first + 1; at <= last; at++)
      if (tokens[0]?.type !== 'string' && beginsInText(rows[at]!)) found.add(at);
  return found;
}

/**
 * Lines for a place that has these blanks before it. Only their first one would stand there, and the others as deep as they were:
 * they move along. `from` are the blanks that the first line had, if it came without them.
 */
export function placeLines(
  text: string,
  before: string,
  language: TextLanguage,
  from = blanksBefore(text, language),
): string {
  // Whole lines that are put at the beginning of a line stay as deep as they are.
  if (before.trim() || !text.trim() || (!before && /^\s/.test(text))) return text;
  const lines = text.split('\n');
  const texts = linesOfTexts(lines, language);
  const [first = '', ...others] = lines;
  const moved = others.map((line, index) => {
    // What stands behind the cursor goes on here.
    if (!line && index === others.length - 1) return before;
    return line.trim() && line.startsWith(from) && !texts.has(index + 1)
      ? before + line.slice(from.length)
      : line;
  });
  return [first.trimStart(), ...moved].join('\n');
}
