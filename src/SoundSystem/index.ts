import { GlobalEventSystem } from '../GlobalEventSystem';
import { getLogger } from '../logger';

export interface SoundRecord {
  name: string;
  /** The address of the audio file; sounds of the program itself are relative to the page. */
  url: string;
}

const log = getLogger('SoundSystem');

/** One sound. It starts at once where it was fetched ahead. */
export class SoundElement {
  private readonly audio: HTMLAudioElement;

  constructor({ name, url }: SoundRecord, preload: 'auto' | 'none') {
    this.audio = new Audio();
    this.audio.preload = preload;
    this.audio.addEventListener('error', () => log.warn(`The sound "${name}" cannot be loaded from ${url}.`));
    this.audio.src = url;
  }

  /** Starts over when the sound is still playing. Browsers refuse sounds until the user has pressed something. */
  play(): void {
    this.audio.currentTime = 0;
    this.audio.play().catch((error: unknown) => log.warn('The browser did not play a sound:', error));
  }

  stop(): void {
    this.audio.pause();
    this.audio.currentTime = 0;
  }
}

/** Plays the open project's sounds on the computer, by name. Different sounds may play at the same time. */
export class SoundSystem {
  private readonly sounds = new Map<string, SoundElement>();

  constructor(events = GlobalEventSystem) {
    events.on('SoundSystem.Play', (name: string) => this.play(name));
    events.on('SoundSystem.StopAll', () => this.stopAll());
  }

  /**
   * Makes each sound ready under its name. One of the same name is replaced. Without `preload` nobody hears of a sound's address
   * before a program plays it.
   */
  loadSounds(sounds: readonly SoundRecord[], preload: 'auto' | 'none' = 'auto'): void {
    for (const sound of sounds) {
      this.sounds.get(sound.name)?.stop();
      this.sounds.set(sound.name, new SoundElement(sound, preload));
    }
  }

  play(name: string): void {
    const sound = this.sounds.get(name);
    if (sound) sound.play();
    else log.warn(`There is no sound named "${name}".`);
  }

  stopAll(): void {
    for (const sound of this.sounds.values()) sound.stop();
  }
}

export const soundSystem = new SoundSystem();
