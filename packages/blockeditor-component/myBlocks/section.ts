/** The palette's section of My Blocks, and the menu entry that changes one. */
import { PROCEDURE_CATEGORY_NAME } from '../constants';
import { Blockly } from '../library';
import { text } from '../texts';
import { findPrototype, isSigned, prototypesIn } from './blocks';
import { toMutation, toProcCode } from './signature';
import { askForMyBlock, watchMyBlocks } from './upkeep';

const { createElement } = Blockly.utils.xml;
const makeButton = 'make_my_block';

/**
 * Builds the content anew from the definitions present each time it is called. The listener in
 * watchMyBlocks refreshes the palette when the set of proccodes changes, so a new definition
 * brings its call along.
 */
function fillSection(workspace: Blockly.WorkspaceSvg): Element[] {
  const button = createElement('button');
  button.setAttribute('text', text(makeButton));
  button.setAttribute('callbackkey', makeButton);
  const calls = prototypesIn(workspace).map(({ signature }) => {
    const call = createElement('block');
    call.setAttribute('type', 'procedures_call');
    // The call carries a full copy of the signature, inputs and all, so a block made from this
    // entry needs no lookup to get its shape.
    call.appendChild(toMutation(signature));
    return call;
  });
  return [button, ...calls];
}

/** Lets people make blocks of their own in the workspace. */
export function offerMyBlocks(workspace: Blockly.WorkspaceSvg): void {
  workspace.registerToolboxCategoryCallback(PROCEDURE_CATEGORY_NAME, fillSection);
  workspace.registerButtonCallback(makeButton, () => askForMyBlock(workspace));
  watchMyBlocks(workspace);
}

/** The definition that a hat, its signature or a call belongs to. */
function definitionOf(block: Blockly.Block | undefined) {
  // The script below the hat is a child too. Ordered children put the signature first.
  const prototype = block?.type === 'procedures_definition' ? block.getChildren(true)[0] : block;
  if (!isSigned(prototype)) return undefined;
  // A call holds only a copy of the signature, so its definition is looked up by proccode. When
  // that is gone, nothing is found and the menu entry stays hidden.
  return prototype.type === 'procedures_call'
    ? findPrototype(prototype.workspace, toProcCode(prototype.signature))
    : prototype;
}

Blockly.ContextMenuRegistry.registry.register({
  id: 'changeMyBlock',
  scopeType: Blockly.ContextMenuRegistry.ScopeType.BLOCK,
  weight: 0,
  displayText: () => text('change_my_block'),
  preconditionFn: ({ block }) => (definitionOf(block) && !block?.isInFlyout ? 'enabled' : 'hidden'),
  callback: ({ block }) => {
    const definition = definitionOf(block);
    if (definition) askForMyBlock(definition.workspace as Blockly.WorkspaceSvg, definition);
  },
});
