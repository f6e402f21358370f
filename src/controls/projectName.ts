import { createStore } from '../store';

/** The name that the top bar shows; empty until there is a project. */
export const projectNameStore = createStore({ projectName: '' });

/** The project manager calls this after it has changed the current project's name. */
export const ON_NAME_CHANGE = {
  updateProjectName: (projectName: string): void => projectNameStore.set({ projectName }),
};
