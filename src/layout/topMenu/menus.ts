/** The two menus of the top bar, joined to what they act on. */
import { showBlockKeys } from '../../Accessibility/blockKeys';
import { buildTopMenuShortcutOptions } from '../../Accessibility/KeyboardShortcuts';
import { orvaneSpeechSynthesis } from '../../Accessibility/OrvaneSpeechSynthesis';
import { appState } from '../../AppInfo';
import { createBlockSet } from '../../BlockEditor/blockSet';
import { menuStore } from '../../controls/topMenu';
import { projectManager } from '../../FileSys/ProjectManager';
import { recentListStore, refreshRecentList } from '../../FileSys/recentList';
import { languagesWithTexts } from '../../i18n';
import { storageInterface } from '../../StorageInterface';
import { rebuildToolbox } from '../../toolboxController';
import { WHATSNEWPORTAL } from '../../widget/WhatsNew';
import { projectActions } from '../projectActions';
import { currentTheme, setBlockEditorTheme, themes } from '../theme';
import { createFileMenu } from './fileMenu';
import { createToolsMenu, logicLayoutKey } from './toolsMenu';

function setLogicLayout(value: string): void {
  void appState.setAppState({ logicCategoryExpanded: value });
  storageInterface.writeKey(logicLayoutKey, value);
  createBlockSet();
  // The state and the stored value are both in place by then.
  setTimeout(rebuildToolbox);
}

// Other windows may have left work, or opened it, since the menu was open last.
menuStore.subscribe(() => {
  if (menuStore.get().openMenu === 'file_menu') void refreshRecentList();
});

export const { getFileMenuOptions } = createFileMenu(
  {
    recentFiles: () => recentListStore.get().projects,
    savesToFileReference: projectManager.isSaveEnabled,
  },
  projectActions,
);

export const { getToolsMenuOptions } = createToolsMenu({
  themes,
  currentTheme,
  setBlockEditorTheme,
  setLogicLayout,
  languages: languagesWithTexts,
  shortcutOptions: buildTopMenuShortcutOptions,
  showBlockKeys,
  stopSpeech: orvaneSpeechSynthesis.stop,
  showWhatsNew: () => void WHATSNEWPORTAL.showWhatsNew(),
});
