/** The stretch of a source that the system writes from the robot's configuration. All other lines are the user's. */
import type { TextLanguage } from '../../lines/types';

export const GEN_CODE_REGION_NAME = 'Pelmora Generated Robot Configuration';

export function markersOf(language: TextLanguage): { start: string; end: string } {
  const kind = language === 'python' ? '#' : '#pragma ';
  return { start: `${kind}region ${GEN_CODE_REGION_NAME}`, end: `${kind}endregion ${GEN_CODE_REGION_NAME}` };
}

/** The lines of its two markers, counted from 0. A marker whose partner was deleted encloses nothing. */
export function findRegion(
  lines: readonly string[],
  language: TextLanguage,
): { start: number; end: number } | undefined {
  const markers = markersOf(language);
  let start = -1;
  for (const [index, line] of lines.entries()) {
    if (line.startsWith(markers.start)) start = index;
    else if (start >= 0 && line.startsWith(markers.end)) return { start, end: index };
  }
  return undefined;
}

const imports = /^(from|import|#include|using namespace)\b/;

/** Below the imports that the source begins with, each of which may go over several lines. */
function placeOfNewRegion(lines: readonly string[], language: TextLanguage): number {
  const remark = language === 'python' ? /#.*/ : /\/\/.*/;
  let place = 0;
  let isInParentheses = false;
  let goesOn = false;
  for (const [index, line] of lines.entries()) {
    const code = line.replace(remark, '').trimEnd();
    if (!goesOn && code === '' && !line.includes(GEN_CODE_REGION_NAME)) continue;
    if (!goesOn && !imports.test(code)) break;
    isInParentheses = (isInParentheses || code.includes('(')) && !code.includes(')');
    goesOn = isInParentheses || code.endsWith('\\');
    if (!goesOn) place = index + 1;
  }
  return place;
}

interface Statement {
  lines: string[];
  text: string;
  /** What it declares. Any other statement goes by its text. */
  name: string;
}

const declared = {
  python: /^(?:def|class) +(\w+)|^(\w+) *=(?!=)/,
  cpp: /(\w+) *[=;({[]/,
};

/** Indented lines and closing brackets belong to the line above them. */
function statementsIn(lines: readonly string[], language: TextLanguage): Statement[] {
  const groups: string[][] = [];
  for (const line of lines) {
    const group = groups.at(-1);
    if (group && /^([\s{})\]]|$)/.test(line)) group.push(line);
    else groups.push([line]);
  }
  return groups.map((group) => {
    const text = group.join('\n').trim();
    const [, ...names] = declared[language].exec(group[0] ?? '') ?? [];
    return { lines: group, text, name: names.find(Boolean) ?? text };
  });
}

/**
 * The user's lines of a text from a file or the clipboard. Its regions go, and what somebody has typed into one stays: all
 * that the system does not declare now.
 */
export function ownLines(lines: readonly string[], written: string, language: TextLanguage): string[] {
  const region = findRegion(lines, language);
  const ofSystem = statementsIn(written.split('\n'), language);
  if (!region) {
    // C++ refuses what is declared twice, though not imports. A whole program brings the same lines as the region.
    const declarations = ofSystem.filter(({ text }) => !imports.test(text));
    const said = new Set(language === 'cpp' ? declarations.map(({ text }) => text) : []);
    return statementsIn(lines, language).flatMap((each) =>
      each.text && said.has(each.text) ? [] : each.lines,
    );
  }
  const names = new Set(['', ...ofSystem.map(({ name }) => name)]);
  const typed = statementsIn(lines.slice(region.start + 1, region.end), language)
    .filter(({ name }) => !names.has(name))
    .map(({ text }) => text);
  return [
    ...ownLines(lines.slice(0, region.start), written, language),
    ...typed,
    ...ownLines(lines.slice(region.end + 1), written, language),
  ];
}

/** A source as a file holds it, with the one region that its robot has now. */
export function sourceOfFile(source: string, content: string, language: TextLanguage): string {
  const { start, end } = markersOf(language);
  // Whatever was once typed before a marker gets a line of its own, and the marker is one again.
  const lines = source.split(/\r\n?|\n/).flatMap((line) => {
    const before = line.slice(0, Math.max(line.indexOf(start), 0));
    return before.trim() ? [before, line.slice(before.length)] : [line];
  });
  const own = (from: number, to?: number) => ownLines(lines.slice(from, to), content, language);
  const region = findRegion(lines, language);
  const all = region ? [...own(0, region.start), start, end, ...own(region.start)] : own(0);
  return withRegion(all.join('\n'), content, language);
}

/** The source of a text project that begins as what the blocks make. */
export const sourceOfBlocks = (blocks: string, header: string, language: TextLanguage): string =>
  withRegion(`\n${blocks}`, header, language);

/** The source with this content in its region. A source without one gets one. */
export function withRegion(source: string, content: string, language: TextLanguage): string {
  const lines = source.split('\n');
  const { start, end } = markersOf(language);
  const region = findRegion(lines, language);
  const from = region?.start ?? placeOfNewRegion(lines, language);
  const inside = content.trim() === '' ? [] : [content.trimEnd()];
  return [
    ...lines.slice(0, from),
    start,
    ...inside,
    end,
    ...lines.slice(region ? region.end + 1 : from),
  ].join('\n');
}
