/** Tells the rest of the program about changes of the main workspace, whichever workspace that is. */
import type { Blockly } from '@pelmora/blockeditor-component';
import type { ProgramChangeEvent } from '../../controls/blockEditor';
import { notices } from './programEdits';
import { getMainWorkspace } from './registry';

type Listener = (event: ProgramChangeEvent) => void;

const listeners = new Set<Listener>();

/** Answers the operation that ends it. */
export function onProgramChange(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

const workspaceListeners = new Set<() => void>();

/** Calls the listener for the main workspace, if there is one, and for each that takes its place. */
export function onMainWorkspace(listener: () => void): void {
  workspaceListeners.add(listener);
  if (getMainWorkspace()) listener();
}

/** What the library's events carry, as far as it is looked at here. */
interface LibraryEvent extends Blockly.Events.Abstract {
  blockId?: string;
  newElementId?: string;
  element?: string;
  isStart?: boolean;
}

/** Loading is no change by the user: what was loaded is what is stored. */
const quietTypes = ['finished_loading'];

function toProgramChange(event: LibraryEvent): ProgramChangeEvent {
  const blockId = event.blockId ?? event.newElementId;
  const isDragEnd = event.type === 'drag' && event.isStart === false;
  return {
    type: isDragEnd ? 'endDrag' : event.type,
    blockId,
    blockType: blockId === undefined ? undefined : getMainWorkspace()?.getBlockById(blockId)?.type,
    element: event.type === 'drag' && event.isStart ? 'dragStart' : event.element,
    changesProgram: !event.isUiEvent && !quietTypes.includes(event.type),
  };
}

/** Milliseconds between two looks whether a block lies by now. Mostly the library tells of its end sooner. */
const pullCheck = 150;

/**
 * Hangs the listeners on a new main workspace. While something is pulled there, by hand or by keys, the program is neither as it was
 * nor as it will be: whoever makes a text of it, compares it or keeps it hears of its changes once the block lies.
 */
export function listenTo(workspace: Blockly.WorkspaceSvg): void {
  let hadSteps = false;
  let held: ProgramChangeEvent[] = [];
  const tell = (changes: readonly ProgramChangeEvent[]) => {
    for (const change of changes) for (const listener of [...listeners]) listener(change);
  };
  const tellHeld = () => {
    if (workspace.isDragging()) return void setTimeout(tellHeld, pullCheck);
    const due = held;
    held = [];
    tell(due);
  };
  workspace.addChangeListener((event) => {
    // The block editor undoes by itself, too, when it has the keyboard.
    const hasSteps = workspace.getUndoStack().length > 0;
    if (hadSteps && !hasSteps) notices.fireEvent('emptyUndoStack');
    hadSteps = hasSteps;
    const change = toProgramChange(event as LibraryEvent);
    if (!workspace.isDragging()) tellHeld();
    else if (change.changesProgram) {
      if (held.push(change) === 1) setTimeout(tellHeld, pullCheck);
      return;
    }
    tell([change]);
  });
  for (const listener of workspaceListeners) listener();
}
