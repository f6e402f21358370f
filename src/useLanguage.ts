import { useSyncExternalStore } from 'react';
import { i18n } from './i18n';

const subscribe = (onChange: () => void) => {
  i18n.on('languageChanged', onChange);
  return () => i18n.off('languageChanged', onChange);
};

/** Draws a component, and all that it draws, again in a newly chosen language. */
export const useLanguage = (): string => useSyncExternalStore(subscribe, () => i18n.language);
