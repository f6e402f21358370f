/** Where the program stands in its window: at first, and when the parts around it open, close or change their size. */
import { inOneStep } from '../events';
import { Blockly } from '../library';
import { giveFreePlace } from '../pasting';
import { EditorFlyout, intoMargin } from '../toolbox/flyout';

/** Room between the program's first block and the workspace's corner, in pixels. Buttons may lie along the upper edge. */
const START_MARGIN = 40;
const TOP_MARGIN = 72;
/** The zoom buttons stand in the end's lower corner. In pixels, with their margins. Whoever comes near them asks here. */
export const zoomCorner = { width: 92, height: 190 };
/** Even a program of one short block needs room for the next one, in pixels. */
const LEAST_WIDTH = 240;
/** Of a script with less than this in sight nobody sees what it is, in pixels. */
const LEAST_IN_SIGHT = 20;
/** Below this zoom the words on blocks are hard to read. */
const SMALLEST_FIT = 0.5;

export class ProgramPlace {
  /** The zoom that was chosen for the last program and not by its reader. */
  private fittedScale?: number;

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    private readonly usualScale: number,
  ) {
    workspace.addChangeListener((event) => {
      const { BlockChange, BlockDrag, CommentDrag } = Blockly.Events;
      const { blockId = '', group } = event as Blockly.Events.BlockBase;
      const block = workspace.getBlockById(blockId);
      const isDropped = event instanceof BlockDrag && !event.isStart;
      if (isDropped) this.bringBack(block, group);
      // For a block that is put down beside the program, the program's start would go under the palette.
      if (event instanceof BlockChange || (isDropped && block?.getParent())) this.follow(block);
      if (event instanceof CommentDrag && !event.isStart)
        this.bringBack(workspace.getCommentById(event.commentId ?? ''), group);
    });
    // The library tidies up into the corner, against the palette and under the buttons, and lays blocks under notes.
    const cleanUp = workspace.cleanUp.bind(workspace);
    workspace.cleanUp = () => {
      inOneStep(() => {
        cleanUp();
        // Notes look for a place in sight, so the program is shown first.
        this.showStart();
        for (const note of workspace.getTopComments()) giveFreePlace(note);
      });
    };
    // The library zooms around the middle of the view. A program that begins beside it would grow out of the window.
    const zoomCenter = workspace.zoomCenter.bind(workspace);
    workspace.zoomCenter = (steps) => {
      const { x, y } = this.getCorner();
      const { absoluteLeft, viewWidth, viewHeight } = workspace.getMetrics();
      const isInSight = x >= absoluteLeft && x <= absoluteLeft + viewWidth && y >= 0 && y <= viewHeight;
      if (isInSight) workspace.zoom(x, y, steps);
      else zoomCenter(steps);
    };
    // With the normal size the library shows the middle of the program, which is no place in a long one.
    workspace.scrollCenter = () => {
      const height = workspace.getBlocksBoundingBox().getHeight() * workspace.scale;
      if (height > workspace.getMetrics().viewHeight) this.bringIntoSight();
      else this.showStart();
    };
  }

  /** Where the program begins, in pixels from the editor's upper left corner. */
  private getCorner(): { x: number; y: number } {
    const { RTL, scale, scrollX, scrollY } = this.workspace;
    const { left, right, top } = this.workspace.getBlocksBoundingBox();
    const { absoluteLeft } = this.workspace.getMetrics();
    return { x: absoluteLeft + scrollX + (RTL ? right : left) * scale, y: scrollY + top * scale };
  }

  /** Shows a program that is opened from its start. */
  show(): void {
    if (!this.workspace.isVisible()) return;
    this.fit();
    this.showStart();
  }

  /** Brings a program that is out of sight back into it. One that can be seen stays where it is. */
  bringIntoSight(): void {
    const { workspace } = this;
    if (workspace.isVisible() && !workspace.getTopBlocks(false).some((script) => this.isInSight(script)))
      this.showStart();
  }

  private isInSight(piece: Blockly.IBoundedElement): boolean {
    const { top, left, width, height } = this.workspace.getMetricsManager().getViewMetrics(true);
    const edge = LEAST_IN_SIGHT / this.workspace.scale;
    const sight = new Blockly.utils.Rect(top + edge, top + height - edge, left + edge, left + width - edge);
    return sight.intersects(piece.getBoundingRectangle());
  }

  /** A block may be too long for its new place, or get so while it is changed. A loop that is higher than the window stays where it is. */
  private follow(changed: Blockly.BlockSvg | null): void {
    if (changed?.isShadow()) this.follow(changed.getParent());
    if (!changed || changed !== Blockly.common.getSelected()) return;
    const { top, width, height } = this.workspace.getMetricsManager().getViewMetrics(true);
    const { left, right } = changed.getBoundingRectangleWithoutChildren();
    const middle = top + height / 2;
    if (right - left < width)
      this.workspace.scrollBoundsIntoView(new Blockly.utils.Rect(middle, middle, left, right));
  }

  /** What is let go over the console or a panel would lie under it, where nobody finds it. It goes back to the edge. */
  private bringBack(dropped: unknown, group: string): void {
    const { workspace } = this;
    const { BlockSvg, bumpObjects, comments, Events } = Blockly;
    const isBlock = dropped instanceof BlockSvg && !dropped.getParent();
    if (!isBlock && !(dropped instanceof comments.RenderedWorkspaceComment)) return;
    if (this.isInSight(dropped)) return;
    Events.setGroup(group);
    bumpObjects.bumpIntoBounds(workspace, workspace.getMetricsManager().getViewMetrics(true), dropped);
    Events.setGroup(false);
  }

  /**
   * Does what changes the room for the program. One that is seen from edge to edge stays where it is on the screen. Only where a
   * part of it would be covered then is it placed anew. Of a larger program the same part is seen beside the palette.
   */
  keepThrough(change: () => void): void {
    this.keepPlace(change);
    this.showWarningsWhole();
  }

  /** The words of a warning stand where there was room when they were shown. */
  private showWarningsWhole(): void {
    const { top, left, width, height } = this.workspace.getMetricsManager().getViewMetrics(true);
    const sight = new Blockly.utils.Rect(top, top + height, left, left + width);
    for (const block of this.workspace.getAllBlocks(false)) {
      const icon = block.getIcon(Blockly.icons.WarningIcon.TYPE);
      const words = icon?.getBubble()?.getBoundingRectangle();
      const isWhole =
        !words || (sight.contains(words.left, words.top) && sight.contains(words.right, words.bottom));
      if (!isWhole) void icon?.setBubbleVisible(false).then(() => icon.setBubbleVisible(true));
    }
  }

  private keepPlace(change: () => void): void {
    const { workspace } = this;
    const wasWhole = workspace.isVisible() && this.isWhole();
    const before = this.getDistance();
    change();
    if (!wasWhole || !workspace.isVisible()) return;
    const moved = before - this.getDistance();
    const stay = workspace.scrollX + (workspace.RTL ? -moved : moved);
    workspace.scroll(stay, workspace.scrollY);
    if (Math.abs(this.getDistance() - before) >= 1 || !this.isWhole())
      workspace.scroll(this.getStart().x, workspace.scrollY);
  }

  /** How much of the editor belongs to the palette, in pixels. The program has the rest. */
  getPaletteEdge(): number {
    const { svgWidth, viewWidth, absoluteLeft } = this.workspace.getMetrics();
    return this.workspace.RTL ? svgWidth - viewWidth - absoluteLeft : absoluteLeft;
  }

  /** From the edge of the editor at which the palette stands to where the program's places are counted from, in pixels. */
  private getDistance(): number {
    const { RTL, scrollX } = this.workspace;
    const { svgWidth, absoluteLeft } = this.workspace.getMetrics();
    return RTL ? svgWidth - absoluteLeft - scrollX : absoluteLeft + scrollX;
  }

  /** What the program takes of the width, in pixels. */
  private getWidth(): number {
    return Math.max(this.workspace.getBlocksBoundingBox().getWidth() * this.workspace.scale, LEAST_WIDTH);
  }

  private isWhole(): boolean {
    const { RTL, scale } = this.workspace;
    const { left, width } = this.workspace.getMetricsManager().getViewMetrics();
    const program = this.workspace.getBlocksBoundingBox();
    const start = RTL ? left + width - program.right * scale : program.left * scale - left;
    // Places are counted in parts of a pixel, which come to a little more or less each time.
    return start > intoMargin - 1 && start + this.getWidth() < width + 1;
  }

  /**
   * A program that is opened is shown a little smaller where it then fits whole, or at least its lines do, and no button lies on its
   * blocks.
   */
  private fit(): void {
    const { workspace } = this;
    const { viewWidth, viewHeight } = workspace.getMetrics();
    const whole = workspace.getBlocksBoundingBox();
    const [width, height] = [whole.getWidth(), whole.getHeight()];
    const besideButtons = (viewWidth - START_MARGIN - zoomCorner.width) / width;
    const aboveButtons = (viewHeight - TOP_MARGIN - zoomCorner.height) / height;
    const fitting = [
      Math.min(
        (viewWidth - 2 * START_MARGIN) / width,
        (viewHeight - TOP_MARGIN - START_MARGIN / 2) / height,
        Math.max(besideButtons, aboveButtons),
      ),
      besideButtons,
    ].find((fit) => fit >= SMALLEST_FIT);
    if (workspace.scale === this.fittedScale) workspace.setScale(this.usualScale);
    if (fitting === undefined || fitting >= workspace.scale) return;
    workspace.setScale(fitting);
    this.fittedScale = workspace.scale;
  }

  private showStart(): void {
    const { x, y } = this.getStart();
    this.workspace.scroll(x, y);
  }

  /**
   * Where to scroll to, so that the whole program stands in the corner if there is room for it, else its first script. A palette
   * that lies over the program while it is open leaves a small one in sight, where that is not under the zoom buttons.
   */
  private getStart(): { x: number; y: number } {
    const { workspace } = this;
    const { scale, RTL, scrollX, scrollY } = workspace;
    const scripts = workspace.getTopBlocks(true);
    const start = scripts.find((block) => block.isHatBlock()) ?? scripts[0];
    if (!start) return { x: scrollX, y: scrollY };
    const { absoluteLeft, viewWidth, viewHeight } = workspace.getMetrics();
    const whole = workspace.getBlocksBoundingBox();
    const width = this.getWidth() + START_MARGIN;
    const height = whole.getHeight() * scale + TOP_MARGIN;
    const hasRoom = width <= viewWidth && height <= viewHeight;
    const { top, left, right } = hasRoom ? whole : start.getBoundingRectangle();
    const flyout = workspace.getFlyout();
    const overlay = flyout instanceof EditorFlyout && flyout.autoClose ? flyout.getColumn() : 0;
    const buttons = height + zoomCorner.height <= viewHeight ? 0 : zoomCorner.width;
    const margin = START_MARGIN + (width + overlay + buttons <= viewWidth ? overlay : 0);
    return {
      x: RTL ? absoluteLeft + viewWidth - margin - right * scale : margin - left * scale,
      y: TOP_MARGIN - top * scale,
    };
  }
}
