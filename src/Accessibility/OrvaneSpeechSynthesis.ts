/** Reads texts aloud with the voices of the computer, the way the person has set them. */

import { clamp } from '@pelmora/basics';
import { MODALCONTROL } from '../controls/dialogs';
import { speechPort } from '../controls/speech';
import { i18n } from '../i18n';
import { allLocales } from '../languages';
import { getLogger } from '../logger';
import { storageInterface } from '../StorageInterface';
import { correctFieldStrings } from './orvaneSpeechSynthesisHelpers';

const log = getLogger('SpeechSynthesis');
const settingsKey = 'orvaneSpeechSynthesisSettings';

/** The least, the usual and the most of each setting. Pitch and speed are factors, volume is a fraction. */
export const speechRanges = {
  pitch: { min: 0.5, usual: 1, max: 1.5 },
  speed: { min: 0.5, usual: 1, max: 1.5 },
  volume: { min: 0, usual: 1, max: 1 },
};
export type SpeechSetting = keyof typeof speechRanges;

/** Joke voices, singing ones and some that are hard to understand. */
const excludedVoices = [
  'Albert',
  'Bad News',
  'Bahh',
  'Bells',
  'Boing',
  'Bubbles',
  'Cellos',
  'Good News',
  'Grandma',
  'Grandpa',
  'Jester',
  'Organ',
  'Superstar',
  'Trinoids',
  'Whisper',
  'Wobble',
  'Zarvox',
  'Moira',
  'Rishi',
  'Tessa',
];

export type Voice = Pick<SpeechSynthesisVoice, 'name' | 'lang' | 'voiceURI' | 'localService' | 'default'>;

/** What the page offers for speaking. */
export interface SpeechPlatform {
  /**
   * Missing where the browser has no speech; the class then reports itself as unsupported.
   */
  synthesis?: Pick<SpeechSynthesis, 'speaking' | 'cancel'> & {
    getVoices(): Voice[];
    speak(utterance: SpeechSynthesisUtterance): void;
    /** Older browsers speak but tell nothing. */
    addEventListener?(name: 'voiceschanged', listener: () => void): void;
  };
  createUtterance(text: string): SpeechSynthesisUtterance;
}

/**
 * The utterance is constructed only on a call, so loading this module works where the browser
 * lacks that class.
 */
const page: SpeechPlatform = {
  synthesis: globalThis.speechSynthesis,
  createUtterance: (text) => new SpeechSynthesisUtterance(text),
};

/**
 * Read back from storage without a check of its fields, so `loadSettings` tests each number before
 * it uses it.
 */
interface StoredSettings extends Partial<Record<SpeechSetting, number>> {
  voiceURI?: string;
  lang?: string;
}

/** Some systems write "en_US". */
const tagOf = ({ lang }: Voice) => lang.replace('_', '-');

export class OrvaneSpeechSynthesis {
  /**
   * Whether the listeners are registered; `initialize` itself runs many times.
   */
  private initialized = false;
  private voices: Voice[] = [];
  private voicesForSelectedLang: Voice[] = [];
  /**
   * Undefined as long as the platform lists no usable voice. It may speak another language than
   * the selected one.
   */
  private currentVoice?: Voice;
  private selectedLanguage = '';
  /** Kept while it is spoken: some browsers forget to tell its end otherwise. */
  private utterance?: SpeechSynthesisUtterance;
  /**
   * Written only through the setters below, which keep the three values within `speechRanges`.
   */
  private _pitch = speechRanges.pitch.usual;
  private _speed = speechRanges.speed.usual;
  private _volume = speechRanges.volume.usual;

  /**
   * The field initialisers have run by now, so the arrow function `initialize` already exists.
   */
  constructor(private readonly platform: SpeechPlatform = page) {
    this.initialize();
  }

  get isSupported(): boolean {
    // A platform that speaks but cannot report `voiceschanged` counts as unsupported: voices that
    // are listed late would go unnoticed.
    return typeof this.platform.synthesis?.addEventListener === 'function';
  }

  /** Also runs when the computer's voices or the language of the page have changed. */
  private readonly initialize = (): void => {
    // The order matters: fetching sets the language and the lists, the choice below needs the
    // lists, and the stored settings may then replace that choice.
    if (!this.isSupported) return;
    this.fetchVoices();
    // With the page in German and only English voices installed, the offered list is empty but an
    // English voice is still chosen, so the program can speak. A voice that was set but not saved
    // is lost when this runs again.
    this.currentVoice =
      this.voicesForSelectedLang.find((voice) => voice.default) ??
      this.voicesForSelectedLang[0] ??
      this.voices.find((voice) => voice.default) ??
      this.voices[0];
    this.loadSettings();
    this.registerEventListeners();
  };

  private registerEventListeners(): void {
    // `initialize` comes here on every event, and without this guard it would subscribe again each
    // time.
    if (this.initialized) return;
    this.initialized = true;
    this.platform.synthesis?.addEventListener?.('voiceschanged', this.initialize);
    i18n.on('languageChanged', this.initialize);
  }

  fetchVoices(): void {
    this.selectedLanguage = i18n.language;
    // Voices that speak over the internet are dropped. Names are compared by part, so "Grandma
    // (Flo)" is excluded as well.
    this.voices = (this.platform.synthesis?.getVoices() ?? []).filter(
      ({ localService, name }) => localService && !excludedVoices.some((excluded) => name.includes(excluded)),
    );
    // Compares tags with a hyphen, so "fr_FR" is found by "fr-FR" and by "fr".
    const beginningWith = (...starts: string[]) =>
      this.voices.filter((voice) => starts.some((start) => tagOf(voice).startsWith(start)));
    const language = this.selectedLanguage;
    let fitting = this.voices.filter((voice) => tagOf(voice) === language);
    // A plain "fr" equals no tag such as "fr-CA", so the search widens to all tags that begin with
    // it. Two or more exact matches are enough and stay as they are.
    if (fitting.length < 2) fitting = beginningWith(language);
    const [base] = language.split('-');
    // For "fr-CA" without a Canadian voice, "fr" brings in the voices of the other regions.
    if (fitting.length === 0 && base) fitting = beginningWith(base);
    // Replaces whatever was found above, even by an empty list, so a "zh-CN" voice from the wider
    // search is not offered here.
    if (language === 'zh-TW') fitting = beginningWith('zh-TW', 'zh-HK');
    this.voicesForSelectedLang = fitting;
  }

  // The settings.

  private within(setting: SpeechSetting, value: number): number {
    const { min, max } = speechRanges[setting];
    return clamp(value, min, max);
  }

  get pitch(): number {
    return this._pitch;
  }
  /**
   * `loadSettings` assigns through the setters too, so stored values are cut to the range as well.
   */
  set pitch(value: number) {
    this._pitch = this.within('pitch', value);
  }
  get speed(): number {
    return this._speed;
  }
  set speed(value: number) {
    this._speed = this.within('speed', value);
  }
  get volume(): number {
    return this._volume;
  }
  set volume(value: number) {
    this._volume = this.within('volume', value);
  }

  /**
   * Arrow functions, so that they can be handed on without losing `this`.
   */
  getVoicesList = (): readonly Voice[] => this.voicesForSelectedLang;
  getCurrentVoice = (): Voice | undefined => this.currentVoice;
  getSelectedLanguage = (): string => this.selectedLanguage;
  /** The selected language, as its speakers call it. */
  get languageName(): string {
    return allLocales[this.selectedLanguage]?.name ?? this.selectedLanguage;
  }
  /**
   * Lasts only until the next `initialize` unless `saveSettings` follows.
   */
  setVoice(voice: Voice): void {
    this.currentVoice = voice;
  }
  /** Where voices of two regions are offered together, the name alone does not tell them apart. */
  voiceLabel = (voice: Voice): string =>
    this.selectedLanguage === 'zh-TW' ? `${voice.name} (${voice.lang})` : voice.name;

  saveSettings(): void {
    // The language is stored with the voice so that `loadSettings` can tell whether the voice
    // still fits. Without a voice, `JSON.stringify` leaves `voiceURI` out.
    const { pitch, speed, volume, currentVoice, selectedLanguage: lang } = this;
    const settings: StoredSettings = { pitch, speed, volume, voiceURI: currentVoice?.voiceURI, lang };
    storageInterface.writeKey(settingsKey, JSON.stringify(settings));
  }

  /** A voice that was chosen for another language is not brought back. */
  loadSettings(): void {
    const settings = readSettings();
    for (const setting of ['pitch', 'speed', 'volume'] as const) {
      const value = settings[setting];
      // A missing or unusable value leaves the present one in place, while 0 is accepted as a
      // volume.
      if (typeof value === 'number' && Number.isFinite(value)) this[setting] = value;
    }
    if (!settings.voiceURI || settings.lang !== this.selectedLanguage) return;
    // Fitting voices come first. The full list follows because the chosen voice may be a fallback
    // from another language.
    const stored = [...this.voicesForSelectedLang, ...this.voices].find(
      ({ voiceURI }) => voiceURI === settings.voiceURI,
    );
    // If the stored voice is no longer installed, the one that `initialize` chose stays.
    if (stored) this.currentVoice = stored;
  }

  // Speaking.

  get isReady(): boolean {
    return this.isSupported && this.currentVoice !== undefined;
  }

  get isSpeaking(): boolean {
    return this.platform.synthesis?.speaking ?? false;
  }

  speak(text: string): void {
    // The text is dropped without a message; `startSpeech` asks `isReady` first to be able to show
    // one.
    if (!this.isReady) return;
    // The browser queues utterances, so without this the new text would wait for the old one to
    // end.
    this.stop();
    const utterance = this.platform.createUtterance(this.normalizeForTTS(text));
    utterance.pitch = this._pitch;
    utterance.rate = this._speed;
    utterance.volume = this._volume;
    utterance.voice = this.currentVoice as SpeechSynthesisVoice;
    this.utterance = utterance;
    this.platform.synthesis?.speak(utterance);
  }

  /**
   * An arrow function, because `startSpeech` hands it to the port as a bare reference.
   */
  stop = (): void => {
    this.platform.synthesis?.cancel();
    this.utterance = undefined;
  };

  normalizeForTTS(text: string): string {
    if (!text) return text;
    // Arrows are replaced first, since their words come with spaces around them: "▲  and▶" becomes
    // " up   and right " and then "up and right".
    return correctFieldStrings(text)
      .replace(/\s{2,}/g, ' ')
      .trim();
  }

  /** For developers, in the browser's console. */
  debugPrint(): void {
    const { voicesForSelectedLang, selectedLanguage, languageName, currentVoice } = this;
    console.log(this, this.voices.length, selectedLanguage, languageName);
    // Sorting works in place, so a copy keeps the order in which the voices are offered.
    const sorted = [...voicesForSelectedLang].sort((a, b) => a.lang.localeCompare(b.lang));
    for (const { lang, voiceURI, localService } of sorted)
      console.log(lang, voiceURI, localService ? 'local' : 'remote');
    if (sorted.length === 0)
      console.log('None. Falling back to:', currentVoice?.lang, currentVoice?.voiceURI);
  }
}

function readSettings(): StoredSettings {
  try {
    // A key without a value reads as empty settings, not as an error.
    const stored: unknown = JSON.parse(storageInterface.readKey(settingsKey) || '{}');
    // Valid JSON can also be `null` or a number, on which the callers could not look up settings.
    return typeof stored === 'object' && stored !== null ? stored : {};
  } catch (error) {
    log.info('the stored speech settings cannot be read', error);
    return {};
  }
}

/**
 * The one instance that the settings dialog and the speech port share, so a change in the dialog
 * holds for the next block read aloud.
 */
export const orvaneSpeechSynthesis = new OrvaneSpeechSynthesis();

/** Lets the blocks be read aloud. */
export const startSpeech = (): void =>
  speechPort.connect({
    // Asked at each call, because voices may arrive after the port is connected.
    isSupported: () => orvaneSpeechSynthesis.isSupported,
    isSpeaking: () => orvaneSpeechSynthesis.isSpeaking,
    speak(text) {
      if (orvaneSpeechSynthesis.isReady) orvaneSpeechSynthesis.speak(text);
      else MODALCONTROL.alert(i18n.t('speech.noVoice', { language: orvaneSpeechSynthesis.languageName }));
    },
    stop: orvaneSpeechSynthesis.stop,
    correctFieldStrings,
  });
