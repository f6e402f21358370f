import { Blockly } from '../library';

const { dom, Svg } = Blockly.utils;

interface MultilineConfig extends Blockly.FieldTextInputFromJsonConfig {
  useCustomEditor?: boolean;
  useMonospaceFont?: boolean;
}

/** A program's own editor for code inside a block. It calls `finish` once, with the text as it is then. */
export type CodeFieldEditor = (edited: {
  text: string;
  /** Of the workspace: 1 is normal size. */
  scale: number;
  block: Blockly.Block;
  finish: (text: string) => void;
}) => void;

let editCode: CodeFieldEditor | undefined;

export const setCodeFieldEditor = (editor: CodeFieldEditor): void => {
  editCode = editor;
};

/** Text of several lines, such as code inside a block. */
export class MultilineField extends Blockly.FieldTextInput {
  private isCode = false;
  private isMonospaced = false;

  static override fromJson(json: MultilineConfig): MultilineField {
    const field = new MultilineField(json.text ?? '');
    field.isCode = json.useCustomEditor ?? false;
    field.isMonospaced = json.useMonospaceFont ?? false;
    return field;
  }

  override isFullBlockField(): boolean {
    return false;
  }

  override initView(): void {
    super.initView();
    if (this.isMonospaced) this.getTextElement().classList.add('block_code_text');
  }

  /** One line below the other, as wide as the longest. */
  protected override render_(): void {
    const constants = this.getConstants();
    if (!constants) return;
    const { FIELD_TEXT_HEIGHT: lineHeight, FIELD_BORDER_RECT_X_PADDING: padding } = constants;
    const element = this.getTextElement();
    element.replaceChildren();
    const lines = (this.getValue() ?? '').split('\n').map((line, index) => {
      const y = (index + 0.5) * lineHeight + padding / 2;
      const drawn = dom.createSvgElement(Svg.TSPAN, { x: padding, y }, element);
      // Indents are part of the code: keep their spaces.
      drawn.textContent = line.replace(/ /g, Blockly.Field.NBSP) || Blockly.Field.NBSP;
      return drawn;
    });
    const width = Math.max(...lines.map((line) => line.getComputedTextLength()));
    this.size_ = new Blockly.utils.Size(width + 2 * padding, lines.length * lineHeight + padding);
    this.positionBorderRect_();
  }

  protected override showEditor_(event?: Event): void {
    const block = this.getSourceBlock();
    if (!this.isCode || !editCode || !(block instanceof Blockly.BlockSvg)) {
      super.showEditor_(event);
      return;
    }
    const { scale } = block.workspace;
    editCode({ text: this.getValue() ?? '', scale, block, finish: (text) => this.setValue(text) });
  }

  /** The library's editor has one line; this one takes its place. */
  protected override widgetCreate_(): HTMLInputElement | HTMLTextAreaElement {
    const input = super.widgetCreate_();
    this.unbindInputEvents_();
    const area = document.createElement('textarea');
    area.className = `${input.className} block_text_area`;
    area.style.cssText = input.style.cssText;
    area.value = this.getValue() ?? '';
    area.defaultValue = area.value;
    area.setAttribute('data-untyped-default-value', area.value);
    input.replaceWith(area);
    this.bindInputEvents_(area);
    return area;
  }

  /** Enter begins a new line; a press elsewhere or Escape ends the editing. */
  protected override onHtmlInputKeyDown_(event: KeyboardEvent): void {
    if (event.key !== 'Enter') super.onHtmlInputKeyDown_(event);
    else event.stopPropagation();
  }
}
