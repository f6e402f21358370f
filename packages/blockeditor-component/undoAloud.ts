/** Undo and Redo may change what is far from the keyboard, or out of sight. Screen readers hear what came back or went. */
import { Blockly } from './library';
import { text } from './texts';

/** Long enough to know a block, or a note, by its words. */
const mostLetters = 80;

/** The words of the block that people would name: for a typed number, the one that it stands in. */
function wordsOf(block: Blockly.Block | null, isWhole: boolean): string {
  const around = block?.outputConnection && isWhole ? block.getParent() : null;
  return around ? wordsOf(around, true) : (block?.toStringCustom(undefined, mostLetters) ?? '');
}

/** What a step may change. Variables, lists and messages are names. */
interface Thing {
  kind: 'block' | 'name' | 'note';
  id: string;
}

function thingOf(event: object): Thing | undefined {
  const { varId, commentId, blockId, element } = event as { [part: string]: unknown };
  if (varId) return { kind: 'name', id: String(varId) };
  if (commentId) return { kind: 'note', id: String(commentId) };
  // A block's own note goes by the block's id.
  return blockId ? { kind: element === 'comment' ? 'note' : 'block', id: String(blockId) } : undefined;
}

/** Its words, and those of the whole that it is a part of. Nothing while it is not there. */
function look(
  workspace: Blockly.Workspace,
  { kind, id }: Thing,
): { words: string; whole: string } | undefined {
  const block = workspace.getBlockById(id);
  if (kind === 'block')
    return block ? { words: wordsOf(block, false), whole: wordsOf(block, true) } : undefined;
  const text =
    kind === 'name'
      ? workspace.getVariableById(id)?.getName()
      : (workspace.getCommentById(id)?.getText() ?? block?.getCommentText());
  const words = text?.slice(0, mostLetters);
  return words === undefined ? undefined : { words, whole: words };
}

/** Takes the step back, or does it again, and says what it has changed. */
export function undoAloud(workspace: Blockly.Workspace, isRedo: boolean, takeStep: () => void): void {
  const steps = isRedo ? workspace.getRedoStack() : workspace.getUndoStack();
  const newest = steps.at(-1);
  const events = newest?.group ? steps.filter(({ group }) => group === newest.group) : steps.slice(-1);
  // In the order in which people made them.
  if (isRedo) events.reverse();
  const things = events.flatMap((event) => thingOf(event) ?? []);
  const before = things.map((thing) => look(workspace, thing));
  takeStep();
  const after = things.map((thing) => look(workspace, thing));
  const say = (at: number, how: string, name = '') =>
    Blockly.utils.aria.announceDynamicAriaState(text(`undo_${things[at]?.kind}_${how}`, { name }));

  // The last is what they meant: a variable goes after its blocks, and a pasted block comes after its variables.
  const back = after.findLastIndex((now, at) => now && !before[at]);
  const gone = before.findLastIndex((then, at) => then && !after[at]);
  const changed = after.findIndex((now) => now?.whole);
  const whole = after[changed]?.whole;
  if (back >= 0) say(back, 'back', after[back]?.words);
  else if (gone >= 0) say(gone, 'gone', before[gone]?.words);
  else if (whole) {
    // A name has no place. One that is very long may have changed where nobody hears it.
    const hasMoved = whole === before[changed]?.whole && things[changed]?.kind !== 'name';
    say(changed, hasMoved ? 'moved' : 'changed', whole);
  }
}
