import { Blockly } from '../library';
import { WatchBox, watchBoxType } from './watchBox';

/** Room between a check box and its block, in workspace units. */
const boxGap = 12;

/**
 * The palette has a column of its own, equally wide for every category, so that the program stays where it is from one to the next.
 * In pixels, by what the window leaves for both.
 */
const columnFor = (room: number): number => Math.round(Math.min(Math.max(380, room * 0.44), 440));
/** Whether the program is left as wide as the palette, if both share this many pixels. Else the palette closes when a block was taken. */
export const isRoomForBoth = (room: number): boolean => room >= 2 * columnFor(room);
/** A category with long words may reach this far into the margin that the program keeps. In pixels. */
export const intoMargin = 32;
/** It is drawn smaller, down to this part of its size, before the program has to give way. */
const gentleFit = 0.84;
/** The longest words of a block take this much, in pixels. Only the block for a long list is longer. */
const longestWidth = 640;
/** The program keeps its first block in sight. */
const leastProgramWidth = 130;
/** Only a window that is too narrow for a block has its category drawn smaller, down to this part of its size. */
const leastFit = 0.78;

// Buttons that fingers can press.
Object.assign(Blockly.FlyoutButton, { TEXT_MARGIN_X: 16, TEXT_MARGIN_Y: 15, BORDER_RADIUS: 10 });

/** The rows of a line's first category take at least this much on average, in pixels. */
const leastRow = 58;

/** The editor has this class while its palette reaches over its edge. */
const reachingOut = 'palette_reaches_out';

/** The frames that show the keyboard to be in the program. The library fits them only when the whole editor is resized. */
function fitFocusRings(workspace: Blockly.WorkspaceSvg): void {
  const { left } = workspace.getMetricsManager().getAbsoluteMetrics();
  const { width } = workspace.getMetricsManager().getViewMetrics();
  const rings = ':scope > :is(.blocklyWorkspaceFocusRing, .blocklyWorkspaceSelectionRing)';
  for (const ring of workspace.getSvgGroup().querySelectorAll(rings)) {
    const inset = Number(ring.getAttribute('y'));
    ring.setAttribute('x', `${left + inset}`);
    ring.setAttribute('width', `${Math.max(0, width - 2 * inset)}`);
  }
}

/** The library keeps to itself how it draws what a category holds. */
interface Drawing {
  createFlyoutInfo(items: Blockly.utils.toolbox.FlyoutItemInfoArray): Blockly.FlyoutItem[];
}

/** How far the blocks of the palette reach. Browsers would lay out the page to tell it, and the blocks know. */
class PaletteMetrics extends Blockly.FlyoutMetricsManager {
  override getContentMetrics(inWorkspaceUnits = false): Blockly.MetricsManager.ContainerRegion {
    const places = this.flyout_.getContents().map((item) => item.getElement().getBoundingRectangle());
    if (places.length === 0) return super.getContentMetrics(inWorkspaceUnits);
    const scale = inWorkspaceUnits ? 1 : this.workspace_.scale;
    const left = Math.min(...places.map((place) => place.left));
    const top = Math.min(...places.map((place) => place.top));
    const width = Math.max(...places.map((place) => place.right)) - left;
    const height = Math.max(...places.map((place) => place.bottom)) - top;
    return { left: left * scale, top: top * scale, width: width * scale, height: height * scale };
  }
}

/** The open category of the palette: its blocks one below the other, check boxes beside those that can be watched. */
export class EditorFlyout extends Blockly.VerticalFlyout {
  /** The palette keeps its size while the program is zoomed. */
  scale = 0.8;
  /** The part of that size at which the open category is drawn. */
  private fit = 1;
  private isHurried = false;
  /** What is not drawn yet of the open category. */
  private rest: Blockly.utils.toolbox.FlyoutItemInfoArray = [];

  constructor(options: Blockly.Options) {
    super(options);
    this.workspace_.setMetricsManager(new PaletteMetrics(this.workspace_, this));
    // Undo means the program, also for the keys of whoever has just pressed something here.
    this.workspace_.undo = (isRedo) => this.targetWorkspace.undo(isRedo);
  }

  override getFlyoutScale(): number {
    return this.scale * this.fit;
  }

  override setVisible(visible: boolean): void {
    super.setVisible(visible);
    if (!visible) this.markReach(false);
  }

  private markReach(reachesOut: boolean): void {
    this.targetWorkspace.getInjectionDiv().classList.toggle(reachingOut, reachesOut);
  }

  /** The library reckons without a palette that stays open when it stands at the right. */
  override getX(): number {
    return this.RTL && this.isVisible() ? this.getRoom() - this.getWidth() : super.getX();
  }

  /** The library lets go of the contents only for others. The check boxes would listen on, and keep all of the editor. */
  override dispose(): void {
    this.rest = [];
    for (const item of this.getContents()) {
      const element = item.getElement();
      if (element instanceof WatchBox) element.dispose();
    }
    super.dispose();
  }

  /** Puts a check box before every block that can be watched. */
  private withBoxes(items: Blockly.FlyoutItem[]): Blockly.FlyoutItem[] {
    return items.flatMap((item) => {
      const block = item.getElement();
      if (!(block instanceof Blockly.BlockSvg) || !block.checkboxInFlyout) return [item];
      return [new Blockly.FlyoutItem(new WatchBox(this.workspace_, block), watchBoxType), item];
    });
  }

  /** The list itself is laid out next, so it is changed in place. */
  override setContents(contents: Blockly.FlyoutItem[]): void {
    contents.splice(0, contents.length, ...this.withBoxes(contents));
    super.setContents(contents);
  }

  protected override layout_(contents: Blockly.FlyoutItem[]): void {
    this.workspace_.scale = this.getFlyoutScale();
    for (const item of contents) {
      const element = item.getElement();
      if (!(element instanceof WatchBox)) element.moveBy(this.startOf(element), 0);
    }
  }

  /** Blocks can grow in the palette, too: those below give way. */
  private placeOneBelowTheOther(elements: Blockly.IBoundedElement[]): void {
    let y = this.MARGIN;
    for (const element of elements) {
      const { top, bottom } = element.getBoundingRectangle();
      if (top !== y) element.moveBy(0, y - top);
      y += bottom - top;
    }
  }

  /** Where the element's leading edge stands: blocks leave room for their check box. */
  private startOf(element: Blockly.IBoundedElement): number {
    const hasBox = element instanceof Blockly.BlockSvg && element.checkboxInFlyout;
    return this.MARGIN * 1.5 + (hasBox ? WatchBox.size + boxGap : 0);
  }

  private placeBoxes(): void {
    for (const item of this.getContents()) {
      const box = item.getElement();
      if (!(box instanceof WatchBox)) continue;
      const block = box.block.getBoundingRectangle();
      const now = box.getBoundingRectangle();
      const x = this.RTL ? block.right + boxGap : block.left - boxGap - WatchBox.size;
      box.moveBy(x - now.left, block.top + (block.getHeight() - WatchBox.size) / 2 - now.top);
    }
  }

  /** Draws only the blocks in sight of the category that is opened meanwhile. */
  showInSight(openCategory: () => void): void {
    this.isHurried = true;
    openCategory();
    this.isHurried = false;
  }

  /** Adds the others. Those that are there stay as they are: somebody may have typed into one. */
  showRest(): void {
    const rest = (this as unknown as Drawing).createFlyoutInfo(this.rest.splice(0));
    if (rest.length === 0) return;
    Blockly.renderManagement.triggerQueuedRenders(this.workspace_);
    this.layout_(rest);
    super.setContents([...this.getContents(), ...this.withBoxes(rest)]);
    this.updateAriaContext();
    this.reflow();
  }

  override show(definition: Parameters<Blockly.Flyout['show']>[0]): void {
    const focus = Blockly.getFocusManager();
    // Screen readers lead from a block straight to another group. The keyboard is on its way then: whoever calls it back fails, and
    // no key would reach any block from then on.
    const { lockFocusStateChanges: isOnItsWay } = focus as unknown as { lockFocusStateChanges: boolean };
    if (isOnItsWay) focus.focusNode = () => {};
    try {
      this.showAnew(definition);
    } finally {
      if (isOnItsWay) Reflect.deleteProperty(focus, 'focusNode');
    }
  }

  /** Its blocks are rebuilt after every change of layout. The keyboard stays at its place among them. */
  private showAnew(definition: Parameters<Blockly.Flyout['show']>[0]): void {
    const elements = (): Blockly.IFocusableNode[] => this.getContents().map((item) => item.getElement());
    const focus = Blockly.getFocusManager();
    const focused = focus.getFocusedNode();
    const place = focused ? elements().indexOf(focused) : -1;
    const rows = Math.ceil(this.targetWorkspace.getInjectionDiv().clientHeight / leastRow);
    const isCut = this.isHurried && rows > 0 && Array.isArray(definition);
    const items = isCut ? [...(definition as Blockly.utils.toolbox.FlyoutItemInfoArray)] : [];
    this.rest = items.splice(rows);
    super.show(isCut ? items : definition);
    this.listOnlyOptions();
    const successor = elements()[place];
    if (successor?.canBeFocused()) focus.focusNode(successor);
  }

  /** To a screen reader the palette is a list of its blocks. What is plugged into one is told with it. */
  private listOnlyOptions(): void {
    const list = this.workspace_.getCanvas();
    for (const inner of list.querySelectorAll('[role="figure"]')) {
      inner.setAttribute('role', 'none');
      inner.setAttribute('aria-hidden', 'true');
    }
    // The library also lets a block own its connections, which are not in the page.
    for (const option of list.querySelectorAll('[role="option"][aria-owns]'))
      option.removeAttribute('aria-owns');
    const owned = list.getAttribute('aria-owns')?.split(' ') ?? [];
    const isOption = (id: string) => document.getElementById(id)?.getAttribute('role') === 'option';
    list.setAttribute('aria-owns', owned.filter(isOption).join(' '));
  }

  /** What belongs to the palette, beside its categories. Where it stays open, the program's room begins behind that. */
  getColumn(): number {
    const reach = this.isVisible() && !this.autoClose ? this.getWidth() - intoMargin : 0;
    return Math.max(columnFor(this.getRoom()), reach);
  }

  /** The width that the palette and the program share. A block for a long list could fill all of it. */
  private getRoom(): number {
    const metrics = this.targetWorkspace.getMetricsManager();
    return metrics.getSvgMetrics().width - metrics.getToolboxMetrics().width;
  }

  /** A palette that closes by itself may lie over what is beside the editor, too. */
  private getReach(): number {
    const { left, right } = this.targetWorkspace.getInjectionDiv().getBoundingClientRect();
    return this.getRoom() + (this.RTL ? left : innerWidth - right);
  }

  /** The block for a long list gets no more than half of the room that a palette which stays open shares with the program. */
  private getWidthFor(widths: number[]): number {
    const room = this.getRoom();
    const column = columnFor(room);
    const words = Math.max(0, ...widths.filter((width) => width <= longestWidth));
    const wanted = words * gentleFit <= column + intoMargin ? Math.min(words, column + intoMargin) : words;
    const list = Math.max(0, ...widths.filter((width) => width > longestWidth));
    if (this.autoClose) return Math.min(list ? longestWidth : wanted, this.getReach());
    return Math.max(column, Math.min(list, room / 2), Math.min(wanted, room - leastProgramWidth));
  }

  protected override reflowInternal_(): void {
    const elements = this.getContents()
      .map((item) => item.getElement())
      .filter((element) => !(element instanceof WatchBox));
    this.placeOneBelowTheOther(elements);
    const widths = elements.map(
      (element) =>
        (this.startOf(element) + element.getBoundingRectangle().getWidth() + this.MARGIN * 2) * this.scale,
    );
    const bar = Blockly.Scrollbar.scrollbarThickness;
    const width = this.getWidthFor(widths.map((each) => each + bar));
    const fitBefore = this.fit;
    // A block that would be cut off even at the least size, such as a long list, does not shrink the others.
    this.fit = Math.min(1, ...widths.map((each) => (width - bar) / each).filter((fit) => fit >= leastFit));
    this.workspace_.scale = this.getFlyoutScale();
    if (this.RTL) {
      for (const element of elements) {
        const { right } = element.getBoundingRectangle();
        element.moveBy(width / this.workspace_.scale - this.startOf(element) - right, 0);
      }
    }
    this.placeBoxes();
    this.listOnlyOptions();
    this.markReach(this.isVisible() && width > this.getRoom());
    if (this.getWidth() === width && this.fit === fitBefore) return;
    this.width_ = width;
    this.position();
    this.targetWorkspace.resizeContents();
    this.targetWorkspace.recordDragTargets();
    fitFocusRings(this.targetWorkspace);
  }
}

/** The program's room begins where the palette's column ends, however far the open category reaches. */
class EditorMetrics extends Blockly.MetricsManager {
  override getFlyoutMetrics(own?: boolean) {
    const metrics = super.getFlyoutMetrics(own);
    const flyout = this.workspace_.getFlyout(own);
    return flyout instanceof EditorFlyout ? { ...metrics, width: flyout.getColumn() } : metrics;
  }
}

Blockly.registry.register(
  Blockly.registry.Type.METRICS_MANAGER,
  Blockly.registry.DEFAULT,
  EditorMetrics,
  true,
);

Blockly.registry.register(
  Blockly.registry.Type.FLYOUTS_VERTICAL_TOOLBOX,
  Blockly.registry.DEFAULT,
  EditorFlyout,
  true,
);
