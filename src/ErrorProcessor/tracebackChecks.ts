/** Recognises one Python error in a traceback. Each check answers null for a line that is not of its kind. */

import { i18n } from '../i18n';
import { getLogger } from '../logger';
import type { Finding } from './Finding';
import { type BlockIds, blockLineOf, checkErrorBlockID } from './lineMapping';

const log = getLogger('tracebackChecks');
log.setHistoryLogger('ErrorProcessing');

export const TRACEBACK_HEADER = 'Traceback (most recent call last):';

export interface PythonError extends Finding {
  type: 'error';
  blockMessage: string;
  /** Indexes of the traceback's header, -1 without one, and of the error line. */
  startLine: number;
  endLine: number;
  /** The error is of no kind that has words of its own: the traceback itself says more. */
  logLines?: true;
}

interface Kind {
  start: RegExp;
  frame: RegExp;
  hasColumn: boolean;
  words(errorLine: string): Pick<PythonError, 'message' | 'blockMessage' | 'logLines'>;
}

const fileFrame = /^ {2}File /;
export const anyFrame = /^ {2}(?:File|line) /;

/** Walks upwards, so the first frame that it meets is the one in which the error happened. */
function locate(allData: readonly string[], endLine: number, { frame, hasColumn }: Kind) {
  const place = { line: -1, column: 0, startLine: -1 };
  for (let index = endLine - 1; index >= 0; index--) {
    const text = allData[index] ?? '';
    if (place.line === -1 && frame.test(text)) {
      place.line = Number(/line (\d+)/.exec(text)?.[1] ?? -1);
      if (hasColumn) place.column = Math.max(0, allData[index + 2]?.indexOf('^') ?? 0);
    } else if (text === TRACEBACK_HEADER) {
      return { ...place, startLine: index };
    }
  }
  log.warn('the error has no traceback above it');
  return place;
}

const check =
  (kind: Kind) =>
  (
    allData: readonly string[],
    currentLine: string,
    lineNumber: number,
    blockIds?: BlockIds,
  ): PythonError | null => {
    if (!kind.start.test(currentLine)) return null;
    const place = locate(allData, lineNumber, kind);
    const blockId = checkErrorBlockID(allData, blockIds);
    return {
      ...kind.words(currentLine),
      ...place,
      blockId,
      blockLine: blockLineOf(place.line, blockId, blockIds),
      type: 'error',
      endLine: lineNumber,
    };
  };

export const checkSyntaxError = check({
  start: /^SyntaxError: /,
  frame: fileFrame,
  hasColumn: true,
  words: () => ({
    message: 'Syntax Error: Check for missing or incorrect syntax.',
    blockMessage: i18n.t('mistake.syntax'),
  }),
});

export const checkTypeError = check({
  start: /^TypeError: /,
  frame: anyFrame,
  hasColumn: true,
  words: (line) => ({
    message: line.replace('TypeError: ', 'TypeError: Found incorrect type - '),
    blockMessage: i18n.t('mistake.type'),
  }),
});

export const checkValueError = check({
  start: /^ValueError: /,
  frame: anyFrame,
  hasColumn: false,
  words: (line) => ({
    message: line.replace('ValueError: ', 'Found unsupported parameter value - '),
    blockMessage: i18n.t('mistake.value'),
  }),
});

export const checkGenericError = check({
  start: /^\w+: /,
  frame: anyFrame,
  hasColumn: true,
  words(line) {
    log.warn('found generic error:', line);
    return { message: `generic: ${line}`, blockMessage: '', logLines: true };
  },
});
