import { Color, type RGBColor } from './color';

/** Markers that a list position can be instead of a number. They are told apart by identity. */
const LIST_ALL = 'LIST_ALL';
const LIST_INVALID = 'LIST_INVALID';
export type ListIndex = number | typeof LIST_ALL | typeof LIST_INVALID;

/** A number can come as an object that remembers how it was typed. Only the console wants to know that. */
const plain = (value: unknown): unknown => (value instanceof Number ? Number(value) : value);

const isWhiteSpace = (value: unknown): boolean => typeof value === 'string' && value.trim() === '';

/** What children type: numbers, words, yes and no. These rules decide what a program makes of a mixture of them. */
export const Cast = {
  LIST_ALL,
  LIST_INVALID,

  /** Whatever does not read as a number counts as 0. */
  toNumber(value: unknown): number {
    const number = typeof value === 'number' ? value : Number(value);
    return Number.isNaN(number) ? 0 : number;
  },

  toBoolean(from: unknown): boolean {
    const value = plain(from);
    if (typeof value === 'string') return value !== '' && value !== '0' && value.toLowerCase() !== 'false';
    return Boolean(value);
  },

  /** A number among words is as short as people write it: six decimals at most. */
  toString(from: unknown): string {
    const value = plain(from);
    if (typeof value !== 'number') return String(value);
    return Number.isInteger(value) ? value.toFixed() : String(Math.round(value * 1e6) / 1e6);
  },

  isWhiteSpace,

  /** Below 0, 0 or above 0. Two numbers compare as numbers, anything else as text without regard to case. */
  compare(first: unknown, second: unknown): number {
    const a = isWhiteSpace(first) ? Number.NaN : Number(first);
    const b = isWhiteSpace(second) ? Number.NaN : Number(second);
    if (Number.isNaN(a) || Number.isNaN(b)) {
      const textA = String(first).toLowerCase();
      const textB = String(second).toLowerCase();
      if (textA === textB) return 0;
      return textA < textB ? -1 : 1;
    }
    // Infinity minus infinity is not a number.
    return a === b ? 0 : a - b;
  },

  /** Whether a bound of a random number asks for whole numbers: 3 and "3" do, 3.5 and "3.0" do not. */
  isInt(from: unknown): boolean {
    const value = plain(from);
    if (typeof value === 'number') return Number.isNaN(value) || value === Number.parseInt(String(value), 10);
    if (typeof value === 'boolean') return true;
    return typeof value === 'string' && !value.includes('.');
  },

  /** A position from 1 to `length`, or one of the two markers. */
  toListIndex(index: unknown, length: number, acceptAll: boolean): ListIndex {
    if (index === 'all') return acceptAll ? LIST_ALL : LIST_INVALID;
    if (index === 'last') return length > 0 ? length : LIST_INVALID;
    if (index === 'random' || index === 'any') {
      return length > 0 ? 1 + Math.floor(Math.random() * length) : LIST_INVALID;
    }
    const position = Math.floor(Cast.toNumber(index));
    return position < 1 || position > length ? LIST_INVALID : position;
  },

  toRgbColorObject(value: unknown): RGBColor {
    if (typeof value === 'string' && value.startsWith('#')) {
      return Color.hexToRgb(value) ?? { r: 0, g: 0, b: 0, a: 255 };
    }
    return Color.decimalToRgb(Cast.toNumber(value));
  },
};
