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

/** Below the imports that the source begins with, each of which may go over several lines. */
function placeOfNewRegion(lines: readonly string[], language: TextLanguage): number {
  const remark = language === 'python' ? /#.*/ : /\/\/.*/;
  let place = 0;
  let isInParentheses = false;
  let goesOn = false;
  for (const [index, line] of lines.entries()) {
    const code = line.replace(remark, '').trimEnd();
    if (!goesOn && code === '' && !line.includes(GEN_CODE_REGION_NAME)) continue;
    if (!goesOn && !/^(from|import|#include|using namespace)\b/.test(code)) break;
    isInParentheses = (isInParentheses || code.includes('(')) && !code.includes(')');
    goesOn = isInParentheses || code.endsWith('\\');
    if (!goesOn) place = index + 1;
  }
  return place;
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
