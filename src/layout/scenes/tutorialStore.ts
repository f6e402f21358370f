import type { TutorialRecord } from '../../data/TutorialsData';
import { createStore } from '../../store';

/** The tutorial that is being followed, and how far. */
export const tutorialStore = createStore<{ tutorial: TutorialRecord | null; step: number }>({
  tutorial: null,
  step: 0,
});
