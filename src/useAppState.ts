import { useSyncExternalStore } from 'react';
import { type AppStateRecord, appState } from './AppInfo';

function subscribe(onChange: () => void): () => void {
  appState.registerEventListener(onChange);
  return () => appState.unregisterEventListener(onChange);
}

/** The application state, for a view that follows it. */
export const useAppState = (): AppStateRecord =>
  useSyncExternalStore(subscribe, () => appState.getAppState());
