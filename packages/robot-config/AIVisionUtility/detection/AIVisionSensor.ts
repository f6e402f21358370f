/** Finds taught colours and codes in a frame, inside the page, as the camera does by itself. */
import type { AIVisionColor } from '../sensorSettings';
import type { DetectionCode } from '../types';
import { AIVisionSensorColumn, type BBOX, type COLOR_SEQ, type MATCH } from './AIVisionSensorColumn';
import { MIN_BRIGHTNESS } from './colorModel';

/** Puts the entry in the place of the one with that id, or at the end; without an entry, removes that one. */
function replace<Entry extends { id: number }>(list: Entry[], id: number, entry?: Entry): void {
  const place = list.findIndex((each) => each.id === id);
  if (entry) list[place < 0 ? list.length : place] = entry;
  else if (place >= 0) list.splice(place, 1);
}

export class AIVisionSensor {
  private readonly column = new AIVisionSensorColumn();
  private matches: MATCH[] = [];
  private codes: COLOR_SEQ[] = [];
  private count = 0;
  /** While the debug picture is on: the mask before the box search used it up, and the picture made of it. */
  private debug?: { mask: Uint8Array; picture: Uint8ClampedArray<ArrayBuffer> };

  /** Black removes the colour. */
  setMatch(
    id: number,
    name: string,
    r: number,
    g: number,
    b: number,
    hueRange: number,
    saturationRange: number,
  ): void {
    if (id === 0) return;
    const codeColor = this.matches.find((each) => each.id === id)?.codeColor ?? 0;
    const match = this.column.setMatchRGB({ id, codeColor }, name, r, g, b, hueRange, saturationRange);
    replace(this.matches, id, r + g + b === 0 ? undefined : match);
    this.column.forgetShades();
  }

  getMatch(id: number): AIVisionColor | undefined {
    const match = this.matches.find((each) => each.id === id);
    if (!match) return undefined;
    const { name, rgb, halfAngle, dsat } = match;
    return { id, name, red: rgb.r, green: rgb.g, blue: rgb.b, hueRange: halfAngle, saturationRange: dsat };
  }

  /** A first colour that is not known removes the code. */
  setSeq(id: number, name: string, ...colorIds: (number | undefined)[]): void {
    const places = Array.from({ length: 5 }, (_, at) =>
      this.matches.findIndex((each) => each.id === colorIds[at]),
    );
    const { length } = places.filter((place) => place >= 0);
    const code = { id, name: name || `COD${id}`, length, code: places.map((place) => Math.max(0, place)) };
    replace(this.codes, id, places[0] === -1 ? undefined : code);
    this.column.markColors(this.matches, this.codes);
  }

  getSeq(id: number): DetectionCode | undefined {
    const found = this.codes.find((each) => each.id === id);
    const slots = found?.code.map((place, at) => [`color${at + 1}ID`, this.matches[place]?.id ?? -1]) ?? [];
    return found && { id, name: found.name, colorCount: found.length, ...Object.fromEntries(slots) };
  }

  clearAllMatch(): void {
    this.matches = [];
    this.codes = [];
    this.column.forgetShades();
  }

  setDebug(isOn: boolean): void {
    const { length } = this.column.idMask;
    this.debug = isOn
      ? { mask: new Uint8Array(length), picture: new Uint8ClampedArray(length * 4) }
      : undefined;
  }

  /** Of the last frame: colours first, then codes. The records are used again for the next one. */
  get boxes(): readonly BBOX[] {
    return this.column.bbox.slice(0, this.count);
  }

  process_data(pixels: Uint8ClampedArray): number {
    const { column, matches } = this;
    column.colorDetectRGB(pixels, matches, MIN_BRIGHTNESS);
    this.debug?.mask.set(column.idMask);
    this.count = column.codeFind(column.blobDetect(matches), matches, this.codes);
    return this.count;
  }

  /** Answers the pixels to show: those that were given, unchanged, or the debug picture with what matches lit up. */
  process(pixels: Uint8ClampedArray<ArrayBuffer>): Uint8ClampedArray<ArrayBuffer> {
    this.process_data(pixels);
    if (!this.debug) return pixels;
    const { mask, picture } = this.debug;
    for (let at = 0; at < picture.length; at += 4) {
      const value = mask[at >> 2]!;
      const rgb = value > 0 ? this.matches[value - 1]?.rgb : undefined;
      picture[at] = rgb?.r ?? Math.trunc(pixels[at]! / 3);
      picture[at + 1] = rgb?.g ?? Math.trunc(pixels[at + 1]! / 3);
      picture[at + 2] = rgb?.b ?? Math.trunc(pixels[at + 2]! / 3);
      picture[at + 3] = pixels[at + 3]!;
    }
    return picture;
  }
}
