/** The library asks once for the sounds of its blocks. Where the network fails just then, they come when it is back. */
import { Blockly } from '../library';

const audio = Blockly.WorkspaceAudio.prototype;
const { load } = audio;

/** Opening the way to the loudspeaker may hold the page for a third of a second: the host calls this when nobody waits. */
export let loadSounds = (): void => {};
const isWanted = new Promise<void>((resolve) => {
  loadSounds = resolve;
});

audio.load = async function (this: Blockly.WorkspaceAudio, ...sound) {
  await isWanted;
  await load.apply(this, sound).catch(() => {
    addEventListener('online', () => void this.load(...sound), { once: true });
  });
};

let output: AudioContext | undefined;

/**
 * All workspaces share one way to the loudspeaker, which opens with the first sound that has arrived. The library would open one
 * with each workspace and palette, which takes as long as drawing some blocks: the build leaves that out.
 */
Object.defineProperty(audio, 'context', {
  get() {
    output ??= window.AudioContext && new AudioContext();
    return output;
  },
  // Without a build, the library still brings its own.
  set: (own: AudioContext) => void own.close(),
});

/** Closes no way that others share. */
audio.dispose = function (this: Blockly.WorkspaceAudio) {
  this.setMuted(true);
};
