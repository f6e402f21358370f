import { withoutEvents } from '../events';
import { Blockly } from '../library';

/** A block that was made small follows what stands in it with its words. That is no change of the program: nothing to undo. */
const drawn = Blockly.BlockSvg.prototype as unknown as { updateCollapsed(): void };
const { updateCollapsed } = drawn;
drawn.updateCollapsed = function () {
  withoutEvents(() => updateCollapsed.call(this));
};
