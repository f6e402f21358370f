import { getLogger } from '../logger';
import type { Finding } from './Finding';

const log = getLogger('PythonParser');
log.setHistoryLogger('CompilerInterface');

const findingLine = /^line (\d+):(\d+) - (.*)$/;

export type linterOutput = Finding & { type: 'error' };

/** The linter's lines as findings. It counts columns from 0, the editors from 1. Other lines are left out. */
export function PythonParser(errorData: readonly string[]): linterOutput[] {
  return errorData.flatMap((text) => {
    const [, line, column, message] = findingLine.exec(text) ?? [];
    if (message === undefined) return [];
    const finding = { line: Number(line), column: Number(column) + 1, message, type: 'error' } as const;
    log.debug(finding);
    return [finding];
  });
}
