/** The menus of blocks and of the workspace: the library's entries as children read them, and a place for more. */
import { inOneStep } from './events';
import { Blockly } from './library';
import { countGoing, countOf, deletableStacks } from './whatGoes';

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

const deleteText = (count: number): string =>
  (count === 1 ? Blockly.Msg.DELETE_BLOCK : Blockly.Msg.DELETE_X_BLOCKS?.replace('%1', String(count))) ?? '';

const deleteOne = registry.getItem('blockDelete');
if (deleteOne) deleteOne.displayText = ({ block }) => deleteText(block ? countGoing(block) : 0);

/** The library takes one block after the other, for seconds in a long program: an Undo meanwhile would bring back a part. */
const deleteAll = registry.getItem('workspaceDelete');
if (deleteAll) {
  const countAll = (workspace?: Blockly.Workspace) => countOf(workspace?.getAllBlocks(false) ?? []);
  deleteAll.displayText = ({ workspace }) => deleteText(countAll(workspace));
  deleteAll.callback = ({ workspace }) => {
    if (!workspace) return;
    const remove = () =>
      inOneStep(() => {
        for (const stack of deletableStacks(workspace.getTopBlocks(false))) stack.dispose(false);
      });
    const count = countAll(workspace);
    if (count < 2) remove();
    else
      Blockly.dialog.confirm(
        Blockly.Msg.DELETE_ALL_BLOCKS?.replace('%1', String(count)) ?? '',
        (yes) => yes && remove(),
      );
  };
}

/** These two also went from block to block, and whoever went on meanwhile had several steps to undo. */
for (const [id, isCollapsed] of [
  ['collapseWorkspace', true],
  ['expandWorkspace', false],
] as const) {
  const entry = registry.getItem(id);
  if (!entry) continue;
  entry.callback = ({ workspace }) =>
    inOneStep(() => {
      for (const top of workspace?.getTopBlocks(true) ?? [])
        for (let block: Blockly.BlockSvg | null = top; block; block = block.getNextBlock())
          block.setCollapsed(isCollapsed);
    });
}

/** A block that has another size then may push its neighbours away. */
for (const entry of [registry.getItem('blockCollapseExpand'), registry.getItem('blockDisable')]) {
  const change = entry?.callback;
  if (change) entry.callback = (...how) => inOneStep(() => change(...how));
}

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

/**
 * A menu or a list closes as the finger leaves it. The browser's click comes after that, and would press the button or the
 * question that is there by then.
 */
function endTouchInMenu(page: Document): void {
  const withoutClick = (event: Event) => event.cancelable && event.preventDefault();
  page.addEventListener(
    'touchstart',
    ({ target }) => {
      // Only the touched entry itself hears of the end, since it is no longer in the page.
      if (target instanceof Element && target.closest('.blocklyMenu'))
        target.addEventListener('touchend', withoutClick, { once: true });
    },
    { passive: true },
  );
}

/**
 * The library opens a menu above or below the pointer and shortens it to the room there. It may be as high as the editor, whose
 * own edge must not cut off its last entries.
 */
function keepInEditor(menu: Element, editor: Element): void {
  const layer = menu.parentElement;
  if (!layer) return;
  const room = editor.getBoundingClientRect();
  layer.style.height = `${Math.min(menu.scrollHeight, room.height)}px`;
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

/** The editor takes nothing back while a menu is open. The browser would: the words of the note that was typed last. */
function keepNotes(page: Document): void {
  const keep = (event: KeyboardEvent) => {
    if (isInMenu(event) && (event.ctrlKey || event.metaKey) && /^[zy]$/i.test(event.key))
      event.preventDefault();
  };
  page.addEventListener('keydown', keep, true);
}

if (typeof document !== 'undefined') {
  ignoreOpeningPress(document);
  keepNotes(document);
  endTouchInMenu(document);
  placeMenus(document);
}

export const ContextMenu = { addBlockEntry };
