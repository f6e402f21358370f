/** Colours as the camera tells them apart: by the direction of their hue and by their saturation, whatever the light. */

import { clamp } from '@pelmora/basics';
import { rangeLimits, type TaughtValues } from '../types';

/** A frame, as it is drawn and searched: twice the camera's own field. */
export const FRAME = { width: 640, height: 480 } as const;
/** The sum of red, green and blue below which a pixel is only noise. */
export const MIN_BRIGHTNESS = 50;

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The hue as a unit vector. A grey has none: both are then not a number, and no comparison with them holds. */
export function modelOf(r: number, g: number, b: number) {
  const [x, y] = [(b - g) * Math.sqrt(3), 2 * r - g - b];
  const length = Math.sqrt(x * x + y * y);
  const sum = Math.trunc(r + g + b);
  return { hx: x / length, hy: y / length, sat: (sum - 3 * Math.min(r, g, b)) / sum };
}

/** Below this saturation the hue is mostly noise. */
const leastSaturation = 0.08;

const middle = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;
const within = (value: number, { min, max }: { min: number; max: number }) => clamp(value, min, max);

/**
 * The colour of an area, with ranges wide enough for its noise. Medians, so that a mark which slips over the thing's edge
 * still teaches the thing. Null for an area that is too dark or too grey.
 */
export function sampleColor(pixels: Uint8ClampedArray, area: Rect): TaughtValues | null {
  const places: number[] = [];
  const step = Math.ceil(Math.sqrt((area.width * area.height) / 4000));
  for (let y = area.y; y < area.y + area.height; y += step)
    for (let x = area.x; x < area.x + area.width; x += step) places.push((y * FRAME.width + x) * 4);
  const [red = 0, green = 0, blue = 0] = [0, 1, 2].map((channel) =>
    middle(places.map((at) => pixels[at + channel]!)),
  );
  const taught = modelOf(red, green, blue);
  if (red + green + blue < MIN_BRIGHTNESS || taught.sat < leastSaturation) return null;

  const models = places.map((at) => modelOf(pixels[at]!, pixels[at + 1]!, pixels[at + 2]!));
  const hueSpread = middle(
    models.map(({ hx, hy }) => Math.acos(Math.min(1, hx * taught.hx + hy * taught.hy || 0))),
  );
  const satSpread = middle(models.map(({ sat }) => Math.abs((sat || 0) - taught.sat)));
  // The median distance times five holds nearly all of a noise; the rest is room for another light.
  const hueRange = within(Math.round(8 + (5 * hueSpread * 180) / Math.PI), rangeLimits.hueRange);
  const saturationRange = Math.min(0.12 + 5 * satSpread, taught.sat * 0.7);
  return {
    red,
    green,
    blue,
    hueRange,
    saturationRange: within(Math.round(saturationRange * 100) / 100, rangeLimits.saturationRange),
  };
}

/** From thousandths, with this much room below 0, to a byte. The array itself rounds a half to the even neighbour. */
const roomBelow = 44_000;
const rounded = new Uint8ClampedArray(roomBelow + 300_000);
for (let at = 0; at < rounded.length; at++) rounded[at] = (at - roomBelow) / 1000;

/** The camera makes its colours by BT.601 and the page reads them by Rec. 709. This brings them back, in place. */
export function applyMatrix(pixels: Uint8ClampedArray): void {
  const { length } = pixels;
  for (let at = 0; at < length; at += 4) {
    const r = pixels[at]!;
    const g = pixels[at + 1]!;
    const b = pixels[at + 2]!;
    pixels[at] = rounded[roomBelow + 913 * r + 79 * g + 8 * b]!;
    pixels[at + 1] = rounded[roomBelow - 105 * r + 1172 * g - 67 * b]!;
    pixels[at + 2] = rounded[roomBelow + 10 * r + 32 * g + 958 * b]!;
  }
}
