import type { Blockly } from '@pelmora/blockeditor-component';
import { BlockEditor } from '../BlockEditorAccess';

/** Shows a block that was moved, and all that hangs on it, as each of them is: switched on or off. */
function recolourMovedBlocks(block: Blockly.Block | undefined): void {
  for (const each of block?.getDescendants(false) ?? []) each.updateBlockTreeStateColours(each.disabled);
}

/** Called once when the program starts, before there is a workspace. */
export function blockEditorCoreBlockEvents(): void {
  BlockEditor.Events.Move.moveCallback = recolourMovedBlocks;
}
