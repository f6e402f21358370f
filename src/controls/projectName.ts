import { DEFAULTPROJECTNAME } from '../globals';
import { createStore } from '../store';

/** The name that the top bar shows. */
export const projectNameStore = createStore({ projectName: DEFAULTPROJECTNAME });

/** The project manager calls this after it has changed the current project's name. */
export const ON_NAME_CHANGE = {
  updateProjectName: (projectName: string): void => projectNameStore.set({ projectName }),
};
