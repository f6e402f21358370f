/*
 * Converts colours between hex text, packed numbers, RGB and HSV, and mixes two of them. The
 * functions share no state and meet in `RGBColor`, where only the packed form fills in an alpha.
 */
import { clamp } from './math-util';

/** Channels from 0 to 255. */
export interface RGBColor {
  r: number;
  g: number;
  b: number;
  a?: number;
}

/** Hue in degrees, saturation and value from 0 to 1. */
export interface HSVColor {
  h: number;
  s: number;
  v: number;
}

/**
 * Beyond this range `hsvToRgb` would produce channels below 0 or above 255.
 */
const unit = (value: number): number => clamp(value, 0, 1);

export const Color = {
  /** Reads "#rgb" and "#rrggbb", also without the "#". */
  hexToRgb(text: string): RGBColor | undefined {
    const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(text)?.[1];
    if (!digits) return undefined;
    // Doubles each digit: "f80" becomes "ff8800".
    const six = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
    const channel = (at: number) => Number.parseInt(six.slice(at, at + 2), 16);
    return { r: channel(0), g: channel(2), b: channel(4) };
  },

  /** Reads a colour packed into one number: 0xAARRGGBB, where no alpha means opaque. */
  decimalToRgb(packed: number): RGBColor {
    return {
      r: (packed >> 16) & 255,
      g: (packed >> 8) & 255,
      b: packed & 255,
      a: (packed >> 24) & 255 || 255,
    };
  },

  hsvToRgb({ h, s, v }: HSVColor): RGBColor {
    // The second remainder brings negative hues into range: -60 becomes 300, which is sector 5.
    const sector = (((h % 360) + 360) % 360) / 60;
    const [saturation, value] = [unit(s), unit(v)];
    const i = Math.floor(sector);
    const f = sector - i;
    const p = value * (1 - saturation);
    const q = value * (1 - saturation * f);
    const t = value * (1 - saturation * (1 - f));
    const sectors = [
      [value, t, p],
      [q, value, p],
      [p, value, t],
      [p, q, value],
      [t, p, value],
      [value, p, q],
    ] as const;
    const [r, g, b] = sectors[i] ?? sectors[0];
    return { r: Math.floor(r * 255), g: Math.floor(g * 255), b: Math.floor(b * 255) };
  },

  rgbToHsv(rgb: RGBColor): HSVColor {
    const [r, g, b] = [rgb.r / 255, rgb.g / 255, rgb.b / 255];
    const low = Math.min(r, g, b);
    const v = Math.max(r, g, b);
    // Greys have no hue, and going on would divide by zero.
    if (low === v) return { h: 0, s: 0, v };
    // The lowest channel picks the sector. Pure blue has red lowest: (3 - (0 - 1) / 1) * 60 = 240.
    const [difference, sector] = r === low ? [g - b, 3] : g === low ? [b - r, 5] : [r - g, 1];
    return { h: ((sector - difference / (v - low)) * 60) % 360, s: (v - low) / v, v };
  },

  // At either end the given object itself is returned. In between, channels are not rounded and
  // alpha is dropped: 0 and 255 at 0.5 give 127.5.
  mixRgb(first: RGBColor, second: RGBColor, fraction: number): RGBColor {
    if (fraction <= 0) return first;
    if (fraction >= 1) return second;
    const mix = (a: number, b: number) => (1 - fraction) * a + fraction * b;
    return { r: mix(first.r, second.r), g: mix(first.g, second.g), b: mix(first.b, second.b) };
  },
};
