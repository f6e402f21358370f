/** What the edits of a text mean for its project. */
import type { ProjectManager } from '../FileSys/ProjectManager';

const autosaveAfter = 5000;

type Saver = Pick<ProjectManager, 'makeDirty' | 'triggerAutoSave' | 'markClean'>;

/** Answers what to call after each edit, with the numbers of the text before it and after it. */
export function followEdits(saver: Saver): {
  edited(versions: { before: number; now: number }): void;
  reset(): void;
} {
  let contentChangeTimeout: ReturnType<typeof setTimeout> | undefined;
  /** The text with which the project was last clean, and how many edits have come since. */
  let clean: { version: number; edits: number; backAfter(changes: number): boolean } | undefined;
  return {
    edited({ before, now }) {
      const backAfter = saver.markClean();
      if (backAfter) clean = { version: before, edits: 0, backAfter };
      clearTimeout(contentChangeTimeout);
      if (clean?.version === now && clean.backAfter(clean.edits)) return;
      if (clean) clean.edits++;
      saver.makeDirty();
      contentChangeTimeout = setTimeout(() => void saver.triggerAutoSave(), autosaveAfter);
    },
    reset() {
      clearTimeout(contentChangeTimeout);
      clean = undefined;
    },
  };
}
