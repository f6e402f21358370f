/** The rules of the colour and code lists: names, ids, slots. */
import { RCSettings } from '../settings';
import { type AIVisionCode, type AIVisionColor, codePlaces, colorsOfCode } from './sensorSettings';
import { type DetectionCode, type EditedCode, EMPTY_SLOT, NameValidationResults as Result } from './types';

/** Longer names do not fit on the blocks. */
const longestName = 20;

/**
 * Colours and codes become variables of one program, so `others` are the entries of both lists. The camera's name comes before
 * theirs there, so they may be called like any word of the language, such as red.
 */
export function validateInput(name: string, others: { name: string }[]): Result {
  if (name === '') return Result.ZERO_CHARACTERS;
  if (/\s/.test(name)) return Result.INVALID_WHITESPACE;
  if (/^\d/.test(name)) return Result.STARTS_WITH_NUMBER;
  if (!/^\w+$/.test(name)) return Result.INVALID_CHARACTERS;
  if (name.length > longestName) return Result.TOO_LONG;
  if (others.some((other) => other.name.toLowerCase() === name.toLowerCase())) return Result.DUPLICATE_NAME;
  return RCSettings.doesVariableExist?.(name) ? Result.DUPLICATE_VARIABLE_NAME : Result.VALID;
}

/** 0 when every id is taken. */
export function firstAvailableId(list: { id: number }[], most: number): number {
  for (let id = 1; id <= most; id++) if (!list.some((each) => each.id === id)) return id;
  return 0;
}

/** Only such a colour can stand in a code. */
export const isColorInitialized = (color: AIVisionColor): boolean => color.saturationRange !== 0;

export const colorIdsOf = (code: AIVisionCode, colors: AIVisionColor[]): number[] =>
  colorsOfCode(code, colors.filter(isColorInitialized)).map(({ id }) => id);

export const usedColorsOf = (codes: AIVisionCode[]): number[] =>
  codes.flatMap((code) => codePlaces.map((place) => Number(code[place] ?? 0)));

/** The slots after a choice. Emptying one moves those behind it up, so a code has no gaps. */
export function slotsWith(ids: number[], slot: number, id: number): Omit<AIVisionCode, 'id' | 'name'> {
  const chosen = Object.assign([...ids], { [slot]: id }).filter((each) => each !== EMPTY_SLOT);
  return Object.fromEntries(codePlaces.map((place, at) => [place, chosen[at] ?? EMPTY_SLOT]));
}

export function convertUICodeToDetection(code: EditedCode, colors: AIVisionColor[]): DetectionCode | null {
  const ids = colorIdsOf(code, colors);
  const slots = Object.fromEntries(ids.map((id, at) => [`color${at + 1}ID`, id]));
  return code.isValid ? { id: code.id, name: code.name, colorCount: ids.length, ...slots } : null;
}

export function convertUICodeToDescription(code: EditedCode): AIVisionCode | null {
  const { id, name, addedAt, color1, color2, color3, color4, color5 } = code;
  return code.isValid ? { id, name, addedAt, color1, color2, color3, color4, color5 } : null;
}
