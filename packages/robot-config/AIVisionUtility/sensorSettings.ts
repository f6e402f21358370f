/** What an AI vision sensor has been taught, as its setting `config` stores it. */
import type { AIModelMetadata } from '@pelmora/device-vocabulary';
import { log } from '../log';

interface Taught {
  /** Its number in the camera. One that becomes free goes to the next. */
  id: number;
  name: string;
  /** When it was added, in milliseconds. Older projects don't say. */
  addedAt?: number;
}

/** Which one it is among its kind, whatever it is called and whoever had its number before. */
export const identityOf = ({ id, addedAt = 0 }: Taught): string => `${id} ${addedAt}`;

export interface AIVisionColor extends Taught {
  red: number;
  green: number;
  blue: number;
  hueRange: number;
  saturationRange: number;
}

export const codePlaces = ['color1', 'color2', 'color3', 'color4', 'color5'] as const;

/** Each place holds a colour's id; an unused one is absent, 0 or -1. */
export type AIVisionCode = Taught & Partial<Record<(typeof codePlaces)[number], number>>;

export interface AIVisionSensorSettings {
  colors: AIVisionColor[];
  codes: AIVisionCode[];
  tags: boolean;
  AIObjects: boolean;
  AIObjectModel: unknown[];
  AIModelMetadata?: AIModelMetadata;
  aiModelDropDownValue: number | null;
}

export const defaultAIVisionSettings = (): AIVisionSensorSettings => ({
  colors: [],
  codes: [],
  tags: false,
  AIObjects: false,
  AIObjectModel: [],
  aiModelDropDownValue: null,
});

/** Fails with the parser's error when the text is no JSON. */
export function parseAIVisionSettings(text: string | undefined): AIVisionSensorSettings {
  const settings: AIVisionSensorSettings = { ...defaultAIVisionSettings(), ...JSON.parse(text || '{}') };
  const named = <T extends { name: string }>(list: T[]): T[] =>
    Array.isArray(list) ? list.filter((each) => typeof each?.name === 'string') : [];
  return { ...settings, colors: named(settings.colors), codes: named(settings.codes) };
}

/** For views and drop-downs, which must go on: a text that cannot be read counts as a sensor that knows nothing. */
export function readAIVisionSettings(text: string | undefined): AIVisionSensorSettings {
  try {
    return parseAIVisionSettings(text);
  } catch (error) {
    log.warn('The settings of an AI vision sensor cannot be read:', error);
    return defaultAIVisionSettings();
  }
}

/** Settings as a sensor keeps them, as text, or as a project does. Answers a record of its own. */
export const copyAIVisionSettings = (stored: unknown): AIVisionSensorSettings =>
  readAIVisionSettings(typeof stored === 'string' ? stored : JSON.stringify(stored));

/** A colour that was added and never taught has no ranges. */
export const isColorValid = ({ hueRange, saturationRange }: AIVisionColor): boolean =>
  hueRange !== 0 || saturationRange !== 0;

/** The colours of a code that still exist, in its order. Ids may be stored as numbers or as text. */
export const colorsOfCode = (code: AIVisionCode, colors: AIVisionColor[]): AIVisionColor[] =>
  codePlaces.flatMap((place) => colors.find(({ id }) => Number(id) === Number(code[place])) ?? []);
