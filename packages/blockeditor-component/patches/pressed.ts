/**
 * A press on a block of the palette asks what it does, at any width. Where the palette closes by itself, the library would drop a
 * copy onto the program, and a press asks for no block.
 */
import { Blockly } from '../library';

interface Gesture {
  flyout: Blockly.IFlyout | null;
  doBlockClick(): void;
}

const gesture = Blockly.Gesture.prototype as unknown as Gesture;
const { doBlockClick } = gesture;

gesture.doBlockClick = function (this: Gesture) {
  this.flyout = null;
  doBlockClick.call(this);
};
