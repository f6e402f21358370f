/** What the edits of a text mean for its project. */
import type { ProjectManager } from '../FileSys/ProjectManager';

const autosaveAfter = 5000;

type Saver = Pick<ProjectManager, 'makeDirty' | 'triggerAutoSave'>;

/** Answers what to call after each edit. */
export function followEdits(saver: Saver): { edited(): void; reset(): void } {
  let contentChangeTimeout: ReturnType<typeof setTimeout> | undefined;
  const reset = () => clearTimeout(contentChangeTimeout);
  return {
    edited() {
      reset();
      saver.makeDirty();
      contentChangeTimeout = setTimeout(() => void saver.triggerAutoSave(), autosaveAfter);
    },
    reset,
  };
}
