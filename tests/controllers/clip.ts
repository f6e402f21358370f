/** What the tests and the demo hold before the camera: coloured shapes at known places, with noise and uneven light. */
export const shapes = [
  { rgb: [210, 40, 40], x: 120, y: 120, width: 80, height: 100 },
  { rgb: [40, 170, 60], x: 200, y: 120, width: 80, height: 100 },
  { rgb: [40, 70, 200], x: 280, y: 120, width: 80, height: 100 },
  { rgb: [210, 40, 40], x: 460, y: 320, width: 100, height: 80 },
];

/** One frame of 640 by 480 pixels. The last shape lies `shift` pixels further right. */
export function drawFrame(seed: number, shift = 0): Uint8ClampedArray<ArrayBuffer> {
  const pixels = new Uint8ClampedArray(640 * 480 * 4).fill(255);
  const placed = shapes.map((shape, at) => ({ ...shape, x: shape.x + (at === 3 ? shift : 0) }));
  const table = [185, 183, 178];
  let random = seed;
  for (let at = 0; at < 640 * 480; at++) {
    const x = at % 640;
    const y = Math.floor(at / 640);
    const rgb =
      placed.find((each) => x >= each.x && x < each.x + each.width && y >= each.y && y < each.y + each.height)
        ?.rgb ?? table;
    for (let channel = 0; channel < 3; channel++) {
      random = (Math.imul(random, 1664525) + 1013904223) >>> 0;
      pixels[at * 4 + channel] = rgb[channel]! * (1.1 - x / 1600 - y / 4000) + (random >>> 28) - 7.5;
    }
  }
  return pixels;
}

/** The frames as a Y4M file, which Chromium plays as a camera. */
export function asClip(frames: Uint8ClampedArray[]): Uint8Array {
  const text = (words: string) => [...new TextEncoder().encode(words)];
  const plane = (
    pixels: Uint8ClampedArray,
    step: number,
    [base, r, g, b]: [number, number, number, number],
  ) =>
    Array.from({ length: (640 * 480) / step ** 2 }, (_, index) => {
      const at = (Math.floor((index * step) / 640) * step * 640 + ((index * step) % 640)) * 4;
      return Math.round(base + r * pixels[at]! + g * pixels[at + 1]! + b * pixels[at + 2]!);
    });
  const encoded = frames.flatMap((pixels) =>
    text('FRAME\n').concat(
      plane(pixels, 1, [16, 0.257, 0.504, 0.098]),
      plane(pixels, 2, [128, -0.148, -0.291, 0.439]),
      plane(pixels, 2, [128, 0.439, -0.368, -0.071]),
    ),
  );
  return Uint8Array.from(text('YUV4MPEG2 W640 H480 F10:1 Ip A1:1 C420jpeg\n').concat(encoded));
}
