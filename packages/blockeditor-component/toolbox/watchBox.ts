import { Blockly } from '../library';
import { text } from '../texts';
import { getWatching, watchableOf } from './watching';

const { dom, Svg, Rect, aria } = Blockly.utils;

export const watchBoxType = 'watch_box';

/** The check box beside a reporter in the palette: ticked, the monitor shows the value. */
export class WatchBox implements Blockly.IBoundedElement, Blockly.IFocusableNode {
  static readonly size = 28;
  private readonly root: SVGGElement;
  private readonly stopFollowing: () => void;
  private x = 0;
  private y = 0;

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    readonly block: Blockly.BlockSvg,
  ) {
    const { size } = WatchBox;
    const id = Blockly.utils.idGenerator.getNextUniqueId();
    // The layer of the blocks is a list of options, in which a check box has no place.
    this.root = dom.createSvgElement(Svg.G, { id, class: 'block_watch_box' }, workspace.getBubbleCanvas());
    // Fingers need more room than the box itself takes.
    dom.createSvgElement(
      Svg.RECT,
      { x: -8, y: -10, width: size + 16, height: size + 20, class: 'block_watch_target' },
      this.root,
    );
    dom.createSvgElement(
      Svg.RECT,
      { width: size, height: size, rx: 7, class: 'block_watch_frame' },
      this.root,
    );
    dom.createSvgElement(Svg.PATH, { d: 'M7 14.5l5 5L21.5 9', class: 'block_watch_tick' }, this.root);
    this.root.addEventListener('pointerdown', (event) => {
      event.stopPropagation();
      // The browser would give the keyboard to the whole palette, which hands it to its first heading.
      Blockly.getFocusManager().focusNode(this);
    });
    this.root.addEventListener('click', () => this.performAction());
    aria.setRole(this.root, aria.Role.CHECKBOX);
    this.refresh();
    this.stopFollowing = this.follow();
  }

  /** The monitor's own buttons change the choice too, and another word in the block's drop-down is another value. */
  private follow(): () => void {
    const refresh = () => this.refresh();
    const onChange = (event: Blockly.Events.Abstract) => {
      if (event instanceof Blockly.Events.BlockChange && event.blockId === this.block.id) refresh();
    };
    const endWatching = getWatching()?.subscribe(refresh);
    this.workspace.addChangeListener(onChange);
    return () => {
      endWatching?.();
      this.workspace.removeChangeListener(onChange);
    };
  }

  refresh(): void {
    const watched = getWatching()?.isWatched(watchableOf(this.block)) ?? false;
    aria.setState(this.root, aria.State.CHECKED, watched);
    const value = this.block.toStringCustom();
    aria.setState(this.root, aria.State.LABEL, text('watch_value', { value }));
  }

  performAction(): void {
    const watching = getWatching();
    const value = watchableOf(this.block);
    watching?.setWatched(value, !watching.isWatched(value));
    this.refresh();
  }

  getBoundingRectangle(): Blockly.utils.Rect {
    return new Rect(this.y, this.y + WatchBox.size, this.x, this.x + WatchBox.size);
  }

  moveBy(dx: number, dy: number): void {
    this.x += dx;
    this.y += dy;
    this.root.setAttribute('transform', `translate(${this.x},${this.y})`);
  }

  dispose(): void {
    this.stopFollowing();
    this.root.remove();
  }

  getFocusableElement(): SVGElement {
    return this.root;
  }

  getFocusableTree(): Blockly.IFocusableTree {
    return this.workspace;
  }

  onNodeFocus(): void {
    this.workspace.scrollBoundsIntoView(this.getBoundingRectangle());
  }

  onNodeBlur(): void {}

  canBeFocused(): boolean {
    return true;
  }
}

class WatchBoxInflater implements Blockly.IFlyoutInflater {
  load(): Blockly.FlyoutItem {
    throw new Error('check boxes come with their block');
  }

  gapForItem(): number {
    return 0;
  }

  disposeItem(item: Blockly.FlyoutItem): void {
    const element = item.getElement();
    if (element instanceof WatchBox) element.dispose();
  }

  getType(): string {
    return watchBoxType;
  }
}

Blockly.registry.register(Blockly.registry.Type.FLYOUT_INFLATER, watchBoxType, WatchBoxInflater);
