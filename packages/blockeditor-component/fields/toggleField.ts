import { Blockly } from '../library';
import { inOwnDirection } from './writingDirection';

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
    if (this.value_) return inOwnDirection(`${this.words} ${rtl ? '▸' : '◂'}`);
    return rtl ? '◂' : '▸';
  }

  /** Read aloud and in sentences, a closed switch says nothing. */
  override getText(): string {
    return this.value_ ? this.words : '';
  }

  protected override showEditor_(): void {
    this.setValue(!this.value_);
  }
}
