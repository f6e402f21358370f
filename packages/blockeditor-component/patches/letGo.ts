/**
 * In the frame of another page the mouse can be let go outside, and nobody here hears of it. It comes back without a pressed button,
 * and the library would still have the block hang on it.
 */
import { Blockly } from '../library';

interface Gesture {
  handleMove(event: PointerEvent): void;
  cancel(): void;
}

const gesture = Blockly.Gesture.prototype as unknown as Gesture;
const { handleMove } = gesture;

gesture.handleMove = function (this: Gesture, event) {
  // The pull ends where it was seen last.
  if (event.pointerType === 'mouse' && !event.buttons) this.cancel();
  else handleMove.call(this, event);
};
