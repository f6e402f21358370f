/**
 * Escape takes back what was typed, and the library tells nobody. A project that was saved between two letters would keep
 * what is no longer on the screen.
 */
import { Blockly } from '../library';

interface TextInput extends Blockly.Field {
  onHtmlInputKeyDown_(event: KeyboardEvent): void;
}

/** What text and number fields have in common; the library doesn't offer it by name. */
const field: TextInput = Object.getPrototypeOf(Blockly.FieldTextInput.prototype);
const answerKey = field.onHtmlInputKeyDown_;

field.onHtmlInputKeyDown_ = function (this: TextInput, event) {
  const typed = this.getValue();
  answerKey.call(this, event);
  const value = this.getValue();
  const block = this.getSourceBlock();
  if (event.key !== 'Escape' || !block || value === typed) return;
  const { BlockFieldIntermediateChange, fire } = Blockly.Events;
  fire(new BlockFieldIntermediateChange(block, this.name, typed, value));
};
