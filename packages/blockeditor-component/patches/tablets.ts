/**
 * On a tablet the keyboard on the screen would cover a field that is typed into, so the library asks for its text in a
 * dialog. It knows tablets by the browser's name for itself, once, when it loads; some give themselves out as computers.
 */
import { Blockly } from '../library';

interface TextInput extends Pick<Blockly.Field, 'getSourceBlock'> {
  showEditor_(event?: Event, isQuiet?: boolean, ...rest: unknown[]): void;
  showPromptEditor(): void;
}

/** Tells the library of a tablet that it has not recognised. Called once, before the first workspace is made. */
export function setTabletFlag(flag: 'ANDROID' | 'IPAD'): void {
  const { userAgent } = Blockly.utils;
  if (userAgent[flag]) return;
  Object.assign(userAgent, { [flag]: true });
  // The library's own fields keep what it found first.
  const field: TextInput = Object.getPrototypeOf(Blockly.FieldTextInput.prototype);
  const { showEditor_ } = field;
  field.showEditor_ = function (this: TextInput, event, isQuiet, ...rest) {
    if (!isQuiet && this.getSourceBlock()?.workspace.options.modalInputs) this.showPromptEditor();
    else showEditor_.call(this, event, isQuiet, ...rest);
  };
}
