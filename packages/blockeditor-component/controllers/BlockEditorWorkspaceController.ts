import { ARRAY2D_VARIABLE_TYPE, LIST_VARIABLE_TYPE } from '../constants';
import { withoutEvents } from '../events';
import { forgetWordWidths } from '../fields';
import { JavaScript } from '../generators';
import { Blockly } from '../library';
import { offerMyBlocks, settleArguments } from '../myBlocks';
import { clearWorkspace, domToWorkspace, tryProgram, workspaceToDom } from '../programXml';
import { Themes } from '../themes';
import type { ToolboxDefinition } from '../toolbox';
import { EditorFlyout, isRoomForBoth } from '../toolbox/flyout';
import { endAdviceWithMove } from '../toolbox/takenByKeys';
import type { EditorVariable } from '../variables';
import { BlockEditorWorkspaceBaseController, getControllerLog } from './BlockEditorWorkspaceBaseController';
import { hideFarStacks } from './farStacks';
import { makeRoomForGrowth } from './growingScripts';
import { whenHandsAreFree } from './handsFree';
import { ProgramPlace } from './programPlace';

/** By then, what is drawn after a new editor has had its turn. In milliseconds. */
const restOfPalette = 1000;

/** Drives the workspace in which people write their program. */
export class BlockEditorWorkspaceController extends BlockEditorWorkspaceBaseController {
  private place?: ProgramPlace;
  isAutoClosedEnabled = false;
  lastAutoCollapseState = false;
  /** Runs at the end of every `setAutoCollapse`. */
  postResize: (() => void) | undefined;
  /** Runs when every block was rebuilt: signs on blocks are no part of the program. */
  onRebuilt: (() => void) | undefined;
  BLOCKEDITOR_FLYOUT_TOOLBOX_WIDTH = 280;
  BLOCKEDITOR_TOOLBOX_CATEGORY_WIDTH = 60;

  constructor(mediaPath: string, startScale: number, monitor: boolean) {
    super(mediaPath, startScale, monitor);
  }

  private get flyout(): EditorFlyout | undefined {
    const flyout = this.workspace?.getToolbox()?.getFlyout();
    return flyout instanceof EditorFlyout ? flyout : undefined;
  }

  override injectBlockEditor(container: HTMLElement, rtlEnabled: boolean): void {
    super.injectBlockEditor(container, rtlEnabled);
    const { workspace } = this;
    if (!workspace) return;
    offerMyBlocks(workspace);
    endAdviceWithMove(workspace);
    hideFarStacks(workspace);
    makeRoomForGrowth(workspace);
    // What was cut or copied outlives the workspace that it was in. The library would paste into that one only.
    Blockly.clipboard.setLastCopiedWorkspace(workspace);
    this.flyout?.setAutoClose(this.isAutoClosedEnabled);
    this.place = this.workspace && new ProgramPlace(this.workspace, this.startScale);
  }

  /** Shows a program in place of the present one. Fails, and changes nothing, when a block of it can't be made. */
  showProgram(program: Element): void {
    const { workspace } = this;
    if (!workspace) return;
    tryProgram(program);
    withoutEvents(() => {
      // A block that is being dragged goes with its program.
      workspace.cancelCurrentGesture();
      clearWorkspace(workspace);
      domToWorkspace(program, workspace);
    });
    this.place?.show();
    workspace.clearUndo();
    Blockly.Events.fire(new Blockly.Events.FinishedLoading(workspace));
  }

  /**
   * Draws every block anew. Nothing is cleared before the same blocks could be made elsewhere: a block that has become
   * impossible would take all that follow it along, without a way back.
   */
  rebuildWorkspaceBlocks(): void {
    const { workspace } = this;
    if (!workspace) return;
    const program = workspaceToDom(workspace);
    const selected = Blockly.common.getSelected();
    const { scrollX, scrollY } = workspace;
    try {
      tryProgram(program);
      withoutEvents(() => {
        clearWorkspace(workspace);
        domToWorkspace(program, workspace);
        // An empty workspace has nowhere to scroll to.
        workspace.scroll(scrollX, scrollY);
        this.alignToStartBlock();
      });
      this.onRebuilt?.();
      const again = selected instanceof Blockly.BlockSvg && workspace.getBlockById(selected.id);
      if (again) Blockly.common.setSelected(again);
    } catch (error) {
      getControllerLog().debug('error rebuilding workspace blocks: ', error);
    }
    setTimeout(() => getControllerLog().debug('undo stack', workspace.getUndoStack().length), 100);
  }

  alignToStartBlock(): void {
    this.place?.bringIntoSight();
  }

  /** As when the program is opened. */
  showStart(): void {
    this.place?.show();
  }

  /** How much of the editor belongs to the palette, in pixels. */
  getPaletteEdge(): number {
    return this.place?.getPaletteEdge() ?? 0;
  }

  /** Whether an editor of this width, in pixels, has room for the program beside an open palette. */
  hasRoomForPalette(width: number): boolean {
    return isRoomForBoth(width - (this.workspace?.getToolbox()?.getWidth() ?? 0));
  }

  /** For whatever changes the room that the program has. */
  changeRoom(change: () => void): void {
    if (this.place) this.place.keepThrough(change);
    else change();
  }

  /** Shows the blocks in another theme; pictures on blocks go with it, so the blocks are rebuilt. */
  setTheme(name: string): void {
    const theme = Themes[name];
    this.theme = name;
    if (!theme || this.workspace?.getTheme() === theme) return;
    this.workspace?.setTheme(theme);
    this.refreshAll();
  }

  /** Draws words and blocks in the sizes that the theme's font has by now. */
  measureAgain(): void {
    const { workspace } = this;
    if (!workspace) return;
    forgetWordWidths();
    workspace.setTheme(workspace.getTheme());
    // The palette stands beside the categories, which are as wide as their names.
    this.changeRoom(() => this.resizeWorkspace());
    this.refreshAll();
  }

  /** Shows another palette. The category that was open stays open, if the new palette has it. */
  setToolbox(definition: ToolboxDefinition): void {
    this.toolbox = definition;
    const { workspace } = this;
    const toolbox = workspace?.getToolbox();
    if (!workspace || !toolbox) return;
    const isOpen = Boolean(toolbox.getSelectedItem());
    const chosen = this.getChosenCategory();
    const keyboardIsIn = Blockly.getFocusManager().getFocusedTree();
    const hadKeyboard = keyboardIsIn === toolbox || keyboardIsIn === toolbox.getFlyout()?.getWorkspace();
    toolbox.clearSelection();
    workspace.updateToolbox(definition as unknown as Blockly.utils.toolbox.ToolboxInfo);
    if (!isOpen) return;
    this.openCategory(chosen);
    if (hadKeyboard) toolbox.getSelectedItem()?.getFocusableElement().focus();
  }

  private getCategories(): Blockly.IToolboxItem[] {
    const toolbox = this.workspace?.getToolbox();
    return toolbox instanceof Blockly.Toolbox
      ? toolbox.getToolboxItems().filter((item) => item.isSelectable())
      : [];
  }

  /**
   * The id of the open category, to open it again later. The topmost one has none: whichever is topmost then takes its place.
   * After adding wheels, people want to see the blocks that drive.
   */
  getChosenCategory(): string | undefined {
    const open = this.workspace?.getToolbox()?.getSelectedItem();
    return open === this.getCategories()[0] ? undefined : open?.getId();
  }

  /** Opens the category with the id. Without one, some category is open afterwards. */
  openCategory(id?: string): void {
    const toolbox = this.workspace?.getToolbox();
    const open = toolbox?.getSelectedItem();
    const categories = this.getCategories();
    const wanted = categories.find((item) => item.getId() === id) ?? open ?? categories[0];
    // Choosing an open category again would close it.
    if (toolbox instanceof Blockly.Toolbox && wanted && wanted !== open) toolbox.setSelectedItem(wanted);
  }

  /** For a new editor. A long category would hold up all that people see with it: what is out of sight comes a moment later. */
  openFirstCategory(): void {
    const { flyout } = this;
    flyout?.showInSight(() => this.openCategory());
    setTimeout(whenHandsAreFree, restOfPalette, () => flyout?.showRest());
  }

  /** There are the blocks that move the robot. */
  openTopmostCategory(): void {
    this.openCategory(this.getCategories()[0]?.getId());
  }

  refreshToolbox(): void {
    const toolbox = this.workspace?.getToolbox();
    if (!toolbox) return;
    const wasHidden = this.isAutoClosedEnabled && !toolbox.getFlyout()?.isVisible();
    this.workspace?.refreshToolboxSelection();
    if (wasHidden) toolbox.clearSelection();
  }

  setToolboxWidth(width: number | undefined, categoryMenuWidth = 60, withRefresh = true): void {
    this.BLOCKEDITOR_TOOLBOX_CATEGORY_WIDTH = categoryMenuWidth;
    if (width !== undefined && (width < 50 || width > 600)) {
      getControllerLog().error('invalid toolbox width');
      return;
    }
    if (width !== undefined) this.BLOCKEDITOR_FLYOUT_TOOLBOX_WIDTH = width;
    if (withRefresh) this.refreshAll();
  }

  setToolboxScale(scale: number, withRefresh = true): void {
    if (scale < 0.3 || scale > 3) {
      getControllerLog().error('invalid toolbox scale');
      return;
    }
    if (this.flyout) this.flyout.scale = scale;
    if (withRefresh) this.refreshAll();
  }

  private refreshAll(): void {
    this.refreshToolbox();
    this.rebuildWorkspaceBlocks();
  }

  /** Whether the palette closes by itself after a block was taken, to leave room in a narrow window. */
  setAutoCollapse(value: boolean): void {
    if (value !== this.lastAutoCollapseState || value) {
      this.lastAutoCollapseState = value;
      this.isResizingWorkspaceVar = true;
      this.flyout?.setAutoClose(value);
      this.isAutoClosedEnabled = value;
      this.resetScrollbar();
      if (value && this.flyout?.isVisible()) this.workspace?.getToolbox()?.clearSelection();
    } else {
      getControllerLog().info('auto-collapse is as wanted: nothing to do');
    }
    this.postResize?.();
    this.clearResizeFlag();
    this.setPostResizeTimer();
  }

  private resetScrollbar(): void {
    this.workspace?.scrollbar?.resize();
  }

  /**
   * The section of My Blocks shows its present blocks after a change of layout, and so does that of variables. A section with
   * blocks of its own stays: making them anew would hold the page whenever the console or a panel opens.
   */
  override postResizeFunc(): void {
    const open = this.workspace?.getToolbox()?.getSelectedItem();
    if (open?.isSelectable() && typeof (open as Blockly.ISelectableToolboxItem).getContents() === 'string')
      whenHandsAreFree(() => this.refreshToolbox());
  }

  /** Brings the reporters of My Block inputs in step with the script that the block was moved to. */
  updateMyBlockArgumentVariableBlock(blockId: string): void {
    const block = this.workspace?.getBlockById(blockId);
    if (block) settleArguments(block);
  }

  getBlockCount(countDisable = true): Record<string, number> {
    const counts: Record<string, number> = {};
    for (const block of this.workspace?.getAllBlocks(false) ?? []) {
      if (countDisable || block.isEnabled()) counts[block.type] = (counts[block.type] ?? 0) + 1;
    }
    return counts;
  }

  doesVariableExist(name: string): boolean {
    return !!this.findVariable(name);
  }

  private findVariable(name: string): EditorVariable | undefined {
    return this.workspace?.getAllVariables().find((variable) => variable.getName() === name);
  }

  /** Lists, then 2-D lists. */
  getBlockEditorComplexVariables(): EditorVariable[] | undefined {
    if (!this.workspace) return undefined;
    const map = this.workspace.getVariableMap();
    return [LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE].flatMap(
      (type) => map.getVariablesOfType(type) as EditorVariable[],
    );
  }

  /** The names that the variables have in generated JavaScript. */
  getJavascriptVariableNames(): string[] | undefined {
    return this.workspace && JavaScript.namesOfVariables(this.workspace);
  }

  getVarInfo(name: string, info: string): string | number | undefined | [number, number] {
    const variable = this.findVariable(name);
    if (!variable) return undefined;
    if (info === 'type') return variable.getType();
    if (info !== 'size') return undefined;
    const { arrayLength = 0, arrayWidth = 0 } = variable;
    if (variable.getType() === LIST_VARIABLE_TYPE) return arrayLength;
    return variable.getType() === ARRAY2D_VARIABLE_TYPE ? [arrayLength, arrayWidth] : undefined;
  }

  hightlightBlock(id: string): void {
    const block = this.workspace?.getBlockById(id);
    if (block) Blockly.common.setSelected(block);
  }
}
