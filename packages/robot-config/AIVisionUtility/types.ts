/** Colours and codes while they are edited, and as the detection takes them. */
import type { AIVisionCode, AIVisionColor } from './sensorSettings';

export { OrvaneAIObjectTypes } from '@pelmora/device-vocabulary';

export const MAX_COLORS = 7;
export const MAX_CODES = 8;
export const EMPTY_SLOT = -1;

export enum NameValidationResults {
  ZERO_CHARACTERS = 'Zero characters',
  TOO_LONG = 'Too many characters',
  INVALID_CHARACTERS = 'Invalid character',
  DUPLICATE_NAME = 'Duplicate name',
  VALID = 'Valid',
  DUPLICATE_VARIABLE_NAME = 'Duplicate variable name',
  RESERVED_WORD = 'Reserved Word',
  STARTS_WITH_NUMBER = 'Starts with number',
  INVALID_WHITESPACE = 'No Spaces',
}

export enum FirmwareUpdateResult {
  none,
  inProgress,
  success,
  failure,
}

export interface CheckedName {
  name: string;
  nameValid: NameValidationResults;
  /** Comes back when the field is left with a name that cannot stand. */
  lastValidName: string;
}

export type EditedColor = AIVisionColor & CheckedName;
/** `isValid`: it has its two colours. */
export type EditedCode = AIVisionCode & CheckedName & { isValid: boolean };

/** The ids of its taught colours, without gaps. */
export type DetectionCode = { id: number; name: string; colorCount: number } & Partial<
  Record<`color${1 | 2 | 3 | 4 | 5}ID`, number>
>;

export type TaughtValues = Omit<AIVisionColor, 'id' | 'name'>;
export const untaught: TaughtValues = { red: 0, green: 0, blue: 0, hueRange: 0, saturationRange: 0 };

/** Half the width of the accepted band: degrees of hue, and saturation from 0 to 1. A range of 0 would mean "not taught". */
export const rangeLimits = {
  hueRange: { min: 1, max: 40, step: 1 },
  saturationRange: { min: 0.01, max: 1, step: 0.01 },
} as const;
