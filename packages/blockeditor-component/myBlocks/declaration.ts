/** The block in the My Blocks dialog: its words and the names of its inputs are typed into it. */

import { clamp } from '@pelmora/basics';
import { Blockly } from '../library';
import { getPathToMedia, text } from '../texts';
import { fromMutation, type InputKind, type Signature, type SignaturePart, toMutation } from './signature';

export interface DeclarationBlock extends Blockly.BlockSvg {
  addLabelExternal(): void;
  addBooleanExternal(): void;
  addNumberExternal(): void;
  /** The whole description, with the texts as typed so far. */
  mutationToDom(withIds?: boolean): Element;
  domToMutation(element: Element): void;
}

interface Declaration extends DeclarationBlock {
  parts: Signature;
}

/** Tab leads from word to word. From the last one it leads on to the buttons, where the library would stay. */
class PartField extends Blockly.FieldTextInput {
  protected override onHtmlInputKeyDown_(event: KeyboardEvent): void {
    const last = [...(this.getSourceBlock()?.getFields() ?? [])].findLast(
      (each) => each instanceof PartField,
    );
    if (event.key === 'Tab' && !event.shiftKey && this === last) Blockly.WidgetDiv.hideIfOwner(this);
    else super.onHtmlInputKeyDown_(event);
  }
}

const fieldOf = (index: number) => `PART${index}`;

/** The parts with what is typed into their fields now. */
const typedParts = (block: Declaration): Signature =>
  block.parts.map((part, index): SignaturePart => {
    const typed = String(block.getFieldValue(fieldOf(index)) ?? '');
    return part.kind === 'label' ? { ...part, text: typed } : { ...part, name: typed };
  });

function draw(block: Declaration): void {
  for (const { name } of [...block.inputList]) block.removeInput(name);
  block.parts.forEach((part, index) => {
    const value = part.kind === 'label' ? part.text : part.name;
    const field = new PartField(value);
    const row = block.appendDummyInput(`ROW${index}`);
    if (index > 0) row.appendField(moveButton(block, index));
    if (part.kind !== 'label') row.appendField(part.kind === 'b' ? '⬡' : '◯');
    row.appendField(field, fieldOf(index));
    if (block.parts.length > 1) row.appendField(removeButton(block, index));
  });
  if (block.rendered) keepInSight(block);
}

/**
 * Zooms out until the whole block shows. Below half size nobody could read it, so from there on it keeps the end of what is typed
 * in view. The library's own zoom would end the typing.
 */
function keepInSight(block: DeclarationBlock): void {
  const { workspace } = block;
  block.render();
  const view = workspace.getMetricsManager().getViewMetrics();
  const { left, right, top, bottom } = block.getBoundingRectangle();
  const scale = clamp((0.94 * view.width) / (right - left), 0.5, 1);
  workspace.scale = scale;
  workspace.getGrid()?.update(scale);
  const x = (view.width - (left + right) * scale) / 2;
  const y = (view.height - (top + bottom) * scale) / 2;
  workspace.scroll(x, y, false);

  const room = workspace.getInjectionDiv();
  const typed = room.querySelector('.blocklyEditing')?.getBoundingClientRect();
  const input = Blockly.WidgetDiv.getDiv()?.querySelector('input');
  if (!typed || !input) return;
  const { left: start, right: end } = room.getBoundingClientRect();
  const hidden = workspace.RTL ? Math.min(0, typed.left - start) : Math.max(0, typed.right - end);
  workspace.scroll(x - hidden, y, false);
  input.style.fontSize = `${workspace.getRenderer().getConstants().FIELD_TEXT_FONTSIZE * scale}pt`;
  for (const field of block.getFields()) if (field instanceof PartField) field.onLocationChange();
}

const pictureOf = { remove_part: 'remove-part.svg', move_part: 'move-part.svg' };

/** The addresses of the pictures on the small buttons, which first show when a block gets its second part. */
export const partPictures = (): string[] =>
  Object.values(pictureOf).map((picture) => getPathToMedia() + picture);

const partButton = (textKey: keyof typeof pictureOf, press: () => void) =>
  new Blockly.FieldImage(getPathToMedia() + pictureOf[textKey], 26, 26, text(textKey), press, true);

const removeButton = (block: Declaration, index: number) =>
  partButton('remove_part', () => {
    block.parts = typedParts(block).filter((_, position) => position !== index);
    draw(block);
  });

/** Lets a part change places with the one before it. */
const moveButton = (block: Declaration, index: number) =>
  partButton('move_part', () => {
    const parts = typedParts(block);
    parts.splice(index - 1, 0, ...parts.splice(index, 1));
    block.parts = parts;
    draw(block);
  });

function add(block: Declaration, part: SignaturePart): void {
  block.parts = [...typedParts(block), part];
  draw(block);
  block.getField(fieldOf(block.parts.length - 1))?.showEditor();
}

const newInput = (kind: InputKind, name: string): SignaturePart => ({
  kind,
  id: Blockly.utils.idGenerator.genUid(),
  name: text(name),
});

Blockly.Blocks.procedures_declaration = {
  parts: [],
  init(this: Declaration) {
    this.jsonInit({ style: 'myblocks_blocks', inputsInline: true, extensions: ['shape_statement'] });
    this.parts = [{ kind: 'label', text: text('my_block_name') }];
    draw(this);
  },
  addLabelExternal(this: Declaration) {
    add(this, { kind: 'label', text: text('my_block_label') });
  },
  addBooleanExternal(this: Declaration) {
    add(this, newInput('b', 'my_block_boolean'));
  },
  addNumberExternal(this: Declaration) {
    add(this, newInput('n', 'my_block_number'));
  },
  mutationToDom(this: Declaration) {
    return toMutation(typedParts(this).filter((part) => part.kind !== 'label' || part.text.trim()));
  },
  domToMutation(this: Declaration, element: Element) {
    const parts = fromMutation(element);
    if (!parts.length) return;
    this.parts = parts;
    draw(this);
  },
};

/** Puts the block into the dialog's workspace, as the description says or as a new one. */
export function showDeclaration(workspace: Blockly.WorkspaceSvg, data?: unknown): DeclarationBlock {
  const block = workspace.newBlock('procedures_declaration') as DeclarationBlock;
  if (data instanceof Element) block.domToMutation(data);
  block.setDeletable(false);
  block.initSvg();
  keepInSight(block);
  // A tablet that is turned, or its keyboard, changes the room. The last word comes when the dialog has gone.
  new ResizeObserver(() => block.isDisposed() || keepInSight(block)).observe(workspace.getInjectionDiv());
  workspace.addChangeListener(({ type }) => {
    if (type === Blockly.Events.BLOCK_FIELD_INTERMEDIATE_CHANGE || type === Blockly.Events.BLOCK_CHANGE)
      keepInSight(block);
  });
  return block;
}
