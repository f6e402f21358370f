import { withoutEvents } from '../events';
import { Blockly } from '../library';

/** A collapsed block updates its summary when its content changes. That does not change the program, so it is not undoable. */
const drawn = Blockly.BlockSvg.prototype as unknown as { updateCollapsed(): void };
const { updateCollapsed } = drawn;
drawn.updateCollapsed = function () {
  withoutEvents(() => updateCollapsed.call(this));
};
