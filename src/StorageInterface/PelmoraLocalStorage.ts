/** Small texts that outlast the page: user choices, the last project, notices already shown. */
import { getLogger } from '../logger';

const log = getLogger('PelmoraLocalStorage');

/** Where the browser keeps nothing (storage blocked or full), the texts last as long as the page. */
const fallback = new Map<string, string>();

export const storageInterface = {
  readKey(key: string): string | null {
    const keptHere = fallback.get(key);
    if (keptHere !== undefined) return keptHere;
    try {
      return localStorage.getItem(key);
    } catch (error) {
      log.debug('storage cannot be read', error);
      return null;
    }
  },
  /** Answers false when the text is kept for this page only. */
  writeKey(key: string, value: string): boolean {
    try {
      localStorage.setItem(key, value);
      fallback.delete(key);
      return true;
    } catch (error) {
      log.warn('storage takes no more:', key, error);
      fallback.set(key, value);
      return false;
    }
  },
  clearKey(key: string): void {
    fallback.delete(key);
    try {
      localStorage.removeItem(key);
    } catch (error) {
      log.debug('storage cannot be cleared', error);
    }
  },
};

export const PROJECT_DATA_KEY = 'PelmoraProjectData';
export const PROJECT_NAME_KEY = 'PelmoraProjectName';
export const TARGET_GEN_KEY_MIBO = 'MiboTargetGeneration';
