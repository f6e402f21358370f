/** Small texts that outlast the page: user choices, the last project, notices already shown. */
import { getLogger } from '../logger';

const log = getLogger('PelmoraLocalStorage');

/** What the browser itself keeps. It may be blocked or full. */
export const lastingStorage = {
  readKey(key: string): string | null {
    try {
      return localStorage.getItem(key);
    } catch (error) {
      log.debug('storage cannot be read', error);
      return null;
    }
  },
  /** Answers false when the browser does not take the text. What was there before stays. */
  writeKey(key: string, value: string): boolean {
    try {
      localStorage.setItem(key, value);
      return true;
    } catch (error) {
      log.warn('storage takes no more:', key, error);
      return false;
    }
  },
  clearKey(key: string): void {
    try {
      localStorage.removeItem(key);
    } catch (error) {
      log.debug('storage cannot be cleared', error);
    }
  },
  listKeys(): string[] {
    try {
      return Object.keys(localStorage);
    } catch (error) {
      log.debug('storage cannot be read', error);
      return [];
    }
  },
};

/** Where the browser keeps nothing, the texts last as long as the page. */
const fallback = new Map<string, string>();

export const storageInterface = {
  readKey: (key: string): string | null => fallback.get(key) ?? lastingStorage.readKey(key),
  /** Answers false when the text is kept for this page only. */
  writeKey(key: string, value: string): boolean {
    const isKept = lastingStorage.writeKey(key, value);
    if (isKept) fallback.delete(key);
    else fallback.set(key, value);
    return isKept;
  },
  clearKey(key: string): void {
    fallback.delete(key);
    lastingStorage.clearKey(key);
  },
};

export const PROJECT_DATA_KEY = 'PelmoraProjectData';
export const PROJECT_NAME_KEY = 'PelmoraProjectName';
export const TARGET_GEN_KEY_MIBO = 'MiboTargetGeneration';
