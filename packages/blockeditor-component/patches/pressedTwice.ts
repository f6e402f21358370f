/** Children press everything twice. The library takes the second press on a drop-down as one that closes its list. */
import { Blockly } from '../library';

interface Gesture {
  /** Whose list was open when the press began. */
  currentDropdownOwner: Blockly.Field | null;
  startField: Blockly.Field | null;
  doFieldClick(): void;
}

const gesture = Blockly.Gesture.prototype as unknown as Gesture;
const { doFieldClick } = gesture;

gesture.doFieldClick = function (this: Gesture) {
  doFieldClick.call(this);
  const { startField } = this;
  if (this.currentDropdownOwner !== startField) return;
  // Only the click that follows knows whether it is the second half of a double click.
  const openAgain = ({ detail }: MouseEvent) => detail > 1 && startField?.showEditor();
  window.addEventListener('click', openAgain, { capture: true, once: true });
};
