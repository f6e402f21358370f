/** Notes on blocks and between them: whoever adds or opens one can type at once. */
import { inOneStep } from './events';
import { Blockly } from './library';
import { tell } from './stepsAloud';

const { ContextMenuRegistry, ContextMenuItems, Events, comments, icons } = Blockly;
const { registry } = ContextMenuRegistry;
const { Coordinate, Size } = Blockly.utils;
type Coordinate = Blockly.utils.Coordinate;

/** A new note shows a whole sentence. The library's own sizes hold half of one. */
const newNote = new Size(220, 112);
comments.CommentView.defaultCommentSize = newNote;

/** Room between a script and the note beside it, in workspace units. */
const gap = 24;

/** The library tells nobody that a note has another place or size, and a program that was saved before would miss it. */
class NoteLaid extends Events.BlockBase {
  override type = 'note_laid';
  override recordUndo = false;
}

class NoteIcon extends icons.CommentIcon {
  /** Whether the tail ends at the block's end. From the sign it would lie over the block's words. */
  private isBeside = false;

  constructor(block: Blockly.Block) {
    super(block);
    this.setBubbleSize(newNote);
  }

  protected override createBubble(): void {
    // Opening takes a frame. The block may be gone by then, and nothing would ever take its note away.
    if (this.sourceBlock.isDeadOrDying()) return;
    super.createBubble();
    const bubble = this.getBubble();
    if (!bubble) return;
    bubble.setDragging = (isDragging) => {
      if (isDragging) return;
      this.layTail(bubble.getRelativeToSurfaceXY());
      this.tellLaid();
    };
    this.layTail(this.getBubbleLocation() ?? this.getFreePlace());
  }

  /**
   * The library lays notes over the blocks above. One that nobody has moved stands beside its script, as far as the window has
   * room, and at the nearest height where it covers neither a block nor another note there.
   */
  private getFreePlace(): Coordinate {
    const { workspace } = this.sourceBlock as Blockly.BlockSvg;
    const { width, height } = this.getBubbleSize();
    const root = (this.sourceBlock as Blockly.BlockSvg).getRootBlock();
    const script = root.getBoundingRectangle();
    const view = workspace.getMetricsManager().getViewMetrics(true);
    const x = workspace.RTL
      ? Math.max(script.left - gap - width, Math.min(script.right - width, view.left + gap))
      : Math.min(script.right + gap, Math.max(script.left, view.left + view.width - gap - width));
    const wanted = this.getEnd().y - height / 4;
    const others = root.getDescendants(false).flatMap((block) => {
      const note = block !== this.sourceBlock && block.getIcon(icons.CommentIcon.TYPE)?.getBubble();
      const own = block.getBoundingRectangleWithoutChildren();
      return note ? [own, note.getBoundingRectangle()] : own;
    });
    const isFree = (y: number) =>
      !others.some((other) => other.intersects(new Blockly.utils.Rect(y, y + height, x, x + width)));
    const places = [wanted, ...others.flatMap(({ top, bottom }) => [bottom + 1, top - height - 1])];
    const [y = wanted] = places.filter(isFree).sort((a, b) => Math.abs(a - wanted) - Math.abs(b - wanted));
    return new Coordinate(x, y);
  }

  private getEnd(): Coordinate {
    const { sourceBlock, workspaceLocation } = this;
    const { left, right } = (sourceBlock as Blockly.BlockSvg).getBoundingRectangleWithoutChildren();
    const y = workspaceLocation.y + this.getSize().height / 2;
    return new Coordinate(sourceBlock.RTL ? left : right, y);
  }

  /** Points from the note in its place to its block. */
  private layTail(place: Coordinate): void {
    const middle = place.x + this.getBubbleSize().width / 2;
    const end = this.getEnd().x;
    this.isBeside = this.sourceBlock.RTL ? middle <= end : middle >= end;
    this.onLocationChange(this.sourceBlock.getRelativeToSurfaceXY());
    // A place that nobody chose isn't kept with the program.
    Blockly.bubbles.Bubble.prototype.moveDuringDrag.call(this.getBubble(), place);
  }

  private tellLaid(): void {
    Events.fire(new NoteLaid(this.sourceBlock));
  }

  override onSizeChange(): void {
    super.onSizeChange();
    this.tellLaid();
  }

  override onLocationChange(origin: Coordinate): void {
    super.onLocationChange(origin);
    if (this.isBeside) this.getBubble()?.setAnchorLocation(this.getEnd());
  }

  /** Programs are read in whole numbers. */
  override getBubbleLocation(): Coordinate | undefined {
    const place = super.getBubbleLocation();
    return place && new Coordinate(Math.round(place.x), Math.round(place.y));
  }

  /** What is copied, or comes back by Undo, has its note as far from its sign as before. One that is still empty comes back, too. */
  override saveState(): Blockly.icons.CommentState {
    const state = super.saveState() ?? { text: '', pinned: this.bubbleIsVisible() };
    const place = this.getBubbleLocation();
    return place ? { ...state, ...Coordinate.difference(place, this.workspaceLocation) } : state;
  }

  override loadState({ x, y, pinned = false, ...state }: Blockly.icons.CommentState): void {
    super.loadState(state);
    void Blockly.renderManagement.finishQueuedRenders().then(() => {
      if (x !== undefined && y !== undefined)
        this.setBubbleLocation(Coordinate.sum(this.workspaceLocation, new Coordinate(x, y)));
    });
    void this.setBubbleVisible(pinned);
  }

  /** The library would close an open note and open it again a frame later. */
  override async updateEditable(): Promise<void> {
    this.getBubble()?.setEditable(this.sourceBlock.isEditable());
  }

  override onClick(): void {
    void this.setBubbleVisible(!this.bubbleIsVisible()).then(() => this.getBubble()?.performAction());
  }
}
icons.registry.unregister(icons.CommentIcon.TYPE.toString());
icons.registry.register(icons.CommentIcon.TYPE, NoteIcon);

const blockEntry = registry.getItem('blockComment');
const changeNote = blockEntry?.callback;
if (blockEntry && changeNote) {
  blockEntry.callback = (scope, ...how) => {
    // The block grows, and its neighbours give way: all one change.
    inOneStep(() => changeNote(scope, ...how));
    scope.block?.getIcon(icons.CommentIcon.TYPE)?.onClick();
  };
}

/** The library's entry that adds a note where the workspace was clicked. It is kept apart, for workspaces that offer it. */
const workspaceEntry = (() => {
  ContextMenuItems.registerCommentOptions();
  const entry = registry.getItem('commentCreate');
  registry.unregister('commentCreate');
  return entry;
})();

const { setCollapsed } = comments.RenderedWorkspaceComment.prototype;

/** Whoever goes into an open note by keys has changed nothing. The library would give them a step to undo. */
comments.RenderedWorkspaceComment.prototype.setCollapsed = function (isCollapsed) {
  if (isCollapsed !== this.isCollapsed()) setCollapsed.call(this, isCollapsed);
};

export function offerNotes(workspace: Blockly.WorkspaceSvg): void {
  workspace.addChangeListener((event) => {
    if (event instanceof Events.CommentDelete && event.recordUndo) tell('note', 'gone', event.json?.text);
  });
  workspace.configureContextMenu = (options, event) => {
    if (workspace.isReadOnly() || !workspaceEntry?.callback) return;
    const { id, weight, displayText, callback, preconditionFn } = workspaceEntry;
    const scope = { workspace, focusedNode: workspace };
    if (preconditionFn(scope, event) !== 'enabled') return;
    options.push({
      id,
      scope,
      weight,
      text: typeof displayText === 'function' ? displayText(scope) : displayText,
      enabled: true,
      callback: (...where) => {
        callback(...where);
        const note = Blockly.getFocusManager().getFocusedNode();
        if (note instanceof comments.RenderedWorkspaceComment) note.performAction();
      },
    });
  };
}

const isNoteText = (place: unknown): place is Element =>
  place instanceof Element && place.matches('.blocklyCommentText');

export const isTypingNote = (): boolean => isNoteText(document.activeElement);

/**
 * The library takes a note's words when the keyboard leaves it. Here they belong to the program as they are typed, since it
 * may be saved at any moment. One undo takes back what was typed in one go.
 */
function keepWhileTyping(page: Document): void {
  let step = '';
  page.addEventListener('focusin', () => {
    step = Blockly.utils.idGenerator.genUid();
  });
  page.addEventListener('input', ({ target }) => {
    if (!isNoteText(target)) return;
    const outer = Events.getGroup();
    Events.setGroup(step);
    target.dispatchEvent(new Event('change'));
    Events.setGroup(outer);
  });
}

if (typeof document !== 'undefined') keepWhileTyping(document);
