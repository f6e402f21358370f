/**
 * Puts the block workspace of the user's program into the window. The program outlives its workspace: when the editor is
 * taken away and put back, because the writing direction or the mode changed, the same blocks are there again.
 */
import {
  BlockEditorWorkspaceController,
  getPathToMedia,
  whenHandsAreFree,
} from '@pelmora/blockeditor-component';
import { MODALCONTROL } from '../controls/dialogs';
import { mainPanelStore } from '../controls/panels';
import { i18n } from '../i18n';
import { buildToolbox, rebuildToolbox } from '../toolboxController';
import { BlockEditor } from './BlockEditorAccess';
import { addMainController, removeMainController } from './BlockEditorController';
import { createBlockSet } from './blockSet';
import { keptProgram } from './Core/keptProgram';
import { settleNames } from './Core/namesInUse';
import { listenTo } from './Core/programListeners';
import { chosenTheme, onContrastChange } from './Core/themeChoice';

export interface MountedWorkspace {
  unmount(): void;
  /** Fits the workspace to its container. */
  resize(): void;
  /** How much of the container belongs to the palette, in pixels. */
  getPaletteEdge(): number;
}

const blockFont = '700 12pt Nunito';

const sizeOf = ({ clientWidth, clientHeight }: HTMLElement) => `${clientWidth} ${clientHeight}`;
const hasSize = ({ clientWidth, clientHeight }: HTMLElement) => clientWidth > 0 && clientHeight > 0;

export function mountMainWorkspace(container: HTMLElement, { rtl }: { rtl: boolean }): MountedWorkspace {
  BlockEditor.Procedures.externalProcedureDefCallback ??= (data, answer) =>
    MODALCONTROL.ShowMyBlocks(data, answer, i18n.dir() === 'rtl');
  const controller = new BlockEditorWorkspaceController(getPathToMedia(), 0.8, false);
  // It is made to fit. Browsers report its first size as a change, too.
  let shownSize = sizeOf(container);
  /** A frame may be hidden while it loads: words have no size then, and the program no place. */
  let isMeasured = hasSize(container);
  controller.toolbox = buildToolbox() ?? controller.toolbox;
  controller.theme = chosenTheme();
  controller.onRebuilt = settleNames;
  // The library follows the window's size, too. Only who hears of it first sees where the program stood.
  addEventListener('resize', resize, true);
  controller.injectBlockEditor(container, rtl);
  const workspace = controller.blockEditorWorkspace;
  if (!workspace) throw new Error('the library made no workspace');
  addMainController(controller);
  listenTo(workspace);
  /** The styles leave out the button for it where the palette always closes by itself. */
  const wantsPaletteClosed = () => {
    const isNarrow = !controller.hasRoomForPalette(container.clientWidth);
    container.classList.toggle('is_narrow', isNarrow);
    return isNarrow || mainPanelStore.get().isToolboxCollapsed;
  };
  // The open palette takes room: the program is placed beside it.
  if (wantsPaletteClosed()) controller.setAutoCollapse(true);
  else controller.openFirstCategory();
  keptProgram.showIn(controller);

  // Blocks are as wide as their words: they are measured again when the page's own font has arrived.
  const measureAgain = () => {
    if (!document.fonts.check(blockFont)) return;
    document.fonts.removeEventListener('loadingdone', measureAgain);
    whenHandsAreFree(() => controller.measureAgain());
  };
  const awaitFont = () => {
    if (document.fonts.check(blockFont)) return;
    // Until then the blocks keep the system's font. It may come with a later try.
    document.fonts.addEventListener('loadingdone', measureAgain);
    document.fonts.load(blockFont).catch(() => {});
  };
  awaitFont();

  const showTexts = () =>
    whenHandsAreFree(() => {
      createBlockSet();
      rebuildToolbox();
      controller.rebuildWorkspaceBlocks();
      controller.nameParts();
    });
  i18n.on('languageChanged', showTexts);
  const endContrast = onContrastChange(() => whenHandsAreFree(() => controller.setTheme(chosenTheme())));

  /** The category that was open when the palette gave way. */
  let category: string | undefined;
  function shareRoom(): void {
    const closes = wantsPaletteClosed();
    const closed = controller.lastAutoCollapseState;
    controller.changeRoom(() => {
      // The palette gives way before the workspace shrinks, and comes back once there is room for both.
      if (closes && !closed) {
        category = controller.getChosenCategory();
        controller.setAutoCollapse(true);
      }
      controller.resizeWorkspace();
      if (closed && !closes) {
        controller.setAutoCollapse(false);
        controller.openCategory(category);
      }
    });
  }
  let wasCollapsed = mainPanelStore.get().isToolboxCollapsed;
  const endChoice = mainPanelStore.subscribe(() => {
    // The side panel opens in this store too, and its change of size is still to come.
    const { isToolboxCollapsed } = mainPanelStore.get();
    if (isToolboxCollapsed !== wasCollapsed) shareRoom();
    wasCollapsed = isToolboxCollapsed;
  });

  function resize(): void {
    const size = sizeOf(container);
    if (size === shownSize) return;
    shownSize = size;
    shareRoom();
    if (isMeasured || !hasSize(container)) return;
    isMeasured = true;
    awaitFont();
    controller.measureAgain();
    controller.showStart();
  }

  return {
    unmount() {
      removeEventListener('resize', resize, true);
      document.fonts.removeEventListener('loadingdone', measureAgain);
      endChoice();
      i18n.off('languageChanged', showTexts);
      endContrast();
      keptProgram.keep(controller);
      removeMainController(controller);
      controller.disposeWorkspace();
    },
    resize,
    getPaletteEdge: () => controller.getPaletteEdge(),
  };
}
