/** A finger that pulls the palette along may begin on one of its buttons. The library takes its end for a press on that button. */
import { Blockly } from '../library';

interface Button {
  targetWorkspace: Blockly.WorkspaceSvg;
  onMouseUp(event: PointerEvent): void;
}

const button = Blockly.FlyoutButton.prototype as unknown as Button;
const { onMouseUp } = button;

button.onMouseUp = function (this: Button, event) {
  if (!this.targetWorkspace.getGesture(event)?.isDragging()) onMouseUp.call(this, event);
};
