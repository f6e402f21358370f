/**
 * Decides which help is on show: that of the block that was clicked in a workspace, or whose menu asked for help.
 */
import { type AppMode, type AppStateRecord, appState } from '../AppInfo';
import { BlockEditor, type Blockly } from '../BlockEditor/BlockEditorAccess';
import { getCurrentMainController } from '../BlockEditor/BlockEditorController';
import { onMainWorkspace } from '../BlockEditor/Core/programListeners';
import { BLOCKEDITOR_MODAL_CONTROL } from '../controls/dialogs';
import { displayTextHelpEvent, HELPFUNCTION, helpStore } from '../controls/help';
import { MAIN_PANEL_CONTROL, RIGHT_PANEL_CONTROL } from '../controls/panels';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import { findMarkdownByID } from './helpSystemData';
import { showBlockPage, showLandingPage, usesHelpSite } from './sitePages';

const log = getLogger('HelpSystemManager');

let currentSelected = '';

/** Shows a block type's help and remembers it, so that it can be shown again in another language. */
export async function setCurrentSelected(blockType: string): Promise<void> {
  currentSelected = blockType;
  if (usesHelpSite()) return showBlockPage(blockType);
  const markdown = await findMarkdownByID(blockType).catch((error: unknown) => {
    log.error('the help texts could not be loaded:', error);
    return i18n.t('Help could not be loaded');
  });
  // Another block may have been clicked while the texts were loading.
  if (currentSelected === blockType) HELPFUNCTION.updateMarkdown(markdown);
}

/** The block that people mean when they click. A typed-in number or a table's row stands for the block that holds it. */
function getBlock(workspaceId: string, blockId: string): Blockly.Block | null | undefined {
  let block = BlockEditor.Workspace.getById(workspaceId)?.getBlockById(blockId);
  while (block?.outputConnection && (block.isShadow() || !block.isDeletable()) && block.getParent()) {
    block = block.getParent();
  }
  return block;
}

/** The library's events, as far as they are looked at here. */
interface SelectionEvent extends Blockly.Events.Abstract {
  newElementId?: string;
  blockId?: string;
  targetType?: string;
}

/** A click on a block that is selected already asks for its help too: the hint may have taken its place. */
export function onBlockEditorChange(event: SelectionEvent): void {
  const blockId =
    event.type === 'selected'
      ? event.newElementId
      : event.type === 'click' && event.targetType === 'block'
        ? event.blockId
        : undefined;
  const block = blockId && event.workspaceId && getBlock(event.workspaceId, blockId);
  if (block) void setCurrentSelected(block.type);
}

export const removeBlockEditorListeners = (): void => {
  for (const workspace of BlockEditor.Workspace.getAll()) workspace.removeChangeListener(onBlockEditorChange);
};

/** Every workspace hears of it once, however often this runs. */
export function addBlockEditorListeners(): void {
  removeBlockEditorListeners();
  for (const workspace of BlockEditor.Workspace.getAll()) workspace.addChangeListener(onBlockEditorChange);
}

/** After a project load there may be new workspaces. */
export function updateBlockEditorListeners(): void {
  if (appState.getAppState().mode === 'Blocks') addBlockEditorListeners();
}

export function refreshBlockEditorListeners(mode: AppMode): void {
  if (mode === 'Text') removeBlockEditorListeners();
  if (mode === 'Blocks') addBlockEditorListeners();
}

/** The help entry of a block's menu: opens the side panel, whatever it shows. */
export function setAndOpenBlocksHelp(workspaceId: string, blockId: string): void {
  const block = getBlock(workspaceId, blockId);
  if (!block) return;
  // It stands in a dialog, which would cover the panel.
  if (block.type === 'procedures_declaration') {
    BLOCKEDITOR_MODAL_CONTROL.showBlockEditorAlert(i18n.t('myBlock.help'));
    return;
  }
  MAIN_PANEL_CONTROL.setState({ sidePanelActive: true });
  RIGHT_PANEL_CONTROL.openHelpTab();
  HELPFUNCTION.setPinnedStatus(false);
  void setCurrentSelected(block.type);
}

const commandHelp = () => import('../texteditor/components/help/commandHelp');

/** Help for a word of the code editor. */
export async function onTextHelpEvent(search: string): Promise<void> {
  if (!RIGHT_PANEL_CONTROL.isHelpTabOpened()) RIGHT_PANEL_CONTROL.openHelpTab();
  (await commandHelp()).displayTextHelp(search);
}

async function onLanguageChange(): Promise<void> {
  if (appState.getAppState().mode === 'Text') {
    // Whoever has read a command's help has its module too. Others may not be able to fetch it now.
    if (helpStore.get().markdown) (await commandHelp()).showCommandAgain();
    return;
  }
  if (currentSelected) void setCurrentSelected(currentSelected);
  removeBlockEditorListeners();
  await getCurrentMainController()?.waitForWorkspaceReady();
  updateBlockEditorListeners();
}

/** What the help is about: blocks, or the commands of one language. */
const subjectOf = ({ mode, lang }: AppStateRecord) => (mode === 'Text' ? lang : mode);
let subject = subjectOf(appState.getAppState());
function onAppStateChange(state: AppStateRecord): void {
  if (subjectOf(state) === subject) return;
  subject = subjectOf(state);
  currentSelected = '';
  HELPFUNCTION.updateMarkdown('');
  showLandingPage();
  refreshBlockEditorListeners(state.mode);
}

/** Once; what it registers stays for as long as the page does. */
export function startHelp(): void {
  i18n.on('languageChanged', () => void onLanguageChange());
  appState.registerEventListener(onAppStateChange);
  displayTextHelpEvent.registerCallback((search) => void onTextHelpEvent(search));
  // After a text project the workspace is drawn later than the mode changes, and than the project is loaded.
  onMainWorkspace(updateBlockEditorListeners);
  GlobalEventSystem.on('ProjectManager.ProjectLoad', updateBlockEditorListeners);
  GlobalEventSystem.on('HelpSystemManager.setAndOpenBlocksHelp', setAndOpenBlocksHelp);
  updateBlockEditorListeners();
}
