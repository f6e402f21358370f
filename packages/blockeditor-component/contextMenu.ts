/** The menus of blocks and of the workspace: the library's entries as children read them, and a place for more. */
import { Blockly } from './library';

const { registry, ScopeType } = Blockly.ContextMenuRegistry;

interface BlockEntry {
  id: string;
  weight: number;
  displayText(block: Blockly.BlockSvg): string;
  preconditionFn(block: Blockly.BlockSvg): 'enabled' | 'disabled' | 'hidden';
  callback(block: Blockly.BlockSvg): void;
}

/** Adds an entry to the menu of every block, or replaces it. */
function addBlockEntry({ displayText, preconditionFn, callback, ...entry }: BlockEntry): void {
  if (registry.getItem(entry.id)) registry.unregister(entry.id);
  registry.register({
    ...entry,
    scopeType: ScopeType.BLOCK,
    displayText: ({ block }) => (block ? displayText(block) : ''),
    preconditionFn: ({ block }) => (block ? preconditionFn(block) : 'hidden'),
    callback: ({ block }) => block && callback(block),
  });
}

/** Typed-in values are no blocks to a child: they aren't counted. */
const countOf = (blocks: Blockly.Block[]): number => blocks.filter((block) => !block.isShadow()).length;

const deleteText = (count: number): string =>
  (count === 1 ? Blockly.Msg.DELETE_BLOCK : Blockly.Msg.DELETE_X_BLOCKS?.replace('%1', String(count))) ?? '';

function reword(id: string, displayText: (scope: Blockly.ContextMenuRegistry.Scope) => string): void {
  const item = registry.getItem(id);
  if (item) item.displayText = displayText;
}

reword('blockDelete', ({ block }) => {
  const following = block?.getNextBlock()?.getDescendants(false) ?? [];
  return deleteText(countOf(block?.getDescendants(false) ?? []) - countOf(following));
});
reword('workspaceDelete', ({ workspace }) =>
  deleteText(countOf(workspace?.getAllBlocks(false).filter((block) => block.isDeletable()) ?? [])),
);

// The shape of blocks is the palette's affair, and their help has an entry of its own.
for (const id of ['blockInline', 'blockHelp']) registry.unregister(id);

const isInMenu = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('.blocklyContextMenu') !== null;

/**
 * Near the edge of the window a menu opens under the pointer. The end of the press that opened it must not choose the entry
 * there: it could be "Delete".
 */
function ignoreOpeningPress(page: Document): void {
  let beganInMenu = false;
  page.addEventListener('pointerdown', (event) => (beganInMenu = isInMenu(event)), true);
  page.addEventListener(
    'pointerup',
    (event) => isInMenu(event) && !beganInMenu && event.stopPropagation(),
    true,
  );
}

/** The library keeps a menu within the window, where the editor's own edge may still cut off its last entries. */
function keepInEditor(menu: Element, editor: Element): void {
  const layer = menu.parentElement;
  if (!layer) return;
  const room = editor.getBoundingClientRect();
  layer.style.height = `${Math.min(layer.offsetHeight, room.height)}px`;
  const { top, bottom, left, right } = menu.getBoundingClientRect();
  const up = Math.min(Math.max(0, bottom - room.bottom), top - room.top);
  const back = Math.min(Math.max(0, right - room.right), left - room.left);
  layer.style.top = `${layer.offsetTop - up}px`;
  layer.style.left = `${layer.offsetLeft - back}px`;
}

/** A menu takes the keyboard's focus when it opens, and gets its place right after that. */
function placeMenus(page: Document): void {
  page.addEventListener('focusin', ({ target }) => {
    const menu = target instanceof Element ? target.closest('.blocklyContextMenu') : null;
    const editor = menu?.closest('.injectionDiv');
    if (menu && editor) requestAnimationFrame(() => keepInEditor(menu, editor));
  });
}

if (typeof document !== 'undefined') {
  ignoreOpeningPress(document);
  placeMenus(document);
}

export const ContextMenu = { addBlockEntry };
