import { Blockly } from '../library';
import { widthOf } from '../patches/wordWidths';

const { dom, Svg } = Blockly.utils;

interface MultilineConfig extends Blockly.FieldTextInputFromJsonConfig {
  useCustomEditor?: boolean;
  useMonospaceFont?: boolean;
}

/** A program's own editor for code inside a block. Where it cannot be opened it fails, and a plain text box serves. */
export type CodeFieldEditor = (edited: {
  text: string;
  /** Of the workspace: 1 is normal size. */
  scale: number;
  block: Blockly.Block;
  /** Enter ends the editing. */
  isOneLine: boolean;
  /** Where the field is in the window. */
  area(): DOMRect;
  /** Takes each edit. Together they are one step to undo. */
  change(text: string): void;
  finish(takesFocus: boolean): void;
}) => Promise<void>;

/** Cuts code into pieces, each with the style class of its colour. It calls `redraw` when it can do better. */
export type CodeFieldColours = (code: string, redraw: () => void) => { text: string; className?: string }[];

let colourCode: CodeFieldColours = (text) => [{ text }];

export const setCodeFieldColours = (colours: CodeFieldColours): void => {
  colourCode = colours;
};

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
    const code = this.getValue() ?? '';
    const lines: SVGTSpanElement[] = [];
    const beginLine = () =>
      lines.push(
        dom.createSvgElement(
          Svg.TSPAN,
          {
            x: padding,
            y: (lines.length + 0.5) * lineHeight + padding / 2,
            class: this.isMonospaced ? 'block_code_text' : '',
          },
          element,
        ),
      );
    beginLine();
    const redraw = () => this.getSourceBlock()?.isDeadOrDying() === false && this.forceRerender();
    for (const { text, className } of this.isCode
      ? colourCode(code, redraw)
      : [{ text: code, className: '' }]) {
      for (const [index, part] of text.split('\n').entries()) {
        if (index > 0) beginLine();
        // Indents are part of the code: keep their spaces.
        if (part)
          dom.createSvgElement(Svg.TSPAN, { class: className ?? '' }, lines.at(-1)).textContent =
            part.replace(/ /g, Blockly.Field.NBSP);
      }
    }
    // An empty field is still wide enough to be pressed.
    const width = Math.max(lineHeight, ...lines.map((line) => widthOf(line, this)));
    this.size_ = new Blockly.utils.Size(width + 2 * padding, lines.length * lineHeight + padding);
    this.positionBorderRect_();
  }

  protected override showEditor_(event?: Event): void {
    const block = this.getSourceBlock();
    if (!this.isCode || !editCode || !(block instanceof Blockly.BlockSvg)) {
      super.showEditor_(event);
      return;
    }
    const group = Blockly.utils.idGenerator.genUid();
    editCode({
      text: this.getValue() ?? '',
      scale: block.workspace.scale,
      block,
      isOneLine: !this.name?.startsWith('MULTILINE') || !block.previousConnection,
      area: () => (this.getSvgRoot() ?? block.getSvgRoot()).getBoundingClientRect(),
      change: (text) => {
        Blockly.Events.setGroup(group);
        this.setValue(text);
        Blockly.Events.setGroup(false);
      },
      finish: (takesFocus) =>
        takesFocus && !block.isDeadOrDying() && Blockly.getFocusManager().focusNode(block),
    }).catch(() => super.showEditor_(event));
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
