/** Plays one sound at a time on the computer. */
import { getLogger } from '../../logger';
import { createStore } from '../../store';

const log = getLogger('player');

/** `playing` is the address of the sound that can be heard. */
export const playerStore = createStore<{ playing?: string }>({});

let audio: HTMLAudioElement | undefined;

export function stopSoundOnPC(): void {
  audio?.pause();
  audio = undefined;
  playerStore.set({ playing: undefined });
}

/** A second press on the sound that plays stops it. Answers false when the computer cannot play it. */
export async function playSoundOnPC(address: string): Promise<boolean> {
  const isSame = playerStore.get().playing === address;
  stopSoundOnPC();
  if (isSame) return true;
  const own = new Audio(address);
  audio = own;
  own.onended = stopSoundOnPC;
  try {
    await own.play();
    if (audio === own) playerStore.set({ playing: address });
    return true;
  } catch (error) {
    log.warn('Failed to play audio:', error);
    // A sound that was stopped before it began has not failed.
    return audio !== own;
  }
}
