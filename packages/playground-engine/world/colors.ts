import { colorNames } from '../protocol';

export type Rgb = [red: number, green: number, blue: number];

export function rgbOf(color: string): Rgb {
  const value = Number.parseInt(color.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

export function hueOf([red, green, blue]: Rgb): number {
  const angle = Math.atan2(Math.sqrt(3) * (green - blue), 2 * red - green - blue);
  return Math.round((angle * 180) / Math.PI + 360) % 360;
}

/** In percent. */
export const brightnessOf = ([red, green, blue]: Rgb): number =>
  (0.299 * red + 0.587 * green + 0.114 * blue) / 2.55;

/** Each colour reaches up to this hue. */
const hues = [
  [15, 'red'],
  [42, 'orange'],
  [70, 'yellow'],
  [165, 'green'],
  [195, 'cyan'],
  [255, 'blue'],
  [330, 'purple'],
  [360, 'red'],
] as const;

/** Colours whose channels lie closer together than this are too pale or too grey to have a name. */
const leastSpread = 90;

export function colorCodeOf(rgb: Rgb): number {
  if (Math.max(...rgb) - Math.min(...rgb) < leastSpread) return 0;
  const hue = hueOf(rgb);
  return colorNames.indexOf(hues.find(([upTo]) => hue <= upTo)?.[1] ?? 'none');
}
