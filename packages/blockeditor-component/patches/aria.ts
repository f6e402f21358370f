/** Where the library's menus and fields fall short of what screen readers are promised. */
import { Blockly } from '../library';

const { aria } = Blockly.utils;

// Only the rows of a list to choose from can be selected; a menu's cannot.
const { createDom } = Blockly.MenuItem.prototype;
Blockly.MenuItem.prototype.createDom = function () {
  const row = createDom.call(this);
  if (row.getAttribute('role') === 'menuitem') row.removeAttribute('aria-selected');
  return row;
};

interface Editable extends Pick<Blockly.Field, 'getSourceBlock'> {
  showEditor_(...args: unknown[]): void;
}

/** A field's list or text box is called as the block that it belongs to. */
function nameEditor(field: Blockly.Field, editor: string): void {
  const prototype = field as unknown as Editable;
  const { showEditor_ } = prototype;
  prototype.showEditor_ = function (this: Editable, ...args) {
    showEditor_.apply(this, args);
    const element = document.querySelector(editor);
    if (!element || element.getAttribute('aria-label')?.trim()) return;
    const name = this.getSourceBlock()?.toStringCustom() || Blockly.Msg.INPUT_LABEL_EMPTY;
    aria.setState(element, aria.State.LABEL, name ?? '');
  };
}

nameEditor(Blockly.FieldDropdown.prototype, '.blocklyDropdownMenu');
nameEditor(Object.getPrototypeOf(Blockly.FieldTextInput.prototype), '.blocklyHtmlInput');

/**
 * A field that isn't drawn yet has nothing to describe to screen readers. The library finds that out by a failure, for every
 * value that is set: a sixth of the time in which a program opens.
 */
const describe = Blockly.Field.prototype.recomputeAriaContext;
Blockly.Field.prototype.recomputeAriaContext = function (this: Blockly.Field) {
  return this.getSvgRoot() !== null && describe.call(this);
};
