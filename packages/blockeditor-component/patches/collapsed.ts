import { withoutEvents } from '../events';
import { Blockly } from '../library';

const mostLetters = 30;

/**
 * A collapsed block updates its summary when its content changes. That does not change the program, so it is not undoable.
 * The library's own summary has signs for a loop's arrow and for empty places.
 */
const drawn = Blockly.BlockSvg.prototype as unknown as { updateCollapsed(this: Blockly.BlockSvg): void };
const { updateCollapsed } = drawn;
drawn.updateCollapsed = function (this: Blockly.BlockSvg) {
  withoutEvents(() => {
    updateCollapsed.call(this);
    const summary = this.toStringCustom();
    const isLong = summary.length > mostLetters;
    this.getField(Blockly.constants.COLLAPSED_FIELD_NAME)?.setValue(
      isLong ? `${summary.slice(0, mostLetters - 1)}…` : summary,
    );
  });
};
