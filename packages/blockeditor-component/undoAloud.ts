/** Undo and Redo may change what is far from the keyboard, or out of sight. Screen readers hear what came back or went. */
import { Blockly } from './library';
import { text } from './texts';

/** Long enough to know a block by its words. */
const mostLetters = 80;

/** The words of the block that people would name: for a typed number, the one that it stands in. */
function wordsOf(block: Blockly.Block | null, isWhole: boolean): string {
  const around = block?.outputConnection && isWhole ? block.getParent() : null;
  return around ? wordsOf(around, true) : (block?.toStringCustom(undefined, mostLetters) ?? '');
}

/** Takes the step back, or does it again, and says what it has changed. */
export function undoAloud(workspace: Blockly.Workspace, isRedo: boolean, takeStep: () => void): void {
  const steps = isRedo ? workspace.getRedoStack() : workspace.getUndoStack();
  const newest = steps.at(-1);
  const events = newest?.group ? steps.filter(({ group }) => group === newest.group) : steps.slice(-1);
  const ids = [...new Set(events.flatMap((event) => ('blockId' in event ? [String(event.blockId)] : [])))];
  const before = ids.map((id) => {
    const block = workspace.getBlockById(id);
    return { id, isThere: !!block, words: wordsOf(block, false), around: wordsOf(block, true) };
  });
  takeStep();
  const after = before.map(({ id }) => workspace.getBlockById(id));
  const back = after.find((block, index) => block && !before[index]?.isThere);
  const gone = before.find(({ isThere }, index) => isThere && !after[index]);
  const changed = after.findIndex((block) => block);
  const now = wordsOf(after[changed] ?? null, true);
  const said = back
    ? text('undo_back', { block: wordsOf(back, false) })
    : gone
      ? text('undo_gone', { block: gone.words })
      : now && text(now === before[changed]?.around ? 'undo_moved' : 'undo_changed', { block: now });
  if (said) Blockly.utils.aria.announceDynamicAriaState(said);
}
