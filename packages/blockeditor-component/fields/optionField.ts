import type { Naming, OptionRow } from '../descriptor';
import { Blockly } from '../library';

type Options = OptionRow[] | (() => OptionRow[]);

/**
 * A drop-down that keeps what a project stores. The library replaces a value that is not on offer by the first option, so
 * a program for a motor that isn't configured yet would run another one. Here the value stays and shows itself.
 *
 * Rows stay as they were given: none of their words is taken out, and the third column is a name for generated programs.
 */
export class OptionField extends Blockly.FieldDropdown {
  private readonly source: Options;
  private rows: OptionRow[];
  /** The stored value for which the rows were last rebuilt, so that a missing one costs one look only. */
  private soughtValue: string | null = null;
  names?: Naming;

  constructor(options: Options, validator?: Blockly.FieldDropdownValidator) {
    super(Blockly.Field.SKIP_SETUP);
    this.source = options;
    this.rows = this.makeRows();
    this.setValue(this.rows[0]?.[1] ?? '');
    if (validator) this.setValidator(validator);
  }

  static override fromJson(json: Blockly.FieldDropdownFromJsonConfig): OptionField {
    const field = new OptionField((json.options ?? []) as unknown as Options);
    field.names = (json as { names?: Naming }).names;
    return field;
  }

  private makeRows(): OptionRow[] {
    return typeof this.source === 'function' ? this.source() : this.source;
  }

  /** The current rows, without the extra one for a stored value that is not among them. */
  getRows(): readonly OptionRow[] {
    if (this.isOptionListDynamic()) this.rows = this.makeRows();
    return this.rows;
  }

  override isOptionListDynamic(): boolean {
    return typeof this.source === 'function';
  }

  /** The rows on offer, with the field's own value added if it is not among them. */
  override getOptions(useCache = false): Blockly.MenuOption[] {
    if (!useCache) this.getRows();
    const value = this.value_;
    if (value === null || this.rows.some((row) => row[1] === value)) return this.rows;
    if (useCache && this.isOptionListDynamic() && this.soughtValue !== value) {
      this.soughtValue = value;
      return this.getOptions(false);
    }
    return [...this.rows, [value, value]];
  }

  override fromXml(element: Element): void {
    this.loadState(element.textContent ?? '');
  }

  /** The rows may depend on a field that was loaded before this one, as a direction's names do on the motor. */
  override loadState(state: unknown): void {
    this.getRows();
    this.setValue(String(state));
    if (this.value_ !== null && this.isOptionListDynamic()) this.doValueUpdate_(this.value_);
  }

  protected override doClassValidation_(value?: unknown): string | null {
    return typeof value === 'string' ? value : null;
  }

  /** Also shows the label that the value has by now. */
  override forceRerender(): void {
    if (this.value_ !== null) this.doValueUpdate_(this.value_);
    super.forceRerender();
  }
}

/** The library reads a third column aloud; here it is a name for programs, so the label is read instead. */
Object.defineProperty(OptionField.prototype, 'computeOptionAriaLabel', {
  value(option: OptionRow | 'separator', index: number): string {
    if (option === 'separator') return '';
    const [label, value] = option;
    const words = typeof label === 'string' ? label : label.alt;
    return words.trim() || value || String(index + 1);
  },
});
