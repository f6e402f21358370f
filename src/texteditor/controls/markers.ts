import type { Finding } from '../../ErrorProcessor/Finding';
import { type Marker, MarkerSeverity } from '../codeEditor';
import type { File } from '../models/File';

/** A finding is underlined from its column to the end of its line; one without a column, in all of its line. */
export const toMarkers = (findings: readonly Finding[], { buffer }: File): Marker[] =>
  findings
    .filter(({ line }) => line >= 1 && line <= buffer.getLineCount())
    .map(({ line, column, message, type }) => {
      const endColumn = buffer.getLineMaxColumn(line);
      const first = buffer.getLineFirstNonWhitespaceColumn(line);
      return {
        message,
        severity: type === 'error' ? MarkerSeverity.Error : MarkerSeverity.Warning,
        startLineNumber: line,
        startColumn: Math.max(1, Math.min(Math.max(column, first), endColumn - 1)),
        endLineNumber: line,
        endColumn,
      };
    });
