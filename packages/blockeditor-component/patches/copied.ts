/**
 * Whoever has typed a number still has the keyboard on it. Copy, Cut and Duplicate then mean its block, as Move does; the library
 * copies the number alone, or nothing.
 */
import { Blockly } from '../library';

const { registry } = Blockly.ShortcutRegistry;
const { COPY, CUT, DUPLICATE } = Blockly.ShortcutItems.names;

type Scope = Blockly.ContextMenuRegistry.Scope;

function ofWholeBlock(scope: Scope): Scope {
  let { focusedNode } = scope;
  if (focusedNode instanceof Blockly.Field) focusedNode = focusedNode.getSourceBlock() as Blockly.BlockSvg;
  while (focusedNode instanceof Blockly.BlockSvg && focusedNode.isShadow() && focusedNode.getParent())
    focusedNode = focusedNode.getParent() ?? undefined;
  return { ...scope, focusedNode };
}

for (const name of [COPY, CUT, DUPLICATE]) {
  const shortcut = registry.getRegistry()[name];
  if (!shortcut) continue;
  const { preconditionFn, callback } = shortcut;
  registry.unregister(name);
  registry.register({
    ...shortcut,
    preconditionFn: (workspace, scope) => preconditionFn?.(workspace, ofWholeBlock(scope)) ?? true,
    callback: (workspace, event, own, scope) =>
      callback?.(workspace, event, own, ofWholeBlock(scope)) ?? false,
  });
}
