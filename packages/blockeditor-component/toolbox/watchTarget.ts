import type { EditorBlock } from '../block';
import { Blockly } from '../library';
import { getWatching, watchableOf } from './watching';

const { DELETE_AREA, DRAG_TARGET } = Blockly.ComponentManager.Capability;

export interface WatchPlace {
  /** The part of the page that takes blocks just now. */
  find(): Element | undefined;
  onDropped(isWatched: boolean): void;
}

/** A reporter that is dropped here is watched, as if its box had been ticked. The program stays as it was. */
class WatchTarget extends Blockly.DeleteArea {
  override id = 'watchTarget';

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    private readonly place: WatchPlace,
  ) {
    super();
  }

  override getClientRect(): Blockly.utils.Rect | null {
    const box = this.place.find()?.getBoundingClientRect();
    return box ? Blockly.utils.Rect.from(box) : null;
  }

  /** A block that this very drag has taken from the palette has no place to go back to. */
  override wouldDelete(dragged: Blockly.IDraggable): boolean {
    const group = Blockly.Events.getGroup();
    const isItsBirth = (event: Blockly.Events.Abstract) =>
      event instanceof Blockly.Events.BlockCreate && event.group === group;
    return dragged instanceof Blockly.BlockSvg && this.workspace.getUndoStack().some(isItsBirth);
  }

  override shouldPreventMove(dragged: Blockly.IDraggable): boolean {
    return !this.wouldDelete(dragged);
  }

  override onDrop(dragged: Blockly.IDraggable): void {
    if (!(dragged instanceof Blockly.BlockSvg)) return;
    const { canMonitor, isVariableGetter } = dragged as EditorBlock;
    const watching = canMonitor || isVariableGetter ? getWatching() : undefined;
    const value = watchableOf(dragged);
    watching?.setWatched(value, true);
    this.place.onDropped(watching?.isWatched(value) ?? false);
  }
}

export function addWatchTarget(workspace: Blockly.WorkspaceSvg, place: WatchPlace): void {
  const component = new WatchTarget(workspace, place);
  workspace
    .getComponentManager()
    .addComponent({ component, weight: 0, capabilities: [DRAG_TARGET, DELETE_AREA] }, true);
}
