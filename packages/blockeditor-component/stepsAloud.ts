/**
 * What a step of the program changes may be far from the keyboard, out of sight, or gone. Screen readers hear it in one sentence.
 * What they read out anyway needs none: whatever has the keyboard, as a new block has.
 */
import { bringKeyboardAlong, giveKeyboardBack } from './keyboardBack';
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

/** An empty note has no words to know it by. */
export function tell(
  kind: Thing['kind'],
  how: 'new' | 'back' | 'gone' | 'changed' | 'moved',
  name = '',
): void {
  const what = kind === 'note' && !name ? 'empty' : kind;
  const say = () => Blockly.utils.aria.announceDynamicAriaState(text(`step_${what}_${how}`, { name }));
  // The palette may be drawn anew for the change, and the keyboard goes on in it: screen readers would break off.
  requestAnimationFrame(() => setTimeout(say));
}

const { checkAndDelete } = Blockly.BlockSvg.prototype;

/** The keys and the menu delete with it. What a hand throws away it also sees go. */
Blockly.BlockSvg.prototype.checkAndDelete = function (this: Blockly.BlockSvg) {
  const words = wordsOf(this, false);
  checkAndDelete.call(this);
  if (this.isDeadOrDying()) tell('block', 'gone', words);
};

/** Takes the step back, or does it again, and says what it has changed. */
export function undoAloud(workspace: Blockly.WorkspaceSvg, isRedo: boolean, takeStep: () => void): void {
  const steps = isRedo ? workspace.getRedoStack() : workspace.getUndoStack();
  const newest = steps.at(-1);
  const events = newest?.group ? steps.filter(({ group }) => group === newest.group) : steps.slice(-1);
  // In the order in which people made them.
  if (isRedo) events.reverse();
  const things = events.flatMap((event) => thingOf(event) ?? []);
  const before = things.map((thing) => look(workspace, thing));
  giveKeyboardBack(workspace, events, isRedo);
  takeStep();
  bringKeyboardAlong(workspace, events, isRedo);
  const after = things.map((thing) => look(workspace, thing));

  // The last is what they meant: a variable goes after its blocks, and a pasted block comes after its variables.
  const back = after.findLastIndex((now, at) => now && !before[at]);
  const gone = before.findLastIndex((then, at) => then && !after[at]);
  const changed = after.findIndex((now, at) => now?.whole || (now && things[at]?.kind === 'note'));
  const whole = after[changed]?.whole;
  if (back >= 0) tell(things[back]!.kind, 'back', after[back]?.words);
  else if (gone >= 0) tell(things[gone]!.kind, 'gone', before[gone]?.words);
  else if (changed >= 0) {
    // A name has no place. One that is very long may have changed where nobody hears it.
    const hasMoved = whole === before[changed]?.whole && things[changed]?.kind !== 'name';
    tell(things[changed]!.kind, hasMoved ? 'moved' : 'changed', whole);
  }
}
