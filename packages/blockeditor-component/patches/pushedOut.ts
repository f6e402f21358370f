/**
 * A block may take the place of another one, which then lies loose. The library leaves that where it was, behind the program. Here it
 * goes beside the program at once, where people see that it is still there.
 */
import { Blockly } from '../library';
import { giveFreePlace } from '../pasting';

Blockly.RenderedConnection.prototype.onFailedConnect = function (this: Blockly.RenderedConnection) {
  const { Events } = Blockly;
  if (!Events.getRecordUndo()) return;
  const block = this.getSourceBlock();
  const group = Events.getGroup();
  // By then the new block is in its place, and nothing was shown yet.
  queueMicrotask(() => {
    if (block.isDeadOrDying() || block.getParent()) return;
    const outer = Events.getGroup();
    Events.setGroup(group);
    Blockly.renderManagement.triggerQueuedRenders(block.workspace);
    giveFreePlace(block);
    Events.setGroup(outer);
  });
};
