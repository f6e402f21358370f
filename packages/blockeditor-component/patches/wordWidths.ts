/**
 * How wide words on blocks are. The library looks up each drawn word's style, for which the browser works out those of the
 * whole page again, and forgets the width with the next block. All words but code have the font of the theme, so they are
 * measured in that, and each one once.
 */
import { withNumbersApart } from '@pelmora/basics';
import { Blockly } from '../library';

const { dom } = Blockly.utils;

dom.startTextWidthCache();

/** For when words have another font than before, or the same one has only now arrived. */
export function forgetWordWidths(): void {
  dom.stopTextWidthCache();
  dom.startTextWidthCache();
}

/** What the library keeps to itself of its fields, once they are drawn. */
interface Drawn {
  textElement_: SVGTextElement | null;
  textContent_: Text | null;
  updateSize_(margin?: number): void;
  render_(): void;
  getDisplayText_(): string;
}
type DrawnField = Blockly.Field & Drawn;

let isCanvasOut = false;

/** The library measures on a canvas that it keeps in the page. For one of those the browser lays out the page before each word. */
function takeCanvasOut(): void {
  const canvas = document.querySelector('.blocklyComputeCanvas');
  canvas?.remove();
  isCanvasOut = Boolean(canvas);
}

/** The width of a field's words, which need not be drawn just now. The library looks it up where this has put it. */
export function widthOf(words: SVGTextContentElement, field: Blockly.Field): number {
  const constants = field.getConstants();
  if (!constants) return 0;
  const {
    FIELD_TEXT_FONTSIZE: size,
    FIELD_TEXT_FONTWEIGHT: weight,
    FIELD_TEXT_FONTFAMILY: family,
  } = constants;
  const font = words.classList.contains('block_code_text') ? getComputedStyle(words) : undefined;
  const width = dom.getFastTextWidthWithSizeString(
    words as SVGTextElement,
    `${size}pt`,
    font?.fontWeight || weight,
    font?.fontFamily || family,
  );
  if (!isCanvasOut) takeCanvasOut();
  return width;
}

function measure(field: DrawnField): void {
  if (field.textElement_) widthOf(field.textElement_, field);
}

const field = Blockly.Field.prototype as unknown as Drawn;
const { updateSize_: updateSize, getDisplayText_: getDisplayText } = field;
/** The library ends each text with a mark that would turn "-5" into "5-". The style sheet lets words run in their own direction. */
field.getDisplayText_ = function (this: DrawnField) {
  return withNumbersApart(getDisplayText.call(this).replace(/\u200f$/, ''));
};
field.updateSize_ = function (this: DrawnField, margin) {
  measure(this);
  updateSize.call(this, margin);
};

const dropdown = Blockly.FieldDropdown.prototype as unknown as Drawn;
const { render_: renderDropdown } = dropdown;
dropdown.render_ = function (this: DrawnField) {
  // A width is remembered for words and class together; the library would set both only now.
  this.textElement_?.classList.add('blocklyDropdownText');
  if (this.textContent_) this.textContent_.nodeValue = this.getDisplayText_();
  measure(this);
  renderDropdown.call(this);
};
