/** What the camera robot keeps beside its programs. */
import { NimbrelVID } from '../../types/HWTabletEnums';

export const volumes = { image: NimbrelVID.SARVIK_IMAGE, sound: NimbrelVID.SARVIK_SOUND };
export type FileKind = keyof typeof volumes;

export interface RobotFile {
  name: string;
  /** In bytes. */
  size: number;
}

/** The round screen lies in a square of so many dots. */
export const SCREEN_SIDE = 240;
/** A capture holds its rows from the top, with two bytes a dot, low first: five bits of red, six of green, five of blue. */
export const CAPTURE_SIZE = SCREEN_SIDE * SCREEN_SIDE * 2;

/** A capture with four bytes a dot, as a canvas takes it. */
export function pixelsOf(capture: Uint8Array): Uint8ClampedArray<ArrayBuffer> {
  const pixels = new Uint8ClampedArray(capture.length * 2).fill(255);
  for (let at = 0; at < capture.length; at += 2) {
    const dot = capture[at]! | (capture[at + 1]! << 8);
    pixels[at * 2] = ((dot >> 11) * 255) / 31;
    pixels[at * 2 + 1] = (((dot >> 5) & 63) * 255) / 63;
    pixels[at * 2 + 2] = ((dot & 31) * 255) / 31;
  }
  return pixels;
}
