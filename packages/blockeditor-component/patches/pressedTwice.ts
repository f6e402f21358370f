/** Children press everything twice. The library closes with the second press what the first has opened: a list, a note or a warning. */
import { Blockly } from '../library';

interface Gesture {
  /** Whose list was open when the press began. */
  currentDropdownOwner: Blockly.Field | null;
  startField: Blockly.Field | null;
  startIcon: Blockly.IIcon | null;
  doFieldClick(): void;
  doIconClick(): void;
}

const gesture = Blockly.Gesture.prototype as unknown as Gesture;
const { doFieldClick, doIconClick } = gesture;

/** Only the click that follows a press knows whether it is the second half of a double click. */
function ifSecondClick(act: () => void): void {
  window.addEventListener('click', ({ detail }) => detail > 1 && act(), { capture: true, once: true });
}

gesture.doFieldClick = function (this: Gesture) {
  doFieldClick.call(this);
  const { startField } = this;
  if (this.currentDropdownOwner === startField) ifSecondClick(() => startField?.showEditor());
};

gesture.doIconClick = function (this: Gesture) {
  doIconClick.call(this);
  const { startIcon } = this;
  ifSecondClick(() => startIcon?.onClick());
};
