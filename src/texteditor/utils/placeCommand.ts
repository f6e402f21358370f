import { linesAround, readLines, statementsIn } from '@pelmora/statements';
import { findRegion } from '../../FileSys/ProjectData/generatedRegion';
import type { TextLanguage } from '../../lines/types';
import { lineToGoOn } from './lineToGoOn';

/** Lines and columns count from 1. */
export interface Position {
  lineNumber: number;
  column: number;
}

/** Text that takes the place of a stretch of one line. */
export interface Insertion extends Position {
  endColumn: number;
  text: string;
}

export const indentUnits: Record<TextLanguage, string> = { python: '    ', cpp: '  ' };

const openers: Record<TextLanguage, string> = { python: ':', cpp: '{' };
const placeholders: Record<TextLanguage, string> = { python: 'pass', cpp: '' };
export const indentOf = (line: string): string => /^\s*/.exec(line)?.[0] ?? '';

/** How deep a line stands that follows the statement in this one, or takes the place of an empty one. */
function indentBelow(lines: readonly string[], index: number, language: TextLanguage): string {
  if (lines[index]?.trim() === '') {
    const above = lines.findLastIndex((line, at) => at < index && line.trim() !== '');
    return indentOf(lines[index]) || indentBelow(lines, above, language);
  }
  const { first, last } = linesAround(statementsIn(lines, language), index);
  const end = readLines(lines, language)[last]?.code.at(-1)?.text;
  return indentOf(lines[first] ?? '') + (end === openers[language] ? indentUnits[language] : '');
}

/** Whether a place in a line belongs to a remark, or to a text that began in a line above. */
function isBesideCode(lines: readonly string[], { lineNumber, column }: Position, language: TextLanguage) {
  const { tokens = [] } = readLines(lines, language)[lineNumber - 1] ?? {};
  const token = tokens.findLast(({ offset }) => offset < column - 1);
  return token?.type === 'remark' || (!!token?.isRest && column - 1 < token.text.length);
}

const continuations = /^(elif|else|except|finally|catch)$/;

/** A statement of several lines stays whole. "@…", and what stands right before an "else", go on with the header below them. */
function endOfStatement(lines: readonly string[], index: number, language: TextLanguage): number {
  const statements = statementsIn(lines, language);
  let { first, last } = linesAround(statements, index);
  for (;;) {
    const line = lines[first] ?? '';
    const next = statements.find((each) => each.first > last && each.tokens.length > 0);
    const isBeforeElse = () =>
      continuations.test(next?.tokens[0]?.text ?? '') &&
      indentBelow(lines, first, language).length <= indentOf(lines[next?.first ?? 0] ?? '').length;
    if (!next || !(line.trimStart().startsWith('@') || isBeforeElse())) return last;
    ({ first, last } = next);
  }
}

const definition = /^\w+ \w/;

/** People go on in the empty room below a program. In C++ that is outside of every function, where a statement is a mistake. */
function isMisplaced(lines: readonly string[], lineNumber: number, statement: string): boolean {
  const last = lines.findLastIndex((line) => line.trim() !== '');
  return lineNumber > last && !!lines[last]?.startsWith('}') && !definition.test(statement);
}

/**
 * Where a command goes that is let go at a position. A statement gets a line of its own, and a tab in it stands for one
 * level; a value goes into the line, but never into a comment or the middle of a word.
 */
export function placeCommand(
  lines: readonly string[],
  position: Position,
  command: { text: string; addLineBelow: boolean },
  language: TextLanguage,
): Insertion {
  // What stands in the generated region is lost with the next change of a device.
  const region = findRegion(lines, language);
  const isInRegion = !!region && position.lineNumber > region.start && position.lineNumber <= region.end + 1;
  let lineNumber = isInRegion ? region.end + 1 : position.lineNumber;
  if (language === 'cpp' && command.addLineBelow && isMisplaced(lines, lineNumber, command.text))
    lineNumber = lineToGoOn(lines, (region?.end ?? -1) + 1, language);
  const isWithin = !command.addLineBelow && !isInRegion && !isBesideCode(lines, position, language);
  if (!isWithin && !isInRegion) lineNumber = endOfStatement(lines, lineNumber - 1, language) + 1;
  // What an empty block holds gives way to what is to stand there, also when that is let go on the line above.
  const inside = lines[lineNumber - 1]?.trim() && indentBelow(lines, lineNumber - 1, language);
  if (!isWithin && inside && lines[lineNumber] === inside + placeholders[language]) lineNumber++;
  const line = lines[lineNumber - 1] ?? '';
  const isEmpty = ['', placeholders[language]].includes(line.trim());
  const endColumn = line.length + 1;

  if (isWithin && !isEmpty) {
    const at = Math.max(position.column - 1, indentOf(line).length);
    const restOfWord = /\w/.test(line[at - 1] ?? '') ? (/^\w*/.exec(line.slice(at))?.[0] ?? '') : '';
    const column = at + restOfWord.length + 1;
    return {
      lineNumber,
      column,
      endColumn: column,
      text: (/\w/.test(line[column - 2] ?? '') ? ' ' : '') + command.text,
    };
  }

  const indented = (indent: string) =>
    command.text.replaceAll('\t', indentUnits[language]).replace(/^/gm, indent);
  if (!isEmpty) {
    return {
      lineNumber,
      column: endColumn,
      endColumn,
      text: `\n${indented(indentBelow(lines, lineNumber - 1, language))}`,
    };
  }
  const indent = indentOf(line) || indentBelow(lines, lineNumber - 1, language);
  return { lineNumber, column: 1, endColumn, text: indented(indent) };
}
