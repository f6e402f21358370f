/** Blocks that change their shape: one click is one undoable step, and undoing it puts back what the block held. */
import { BlockEditor, type Blockly } from '../../BlockEditorAccess';

/** A block whose shape is written into its mutation. */
export interface ShapedBlock extends Blockly.Block {
  mutationToDom(): Element;
  domToMutation(element?: Element): void;
}

/**
 * The mutation, and beside it the values typed into the block's sockets: the library's undo forgets those of a socket that
 * went. Files hold the plain mutation.
 */
function describe(block: ShapedBlock): string {
  const { Xml } = BlockEditor;
  const mutation = block.mutationToDom();
  for (const { name, connection } of block.inputList) {
    const typed = connection?.getShadowDom(connection.targetBlock()?.isShadow());
    if (!typed) continue;
    const value = Xml.createElement('value');
    value.setAttribute('name', name);
    value.appendChild(typed.cloneNode(true));
    mutation.appendChild(value);
  }
  return Xml.domToText(mutation);
}

/** Puts back the typed values that `describe` wrote beside the mutation. */
export function restoreTypedValues(block: Blockly.Block, mutation: Element | undefined): void {
  for (const value of mutation?.children ?? []) {
    const connection = block.getInput(value.getAttribute('name') ?? '')?.connection;
    if (value.firstElementChild) connection?.setShadowDom(value.firstElementChild);
  }
}

/**
 * Changes the block's shape. Inputs that go are emptied first: undo runs backwards, so it brings them back before it
 * reconnects what stood in them.
 */
export function changeShape(block: ShapedBlock, goingInputs: string[], change: () => void): void {
  BlockEditor.Events.inOneStep(() => {
    const before = describe(block);
    for (const name of goingInputs) setAside(block, name);
    change();
    const after = describe(block);
    if (before !== after) BlockEditor.Events.fireBlockChange(block, 'mutation', null, before, after);
  });
}

/** Takes the blocks out of the input and lays them beside the block, where they are seen. */
export function setAside(block: Blockly.Block, inputName: string): void {
  const inner = block.getInputTargetBlock(inputName);
  if (!inner || inner.isShadow()) return;
  inner.unplug(false);
  const aside = ('width' in block ? Number(block.width) : 0) + 24;
  inner.moveBy(block.RTL ? -aside : aside, 0, ['bump']);
}
