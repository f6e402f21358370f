import {
  findRegion,
  GEN_CODE_REGION_NAME,
  markersOf,
  ownLines,
  withRegion,
} from '../FileSys/ProjectData/generatedRegion';
import type { TextLanguage } from '../lines/types';
import { type Edit, type editor, Range, type TextModel } from './codeEditor';
import { isReplacement } from './codeEditorInternals';
import type { File } from './models/File';
import { plainSigns } from './utils/plainSigns';

/**
 * The robot's lines and the user's stand in one text. An edit changes only the user's: what is typed among the others gets a
 * line of its own below them. Answers a function that rewrites the robot's lines, outside of the undo history.
 */
export function keepRegion(file: File, language: TextLanguage, header: () => string): () => void {
  const { buffer } = file;
  const push = buffer.pushEditOperations;
  buffer.pushEditOperations = (cursors, edits, findCursors, ...more) => {
    const plain = edits.map((edit) => {
      const { startLineNumber, startColumn } = edit.range;
      const before = () => buffer.getValueInRange(new Range(1, 1, startLineNumber, startColumn));
      return { ...edit, text: plainSigns(edit.text ?? '', language, before) };
    });
    const own = aroundRegion(plain, buffer.getLinesContent(), header, language, !isReplacement(more));
    // Who edits only the robot's lines has nothing to undo.
    if (own.every(({ range, text }) => !text && Range.isEmpty(range)))
      return findCursors?.(buffer.applyEdits(own, true)) ?? null;
    return push.call(buffer, cursors, own, findCursors, ...more);
  };
  searchOwnLines(buffer, language);
  return () => {
    const region = findRegion(buffer.getLinesContent(), language);
    if (region) file.writeBeside(withRegion(file.getValue(), header(), language), region.start + 1);
  };
}

/** Who looks for a word means those of their own. A hit among the robot's lines would also unfold them. */
function searchOwnLines(buffer: TextModel, language: TextLanguage): void {
  const { findMatches, findNextMatch } = buffer;
  const ownLines = () => {
    const { start, end } = findRegion(buffer.getLinesContent(), language) ?? { start: Infinity, end: -1 };
    const isOwn = ({ range }: editor.FindMatch) =>
      range.endLineNumber <= start || range.startLineNumber > end + 1;
    return { isOwn, below: { lineNumber: end + 2, column: 1 } };
  };
  // A search may have hundreds of hits.
  buffer.findMatches = (...search: unknown[]) =>
    findMatches.apply(buffer, search as Parameters<typeof findMatches>).filter(ownLines().isOwn);
  buffer.findNextMatch = (text, from, ...how) => {
    const found = findNextMatch.call(buffer, text, from, ...how);
    const { isOwn, below } = ownLines();
    if (!found || isOwn(found)) return found;
    const next = findNextMatch.call(buffer, text, below, ...how);
    return next && isOwn(next) ? next : null;
  };
}

function aroundRegion(
  edits: readonly Edit[],
  lines: readonly string[],
  header: () => string,
  language: TextLanguage,
  isByHand: boolean,
): Edit[] {
  const region = findRegion(lines, language);
  if (!region) return [...edits];
  // Lines of the editor count from 1.
  const [first, last] = [region.start + 1, region.end + 1];
  const endOf = (lineNumber: number) => (lines[lineNumber - 1]?.length ?? 0) + 1;
  const place = (lineNumber: number, column: number) => ({
    startLineNumber: lineNumber,
    startColumn: column,
    endLineNumber: lineNumber,
    endColumn: column,
  });

  /** Takes out what is chosen above the region, which goes on at the beginning of a line. */
  const above = ({ startLineNumber, startColumn }: Edit['range']): Edit[] => {
    if (startLineNumber >= first) return [];
    const end = startColumn === 1 ? place(first, 1) : place(first - 1, endOf(first - 1));
    return [{ range: { ...end, startLineNumber, startColumn }, text: '' }];
  };

  return edits.flatMap((edit) => {
    const { range } = edit;
    const text = withoutRegion(edit.text ?? '', header, language);
    if (range.endLineNumber < first || range.startLineNumber > last) return [{ ...edit, text }];
    const isBelow = range.endLineNumber > last;
    // An edit of many places, such as an indent, has nothing to say here, and neither has the find bar.
    const isTyped = isByHand && edits.length === 1 && /\S|\n/.test(text);
    const typed = text.replace(/^\r?\n/, '');
    // At the beginning of the next line, so that it is not folded away with the region, and the cursor stands behind it.
    if (!isBelow && isTyped && last < lines.length) {
      const below = place(last + 1, 1);
      return [...above(range), { ...edit, text: typed, range: below }, { text: '\n', range: below }];
    }
    const own: Edit = isBelow
      ? { ...edit, text, range: { ...range, startLineNumber: last + 1, startColumn: 1 } }
      : isTyped
        ? { ...edit, text: `\n${typed}`, range: place(last, endOf(last)) }
        : // The history keeps its place, which has to outlast the robot's lines.
          { ...edit, text: '', range: place(last, endOf(last)) };
    return [...above(range), own];
  });
}

/** A program that is pasted whole brings the lines of another robot. */
function withoutRegion(text: string, header: () => string, language: TextLanguage): string {
  const isOfOneLine = !text.includes('\n') && !text.includes(GEN_CODE_REGION_NAME);
  if (isOfOneLine || !text.trim()) return text;
  const markers = Object.values(markersOf(language));
  return ownLines(text.split(/\r?\n/), header(), language)
    .filter((line) => !markers.some((marker) => line.startsWith(marker)))
    .join('\n');
}
