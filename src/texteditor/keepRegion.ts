import { findRegion } from '../FileSys/ProjectData/generatedRegion';
import type { TextLanguage } from '../lines/types';
import type { File } from './models/File';

/**
 * Undo and Redo change the text, and not the robot: what the system has written into it stays. Its own edits are passed
 * over, so that each Undo takes back something of the user's, and Redo brings it back.
 */
export function keepRegion(file: File, language: TextLanguage, write: () => void): void {
  const { buffer } = file;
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
      // Writing the region ends what can be redone, so those steps are made again on top of it.
      const later = wasOwnEdit ? textsToRedo(file) : [];
      while (wasOwnEdit && buffer.canUndo()) {
        wasOwnEdit = false;
        void buffer.undo();
      }
      write();
      const steps = later.filter((text) => file.edit(text)).length;
      for (let step = 0; step < steps; step++) void buffer.undo();
      isDue = false;
    });
  });
}

/** The text after each step that Redo would make. */
function textsToRedo({ buffer, getValue }: File): string[] {
  const texts: string[] = [];
  while (buffer.canRedo()) {
    void buffer.redo();
    texts.push(getValue());
  }
  for (const _ of texts) void buffer.undo();
  return texts;
}
