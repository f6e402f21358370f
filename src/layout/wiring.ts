/** Joins the window's rules to the services of the other areas. */

import { robotStore } from './robot/robotLink';
import { createRunControl } from './toolbar/runControl';
import { createFileMenu } from './topMenu/fileMenu';
import { createToolsMenu } from './topMenu/toolsMenu';

const nothing = () => {};
/**
 * Made once when the module is first loaded, so everybody who imports it shares the same run
 * control.
 */
export const runControl = createRunControl({
  runner: { setVMCode: nothing, startVM: nothing, stepVM: nothing, stopVM: nothing },
  // Asked of the store at each call, so the answer follows the link. Any connection value other
  // than 2 counts as not connected.
  isConnected: () => robotStore.get().connection === 2,
  connect: async () => false,
  getProgram: () => '<xml/>',
  hasUnsavedChanges: () => false,
  // Answers at once without a dialog: nothing is to be saved, and the question is not to be shown
  // again.
  askToSave: async () => ({ save: false, showAgain: false }),
  save: async () => {},
  explain: nothing,
});
export const fileMenu = createFileMenu(
  { recentFiles: () => [], savesToFileReference: () => true },
  {
    newProject: nothing,
    open: nothing,
    openRecent: nothing,
    save: nothing,
    saveAs: nothing,
    exportPDF: nothing,
  },
);
/**
 * The theme and the languages are functions, so the menu can ask for them anew whenever it builds
 * its list.
 */
export const toolsMenu = createToolsMenu({
  currentTheme: () => 'Pelmora',
  setBlockEditorTheme: nothing,
  setLogicLayout: nothing,
  languages: () => ['en'],
  shortcutOptions: () => [],
  stopSpeech: nothing,
  showWhatsNew: nothing,
});
export const projectActions = { openExample: (_example: unknown) => {} };
