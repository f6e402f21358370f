/** The library asks once for the sounds of its blocks. Where the network fails just then, they come when it is back. */
import { Blockly } from '../library';

const { load } = Blockly.WorkspaceAudio.prototype;

Blockly.WorkspaceAudio.prototype.load = function (this: Blockly.WorkspaceAudio, ...sound) {
  return load.apply(this, sound).catch(() => {
    addEventListener('online', () => void this.load(...sound), { once: true });
  });
};
