import { findRegion } from '../FileSys/ProjectData/generatedRegion';
import type { TextLanguage } from '../lines/types';
import type { TextModel } from './codeEditor';

/**
 * Undo and Redo change the text, and not the robot: what the system has written into it stays. Its own edits are passed
 * over, so that each Undo takes back something of the user's.
 */
export function keepRegion(buffer: TextModel, language: TextLanguage, write: () => void): void {
  let wasOwnEdit = false;
  let isDue = false;
  buffer.onDidChangeContent(({ changes, isUndoing, isRedoing }) => {
    const region = (isUndoing || isRedoing) && findRegion(buffer.getLinesContent(), language);
    if (!region) return;
    const isInside = changes.map(
      ({ range: { startLineNumber } }) => startLineNumber > region.start && startLineNumber <= region.end + 1,
    );
    wasOwnEdit = isUndoing && isInside.every(Boolean);
    if (isDue || !isInside.includes(true)) return;
    isDue = true;
    // The library notes the step in its history after it has told of it.
    queueMicrotask(() => {
      while (wasOwnEdit && buffer.canUndo()) {
        wasOwnEdit = false;
        void buffer.undo();
      }
      isDue = false;
      write();
    });
  });
}
