/** The colours of the window. Those of the blocks follow them. */
import { CONTRAST_THEME } from '../BlockEditor/Core/themeChoice';
import { storageInterface } from '../StorageInterface';

export const themeKey = 'selectedTheme';

/** A person's own choice comes before what they have told their system. */
export function showThemeInWindow(): void {
  const stored = storageInterface.readKey(themeKey);
  const wantsContrast = stored ? stored === CONTRAST_THEME : matchMedia('(prefers-contrast: more)').matches;
  document.documentElement.dataset.theme = wantsContrast ? 'contrast' : 'standard';
}

export function startTheme(): void {
  showThemeInWindow();
  matchMedia('(prefers-contrast: more)').addEventListener('change', showThemeInWindow);
}
