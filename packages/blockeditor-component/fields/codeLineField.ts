import { Blockly } from '../library';

interface CodeLineConfig extends Blockly.FieldTextInputFromJsonConfig {
  maxLength?: number;
}

/** One line of code. Its length limits what is typed only: a text that is loaded is never cut. */
export class CodeLineField extends Blockly.FieldTextInput {
  private longest?: number;

  static override fromJson(json: CodeLineConfig): CodeLineField {
    const field = new CodeLineField(json.text ?? '', undefined, json);
    field.longest = json.maxLength;
    field.maxDisplayLength = Number.POSITIVE_INFINITY;
    return field;
  }

  override initView(): void {
    super.initView();
    this.getTextElement().classList.add('block_code_text');
  }

  protected override widgetCreate_(): HTMLInputElement | HTMLTextAreaElement {
    const input = super.widgetCreate_();
    input.classList.add('block_code_text');
    input.dir = 'ltr';
    if (this.longest) input.maxLength = this.longest;
    return input;
  }
}
