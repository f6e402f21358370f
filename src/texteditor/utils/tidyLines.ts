import { readLines } from '@pelmora/statements';
import type { TextLanguage } from '../../lines/types';
import { cppIndents } from './cppIndents';
import { indentOf } from './placeCommand';

/** What comes in the place of some blanks of one line. All is counted from 0. */
export interface TidyStep {
  line: number;
  from: number;
  to: number;
  text: string;
}

/**
 * Lines lose the blanks behind them, and those of C++ stand as deep as their braces have it. In Python blanks have a meaning, so
 * nobody else can say how deep a line stands. Texts stay as they are.
 */
export function tidyLines(lines: readonly string[], language: TextLanguage, step: number): TidyStep[] {
  const indents = language === 'cpp' ? cppIndents(lines, step) : lines.map(indentOf);
  return readLines(lines, language).flatMap(({ tokens }, line): TidyStep[] => {
    const text = lines[line]!;
    const last = tokens.at(-1);
    const endsInText = !!last && last.type !== 'remark' && /\s$/.test(last.text);
    const end = endsInText ? text.length : text.trimEnd().length;
    return [
      { line, from: 0, to: indentOf(text).length, text: indents[line]! },
      { line, from: end, to: text.length, text: '' },
    ].filter(({ from, to, text: now }) => text.slice(from, to) !== now);
  });
}
