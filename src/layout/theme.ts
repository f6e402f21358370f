/** The colours of the window and of the blocks, chosen in the Tools menu. */
import { getCurrentMainController } from '../BlockEditor/BlockEditorController';
import { CLASSIC_THEME, CONTRAST_THEME, chosenTheme, STANDARD_THEME } from '../BlockEditor/Core/themeChoice';
import { sendGAEvent } from '../GA';
import { currentLine } from '../lines';
import { storageInterface } from '../StorageInterface';
import { rebuildToolbox } from '../toolboxController';
import { showThemeInWindow, themeKey } from './windowTheme';

/** The themes, with the words of the menu and the name that statistics know them by. */
const allThemes = [
  { key: STANDARD_THEME, labelKey: 'Bright', reportedAs: 'Standard' },
  { key: CLASSIC_THEME, labelKey: 'Quiet', reportedAs: 'Classic' },
  { key: CONTRAST_THEME, labelKey: 'High contrast', reportedAs: CONTRAST_THEME },
] as const;

export const themes = allThemes.filter(({ key }) => key !== CLASSIC_THEME || currentLine.hasQuietTheme);

export const currentTheme = chosenTheme;

export function setBlockEditorTheme(theme: string): void {
  storageInterface.writeKey(themeKey, theme);
  showThemeInWindow();
  const controller = getCurrentMainController();
  controller?.setTheme(chosenTheme());
  rebuildToolbox();
  const name = themes.find(({ key }) => key === theme)?.reportedAs ?? theme;
  sendGAEvent(`Set theme to ${name}`, 'Toolbar Actions');
  controller?.rebuildWorkspaceBlocks();
}
