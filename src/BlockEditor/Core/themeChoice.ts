/** Which block theme the main workspace shows: the one chosen in the Tools menu, or the high-contrast one of the window. */
import { currentLine } from '../../lines';
import { storageInterface } from '../../StorageInterface';

export const STANDARD_THEME = 'Pelmora';
export const CLASSIC_THEME = 'OLD_THEME';
export const CONTRAST_THEME = 'HIGH_CONTRAST';

const wantsContrast = (): boolean => {
  const chosen = document.documentElement.dataset.theme;
  return chosen === 'contrast' || (!chosen && matchMedia('(prefers-contrast: more)').matches);
};

export function chosenTheme(): string {
  if (wantsContrast()) return CONTRAST_THEME;
  const stored = currentLine.hasQuietTheme ? storageInterface.readKey('selectedTheme') : STANDARD_THEME;
  return stored === CLASSIC_THEME ? CLASSIC_THEME : STANDARD_THEME;
}

/** Calls the listener when the window changes between its normal and its high-contrast look. Answers the end. */
export function onContrastChange(listener: () => void): () => void {
  const observer = new MutationObserver(listener);
  observer.observe(document.documentElement, { attributes: true, attributeFilter: ['data-theme'] });
  const query = matchMedia('(prefers-contrast: more)');
  query.addEventListener('change', listener);
  return () => {
    observer.disconnect();
    query.removeEventListener('change', listener);
  };
}
