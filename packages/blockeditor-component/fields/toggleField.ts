import { Blockly } from '../library';

const { aria } = Blockly.utils;

interface ToggleConfig extends Blockly.FieldConfig {
  expandedText?: string;
}

/**
 * A switch at the end of a block. Closed it is a small sign and its value is false; open it also shows its words and its
 * value is true.
 */
export class ToggleField extends Blockly.Field<boolean> {
  override SERIALIZABLE = true;
  private readonly words: string;

  constructor(words: string) {
    super(Blockly.Field.SKIP_SETUP);
    this.words = words;
    this.value_ = false;
  }

  static override fromJson(json: ToggleConfig): ToggleField {
    return new ToggleField(json.expandedText ?? '');
  }

  protected override doClassValidation_(value?: unknown): boolean | null {
    if (typeof value === 'boolean') return value;
    return typeof value === 'string' ? value.toLowerCase() === 'true' : null;
  }

  protected override getDisplayText_(): string {
    const rtl = this.getSourceBlock()?.RTL;
    if (this.value_) return `${this.words} ${rtl ? '▸' : '◂'}`;
    return rtl ? '◂' : '▸';
  }

  /** Read aloud and in sentences, a closed switch says nothing. */
  override getText(): string {
    return this.value_ ? this.words : '';
  }

  protected override showEditor_(): void {
    this.setValue(!this.value_);
  }

  override initView(): void {
    super.initView();
    this.recomputeAriaContext();
  }

  protected override doValueUpdate_(value: boolean): void {
    super.doValueUpdate_(value);
    this.recomputeAriaContext();
  }

  /** Its part in the sentence that the block is for screen readers. */
  override computeAriaLabel(): string {
    return this.getText();
  }

  /** By itself it is a check box, whose words are the same open and closed. */
  override recomputeAriaContext(): boolean {
    if (!super.recomputeAriaContext()) return false;
    const element = this.getFocusableElement();
    aria.setRole(element, aria.Role.CHECKBOX);
    aria.setState(element, aria.State.CHECKED, this.value_ === true);
    aria.setState(element, aria.State.LABEL, this.words);
    return true;
  }
}
