/** Older Mibo programs had a block for each sum and screen blocks of their own. Today they use the common ones. */
import { words } from '@pelmora/basics';
import { inWorkspace } from './steps';
import { addBlockField, forEachBlock, getElementByTagAndAttribute } from './workspaceXml';

const signs = new Map([
  ['mibo_operator_add', '+'],
  ['mibo_operator_subtract', '-'],
  ['mibo_operator_multiply', '*'],
  ['mibo_operator_divide', '/'],
]);

function updateMathBlock(block: Element): void {
  const sign = signs.get(block.getAttribute('type') ?? '');
  if (!sign) return;
  block.setAttribute('type', 'mibo_operator_math');
  addBlockField(block, 'MATH', sign);
}

/** What follows "mibo_looks_": the common screen block, and the console's where the block could print there. */
const successors = new Map<string, [screen: string, console?: string]>([
  ['print', ['print', 'print']],
  ['next_row', ['cursor_next_row', 'next_row']],
  ['clear_all_rows', ['clear_all_rows', 'clear']],
  ['set_print_precision', ['set_print_precision', 'set_print_precision']],
  ['set_pen_color', ['set_pen_color', 'set_font_color']],
  ['set_width', ['set_pen_width']],
  ...words(
    'set_cursor clear_row draw_pixel draw_line draw_rectangle draw_circle set_font set_fill_color',
  ).map((action): [string, [string]] => [action, [action]]),
]);

const fieldOf = (block: Element, name: string) => getElementByTagAndAttribute(block, 'field', 'name', name);

/** "mono20" becomes the kind "MONO" and the size "20". */
function splitFont(block: Element): void {
  const field = fieldOf(block, 'FONT');
  const [, kind, size] = /^([a-z]+)(\d+)$/.exec(field?.textContent ?? '') ?? [];
  if (!field || !kind || !size) return;
  field.textContent = kind.toUpperCase();
  addBlockField(block, 'SIZE', size);
}

function updateScreenBlock(block: Element): void {
  const action = /^mibo_looks_(.+?)(_new)?$/.exec(block.getAttribute('type') ?? '')?.[1];
  const [onScreen, onConsole] = successors.get(action ?? '') ?? [];
  if (!onScreen) return;
  const target = fieldOf(block, 'TARGET');
  const isConsole = onConsole && target?.textContent === 'Console';
  target?.remove();
  block.setAttribute('type', isConsole ? `mibo_console_${onConsole}` : `mibo_screen_${onScreen}`);
  splitFont(block);
}

export const update_mibo_app_4_60_0 = inWorkspace((document) => {
  forEachBlock(document, updateMathBlock);
  forEachBlock(document, updateScreenBlock);
});
