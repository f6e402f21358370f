import { Blockly } from '../library';
import { widthOf } from '../patches/wordWidths';

const { dom, Svg } = Blockly.utils;

interface MultilineConfig extends Blockly.FieldTextInputFromJsonConfig {
  useCustomEditor?: boolean;
  useMonospaceFont?: boolean;
}

/** Opens a program's own editor for code inside a block. */
export type CodeFieldEditor = (edited: {
  text: string;
  /** Where the cursor stands in the text, or what is chosen. */
  selection: readonly [from: number, to: number];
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
}) => void;

/** Cuts code into pieces, each with the style class of its colour. It calls `redraw` when it can do better. */
export type CodeFieldColours = (code: string, redraw: () => void) => { text: string; className?: string }[];

let colourCode: CodeFieldColours = (text) => [{ text }];

export const setCodeFieldColours = (colours: CodeFieldColours): void => {
  colourCode = colours;
};

let loadCodeEditor: (() => Promise<CodeFieldEditor>) | undefined;

/** A plain text box serves until the editor is there, and where it cannot be loaded. */
export const setCodeFieldEditor = (load: () => Promise<CodeFieldEditor>): void => {
  loadCodeEditor = load;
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

  /** Enter ends the editing. */
  private get isOneLine(): boolean {
    return !this.name?.startsWith('MULTILINE') || !this.getSourceBlock()?.previousConnection;
  }

  protected override showEditor_(event?: Event): void {
    if (!this.isCode || !loadCodeEditor) {
      super.showEditor_(event);
      return;
    }
    // Quietly: opens no dialog, and does not select the code, so that typing does not replace it.
    super.showEditor_(event, true);
    const box = this.htmlInput_;
    if (!box) return;
    box.focus({ preventScroll: true });
    box.setSelectionRange(box.value.length, box.value.length);
    let isComposed = false;
    box.addEventListener('compositionstart', () => {
      isComposed = true;
    });
    loadCodeEditor().then(
      (edit) => {
        // The person has gone on, or an input method is at work, which nothing can take over.
        if (box === this.htmlInput_ && !isComposed) this.editWith(edit, box);
      },
      () => undefined,
    );
  }

  /** Goes on where the text box is. */
  private editWith(edit: CodeFieldEditor, { selectionStart, selectionEnd }: HTMLInputElement): void {
    const block = this.getSourceBlock();
    if (!(block instanceof Blockly.BlockSvg)) return;
    const group = Blockly.Events.getGroup();
    Blockly.WidgetDiv.hideIfOwner(this);
    edit({
      text: this.getValue() ?? '',
      selection: [selectionStart ?? 0, selectionEnd ?? 0],
      scale: block.workspace.scale,
      block,
      isOneLine: this.isOneLine,
      area: () => (this.getSvgRoot() ?? block.getSvgRoot()).getBoundingClientRect(),
      change: (text) => {
        Blockly.Events.setGroup(group);
        this.setValue(text);
        Blockly.Events.setGroup(false);
      },
      finish: (takesFocus) =>
        takesFocus && !block.isDeadOrDying() && Blockly.getFocusManager().focusNode(block),
    });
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

  /** Where there can be several lines, Enter begins one; a press elsewhere or Escape ends the editing. */
  protected override onHtmlInputKeyDown_(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || this.isOneLine) super.onHtmlInputKeyDown_(event);
    else event.stopPropagation();
  }
}
