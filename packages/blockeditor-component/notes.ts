/** Notes on blocks and between them: whoever adds or opens one can type at once. */
import { Blockly } from './library';

const { ContextMenuRegistry, ContextMenuItems, Events, icons } = Blockly;
const { registry } = ContextMenuRegistry;

/** Room between a script and the note beside it, in workspace units. */
const gap = 24;

/** The library tells nobody that a note has another place or size, and a program that was saved before would miss it. */
class NoteLaid extends Events.BlockBase {
  override type = 'note_laid';
  override recordUndo = false;
}

class NoteIcon extends icons.CommentIcon {
  private isBeside = false;
  private isReopening = false;

  /** The library lays notes over the blocks above. Where the window has room, one that nobody has moved stands beside its script. */
  protected override createBubble(): void {
    // Opening takes a frame. The block may be gone by then, and nothing would ever take its note away.
    if (this.sourceBlock.isDeadOrDying()) return;
    const place = this.getBubbleLocation();
    super.createBubble();
    const bubble = this.getBubble();
    if (bubble) bubble.setDragging = (isDragging) => void (isDragging || this.tellLaid());
    const block = this.sourceBlock as Blockly.BlockSvg;
    const { workspace } = block;
    const { width, height } = this.getBubbleSize();
    const script = block.getRootBlock().getBoundingRectangle();
    const end = this.getEnd();
    const distance = gap + (workspace.RTL ? end.x - script.left : script.right - end.x);
    const view = workspace.getMetricsManager().getViewMetrics(true);
    const reach = distance + width;
    this.isBeside =
      !place && (workspace.RTL ? end.x - reach >= view.left : end.x + reach <= view.left + view.width);
    if (!this.isBeside) return;
    this.getBubble()?.setAnchorLocation(end);
    // Nobody chose this place, so it isn't kept with the program.
    const { setPositionRelativeToAnchor } = Blockly.bubbles.Bubble.prototype;
    setPositionRelativeToAnchor.call(this.getBubble(), distance, -height / 4);
  }

  /** Where the note's tail ends. From the sign it would lie over the block's words. */
  private getEnd(): Blockly.utils.Coordinate {
    const { sourceBlock, workspaceLocation } = this;
    const { left, right } = (sourceBlock as Blockly.BlockSvg).getBoundingRectangleWithoutChildren();
    const y = workspaceLocation.y + this.getSize().height / 2;
    return new Blockly.utils.Coordinate(sourceBlock.RTL ? left : right, y);
  }

  private tellLaid(): void {
    Events.fire(new NoteLaid(this.sourceBlock));
  }

  override onSizeChange(): void {
    super.onSizeChange();
    this.tellLaid();
  }

  override onLocationChange(origin: Blockly.utils.Coordinate): void {
    super.onLocationChange(origin);
    if (this.isBeside) this.getBubble()?.setAnchorLocation(this.getEnd());
  }

  /** The library closes an open note here and opens it again a frame later. A program that is read in between has it open. */
  override async updateEditable(): Promise<void> {
    this.isReopening = this.bubbleIsVisible();
    await super.updateEditable();
    this.isReopening = false;
  }

  override bubbleIsVisible(): boolean {
    return this.isReopening || super.bubbleIsVisible();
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
    changeNote(scope, ...how);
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

export function offerNotes(workspace: Blockly.WorkspaceSvg): void {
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
        if (note instanceof Blockly.comments.RenderedWorkspaceComment) note.performAction();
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
