/** Versions kept under a key, such as the newest notice that was shown. */
import { storageInterface } from './PelmoraLocalStorage';

export const getLocalStorageVersion = async (key: string): Promise<string> =>
  storageInterface.readKey(key) || '0.0.0.0';

export const setLocalStorageVersion = async (key: string, version: string): Promise<void> =>
  void storageInterface.writeKey(key, version);
