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

/** Calls the listener whenever there is a new main workspace. */
export const onMainWorkspace = (listener: () => void): void => void workspaceListeners.add(listener);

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

/** Hangs the listeners on a new main workspace. */
export function listenTo(workspace: Blockly.WorkspaceSvg): void {
  let hadSteps = false;
  workspace.addChangeListener((event) => {
    // The block editor undoes by itself, too, when it has the keyboard.
    const hasSteps = workspace.getUndoStack().length > 0;
    if (hadSteps && !hasSteps) notices.fireEvent('emptyUndoStack');
    hadSteps = hasSteps;
    const change = toProgramChange(event as LibraryEvent);
    for (const listener of [...listeners]) listener(change);
  });
  for (const listener of workspaceListeners) listener();
}
