/*
 * Runs SoundSystem against a fake Audio that notes each play and pause as text, with the address
 * and, for a play, the position. The tests then compare the whole list, so a missing, extra or
 * misplaced sound fails them. That list is shared and is emptied before each test, while every
 * test builds its own bus and system.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { BusEvents } from '../events';
import { EventBus } from '../GlobalEventSystem';
import { getLogger, LoggerLevels } from '../logger';
import { SoundSystem } from '.';

/** Stands in for the page's audio and writes down what can be heard. */
const heard: string[] = [];
class FakeAudio {
  src = '';
  preload = '';
  currentTime = 0;
  addEventListener() {}
  async play() {
    heard.push(`${this.src} from ${this.currentTime}`);
    // Leaves the sound part-way through, so that a second "from 0" can only come from a rewind.
    this.currentTime = 3;
  }
  pause() {
    heard.push(`${this.src} ends`);
  }
}

beforeEach(() => {
  heard.length = 0;
  vi.stubGlobal('Audio', FakeAudio);
});

it('plays a sound by name as soon as it is loaded, and from its start each time', () => {
  const bus = new EventBus<BusEvents>();
  const system = new SoundSystem(bus);
  system.loadSounds([{ name: 'cheer', url: 'cheer.mp3' }]);
  system.play('cheer');
  bus.fireEvent('SoundSystem.Play', 'cheer');
  expect(heard).toEqual(['cheer.mp3 from 0', 'cheer.mp3 from 0']);
});

it('stops and forgets a sound that another of its name replaces', () => {
  const system = new SoundSystem(new EventBus<BusEvents>());
  system.loadSounds([{ name: 'cheer', url: 'old.mp3' }]);
  system.loadSounds([{ name: 'cheer', url: 'new.mp3' }]);
  system.play('cheer');
  expect(heard).toEqual(['old.mp3 ends', 'new.mp3 from 0']);
});

it('stays silent for a name that it does not know', () => {
  getLogger('SoundSystem').setLevel(LoggerLevels.SILENT);
  new SoundSystem(new EventBus<BusEvents>()).play('boo');
  expect(heard).toEqual([]);
});
