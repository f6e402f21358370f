/** What a C++ compiler says, as findings. */

import { getLogger } from '../logger';
import type { Finding } from './Finding';

const log = getLogger('cppParser');
log.setHistoryLogger('CompilerInterface');

const typeMarker = /(?:warning|error|note):/;

/** The message of one diagnostic, without its place and its type; the empty text when it has none. */
export function parseMessage(errorString: string): string {
  const [afterPlace] = /\s[^\r]*/.exec(errorString) ?? [];
  if (afterPlace === undefined) {
    log.warn(`Could not parse error message for: ${errorString}`);
    return '';
  }
  const message = afterPlace
    .trim()
    .replace(/;$/gm, ';; ')
    .split(/;\s/)
    .filter((piece) => /^(?:error|warning|note)/.test(piece))
    .join(',')
    .replace(/^.*:\s/, '');
  // A blank in the file's path, or a word before the type, leaves nothing above.
  return message || (/(?:warning|error|note):\s*(.*)/.exec(errorString)?.[1] ?? '').trim();
}

/** "error:", "warning:" or "note:"; the empty text when the diagnostic names no type. */
export function parseMessageType(errorString: string): string {
  const [type] = typeMarker.exec(errorString) ?? [];
  if (type === undefined) log.warn(`Could not parse message type for: ${errorString}`);
  return type ?? '';
}

/** File, line, perhaps a column, and then the type. Quoted source lines begin with blanks. */
const diagnostic = /^(\S.*?):(\d+):(?:(\d+):)? ((?:fatal )?(?:warning|error|note):.*)$/;
/** The compiler names the program's own line like this before it complains inside a header. */
const cause = /^(?:In file included from |\s+from )?(\S.*?):(\d+)(?::(\d+))?[:,](?:\s+required from here)?$/;
const linkerError = /undefined reference to .*|multiple definition of .*/;
const isProgram = (file: string) => /\.cpp$/.test(file);

/**
 * The errors and warnings in a compiler's output. What it found inside a header is filed under the program's line that led
 * there; a finding that belongs to no line has line 0.
 */
export function cppParser(output: readonly string[]): Finding[] {
  const findings: Finding[] = [];
  let origin = { line: 0, column: 0 };
  for (const text of output) {
    const [, file = '', line, column = '1', said] = diagnostic.exec(text) ?? cause.exec(text) ?? [];
    if (isProgram(file)) origin = { line: Number(line), column: Number(column) };
    const [unlinked] = linkerError.exec(text) ?? [];
    if (said === undefined) {
      if (unlinked) findings.push({ line: 0, column: 0, message: unlinked, type: 'error' });
      continue;
    }
    const type = parseMessageType(said);
    if (type === 'note:') continue;
    findings.push({ ...origin, message: parseMessage(text), type: type === 'error:' ? 'error' : 'warning' });
  }
  return findings;
}
