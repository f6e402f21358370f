/*
 * Checks which voices are offered, how settings outlive an instance and when a text is really
 * spoken, against a fake platform that keeps voices, utterances and listeners in plain arrays. The
 * page's language is a spy on `i18n`, so an instance has to be built while the language it should
 * see is set. Settings pass from one instance to the next through `localStorage`. The test for a
 * computer without voices goes through the speech port and the dialog store instead of the fake.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { MODALCONTROL } from '../controls/dialogs';
import { speechPort } from '../controls/speech';
import { i18n } from '../i18n';
import { calculatePercentage } from './calculatePercentage';
import { OrvaneSpeechSynthesis, startSpeech, type Voice } from './OrvaneSpeechSynthesis';

// The constructor loads stored settings, so what one test saves would otherwise change the next.
afterEach(() => localStorage.clear());

const voice = (name: string, lang: string, localService = true): Voice => ({
  name,
  lang,
  localService,
  voiceURI: `${name}/${lang}`,
  default: false,
});

/** A computer with these voices whose program shows the language. */
function speakingIn(language: string, voices: Voice[]) {
  vi.spyOn(i18n, 'language', 'get').mockReturnValue(language);
  const listeners: (() => void)[] = [];
  const spoken: SpeechSynthesisUtterance[] = [];
  const synthesis = {
    speaking: false,
    cancel: vi.fn(),
    // Hands out the very array that `voicesArrive` pushes into, so a later fetch finds the added
    // voices.
    getVoices: () => voices,
    speak: (utterance: SpeechSynthesisUtterance) => void spoken.push(utterance),
    addEventListener: (_name: string, listener: () => void) => void listeners.push(listener),
  };
  const speech = new OrvaneSpeechSynthesis({
    synthesis,
    createUtterance: (text) => ({ text }) as SpeechSynthesisUtterance,
  });
  // The list grows before the listeners run, because they read it again at once.
  const voicesArrive = (more: Voice[]) => {
    voices.push(...more);
    for (const listener of listeners) listener();
  };
  return { speech, spoken, voicesArrive };
}

const french = [voice('Amélie', 'fr-CA'), voice('Thomas', 'fr-FR'), voice('Marie', 'fr_FR')];
test.each<[string, string, Voice[], string[]]>([
  ['the language of the region alone', 'fr-CA', french, ['Amélie']],
  ['else the language of other regions', 'fr-CA', french.slice(1), ['Thomas', 'Marie']],
  ['every region of a plain language', 'fr', french, ['Amélie', 'Thomas', 'Marie']],
  [
    'no joke voice, and none that speaks over the internet',
    'en',
    [voice('Daniel', 'en-GB'), voice('Grandma (Flo)', 'en-US'), voice('Cloud', 'en-US', false)],
    ['Daniel'],
  ],
  [
    'both regions of traditional Chinese',
    'zh-TW',
    [voice('Mei', 'zh-TW'), voice('Sin', 'zh-HK'), voice('Ting', 'zh-CN')],
    ['Mei (zh-TW)', 'Sin (zh-HK)'],
  ],
])('offers %s', (_name, language, voices, offered) => {
  // A copy, since the helper may push into the array it gets and `french` serves several rows.
  const { speech } = speakingIn(language, [...voices]);
  expect(speech.getVoicesList().map(speech.voiceLabel)).toEqual(offered);
});

test('settings come back at the next start; the voice only for the same language', () => {
  const voices = [voice('Anna', 'de-DE'), voice('Daniel', 'en-GB'), voice('Kate', 'en-GB')];
  const { speech } = speakingIn('en', voices);
  // Speed 9 is cut to 1.5 by the setter. Volume 0 has to come back as 0 and not be taken for a
  // missing value.
  Object.assign(speech, { pitch: 1.2, speed: 9, volume: 0 });
  speech.setVoice(voices[2] as Voice);
  speech.saveSettings();

  const { speech: later } = speakingIn('en', voices);
  expect([later.pitch, later.speed, later.volume]).toEqual([1.2, 1.5, 0]);
  expect(later.getCurrentVoice()?.name).toBe('Kate');
  // The stored voice belongs to "en", so only the numbers are taken over and the first German
  // voice is chosen.
  const { speech: german } = speakingIn('de', voices);
  expect(german.volume).toBe(0);
  expect(german.getCurrentVoice()?.name).toBe('Anna');

  localStorage.setItem('orvaneSpeechSynthesisSettings', '{broken');
  expect(speakingIn('en', voices).speech.getCurrentVoice()?.name).toBe('Daniel');
});

test('speaks once the voices are there, with words for the arrows', () => {
  const { speech, spoken, voicesArrive } = speakingIn('en', []);
  // Without a voice the text is dropped, not queued, so it is missing from `spoken` below.
  speech.speak('too early');
  voicesArrive([voice('Daniel', 'en-GB')]);
  speech.speak(' when ▲  and▶ pressed ');
  expect(spoken.map(({ text }) => text)).toEqual(['when up and right pressed']);
});

test('a page without speech stays quiet', () => {
  // Creating an utterance fails the test, which proves that `speak` returns before that.
  const speech = new OrvaneSpeechSynthesis({ createUtterance: () => expect.fail() });
  expect(speech.isSupported).toBe(false);
  speech.speak('hello');
  speech.stop();
});

test('who asks for a block to be read on a computer without voices hears what to do', () => {
  startSpeech();
  speechPort.current?.speak('drive forward');
  expect(MODALCONTROL.store.get().dialog?.message).toContain('This computer has no voice');
  MODALCONTROL.close();
});

// The third row gives (0.2 - 0.5) / 1 = -0.3 and the fourth 6.5, which are cut to 0 and 1.
test.each([
  [0.5, 1.5, 1, 50],
  [0, 1, 1, 100],
  [0.5, 1.5, 0.2, 0],
  [0.5, 1.5, 7, 100],
])('from %d to %d, %d stands at %d percent', (min, max, value, percentage) => {
  expect(calculatePercentage(min, max, value)).toBe(percentage);
});
