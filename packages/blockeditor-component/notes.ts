/** Notes on blocks and between them: whoever adds or opens one can type at once. */
import { Blockly } from './library';

const { ContextMenuRegistry, ContextMenuItems, Events, icons } = Blockly;
const { registry } = ContextMenuRegistry;

class NoteIcon extends icons.CommentIcon {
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
