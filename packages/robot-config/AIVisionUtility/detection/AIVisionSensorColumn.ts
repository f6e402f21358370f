/** The detection itself: pixels to colours, colours to boxes, neighbouring boxes to codes. Its arrays are made once. */
import { FRAME, modelOf, type Rect } from './colorModel';

/** A taught colour. */
export interface MATCH {
  id: number;
  name: string;
  rgb: { r: number; g: number; b: number };
  hx: number;
  hy: number;
  sat: number;
  dsat: number;
  /** Half the accepted band of hues, in degrees, and its cosine. */
  halfAngle: number;
  cosine: number;
  /** 1 when a code uses it. */
  codeColor: 0 | 1;
}

/** A code. `code` holds five places in the list of colours, not ids; the first `length` of them count. */
export interface COLOR_SEQ {
  id: number;
  name: string;
  length: number;
  code: number[];
}

export interface BBOX extends Rect {
  id: number;
  /** 0: a colour; 1: a code. */
  type: 0 | 1;
  xCentroid: number;
  yCentroid: number;
  area: number;
  /** Of a code: degrees clockwise from the right, along the way from its first colour to its last. */
  angle: number;
}

const { width: WIDTH, height: HEIGHT } = FRAME;
/** In the table of shades: not looked at yet. */
const unknown = 0x80;
const anyUnknown = 0x80808080 | 0;
/** Four bytes of a pixel as one number, red in the lowest byte: every machine that runs a browser is little-endian. */
const wordsOf = (pixels: Uint8ClampedArray): Int32Array =>
  new Int32Array(pixels.buffer, pixels.byteOffset, pixels.length >> 2);
const shadeOf = (word: number): number =>
  ((word >> 2) & 0x3f) | ((word >> 4) & 0xfc0) | ((word >> 6) & 0x3f000);
/** Pixels between two colours of a code: their blurred border belongs to neither. */
const widestGap = 16;

const areNeighbours = (a: BBOX, b: BBOX): boolean =>
  Math.max(a.x - b.x - b.width, b.x - a.x - a.width, a.y - b.y - b.height, b.y - a.y - a.height) <= widestGap;
const direction = (from: BBOX, to: BBOX): number =>
  Math.atan2(to.yCentroid - from.yCentroid, to.xCentroid - from.xCentroid);

export class AIVisionSensorColumn {
  static readonly WIDTH = WIDTH;
  static readonly HEIGHT = HEIGHT;
  static readonly MAX_BOX = 64;
  static readonly MIN_AREA = 100;
  static readonly BLOB = 0;

  /** For each pixel 0, or 1 + the place of its colour in the list. */
  readonly idMask = new Uint8Array(WIDTH * HEIGHT);
  readonly bbox = Array.from(
    { length: AIVisionSensorColumn.MAX_BOX },
    (): BBOX => ({
      x: 0,
      y: 0,
      width: 0,
      height: 0,
      id: 0,
      type: 0,
      xCentroid: 0,
      yCentroid: 0,
      area: 0,
      angle: 0,
    }),
  );
  private readonly maskWords = new Int32Array(this.idMask.buffer);
  /** The mask's value for each shade of six bits a channel. A shade is worked out once, so seven colours cost no more than one. */
  private readonly shades = new Uint8Array(1 << 18).fill(unknown);
  /** Where runs of pixels wait to be filled. A run waits at most once for each run above and below it. */
  private readonly pixel_stack = new Int32Array(WIDTH * HEIGHT);
  /** The boxes of the code that is being followed, and for each box whether the code at hand has it already. */
  private readonly order = new Uint8Array(5);
  private readonly group = new Uint8Array(AIVisionSensorColumn.MAX_BOX);

  setMatchRGB(
    match: Pick<MATCH, 'id' | 'codeColor'>,
    name: string,
    r: number,
    g: number,
    b: number,
    halfAngle: number,
    dsat: number,
  ): MATCH {
    const rgb = { r: r >>> 0, g: g >>> 0, b: b >>> 0 };
    return {
      ...match,
      name,
      rgb,
      ...modelOf(r, g, b),
      dsat,
      halfAngle,
      cosine: Math.cos((halfAngle * Math.PI) / 180),
    };
  }

  /** Must be called after every change to the list of colours. */
  forgetShades(): void {
    this.shades.fill(unknown);
  }

  markColors(matches: MATCH[], codes: COLOR_SEQ[]): void {
    for (const [place, match] of matches.entries())
      match.codeColor = codes.some(({ code, length }) => code.slice(0, length).includes(place)) ? 1 : 0;
  }

  /** If several colours fit, the nearest in hue wins. */
  private learnShade(shade: number, matches: MATCH[], minBrightness: number): number {
    const r = (shade & 63) * 4 + 1.5;
    const g = ((shade >> 6) & 63) * 4 + 1.5;
    const b = (shade >> 12) * 4 + 1.5;
    const { hx, hy, sat } = modelOf(r, g, b);
    let value = 0;
    let nearest = -2;
    for (let place = 0; place < matches.length && r + g + b >= minBrightness; place++) {
      const match = matches[place]!;
      const cosine = hx * match.hx + hy * match.hy;
      if (!(cosine >= match.cosine && cosine > nearest && Math.abs(sat - match.sat) <= match.dsat)) continue;
      nearest = cosine;
      value = place + 1;
    }
    this.shades[shade] = value;
    return value;
  }

  colorDetectRGB(pixels: Uint8ClampedArray, matches: MATCH[], minBrightness: number): void {
    const { maskWords, shades } = this;
    const words = wordsOf(pixels);
    // Four pixels at a time: one look for an unknown shade, and one write.
    for (let at = 0; at < WIDTH * HEIGHT; at += 4) {
      let values =
        shades[shadeOf(words[at]!)]! |
        (shades[shadeOf(words[at + 1]!)]! << 8) |
        (shades[shadeOf(words[at + 2]!)]! << 16) |
        (shades[shadeOf(words[at + 3]!)]! << 24);
      if ((values & anyUnknown) !== 0) {
        values = 0;
        for (let pixel = 0; pixel < 4; pixel++)
          values |= this.learnShade(shadeOf(words[at + pixel]!), matches, minBrightness) << (8 * pixel);
      }
      maskWords[at >> 2] = values;
    }
  }

  /** Answers the number of boxes. It uses the mask up. */
  blobDetect(matches: MATCH[]): number {
    const { idMask, maskWords, bbox } = this;
    let count = 0;
    // Most of a picture matches nothing, and is passed over four pixels at a time.
    for (let word = 0; word < maskWords.length; word++) {
      if (maskWords[word] === 0) continue;
      for (let at = word * 4; at < word * 4 + 4; at++) {
        if (idMask[at] === 0) continue;
        const box = bbox[count]!;
        box.id = matches[idMask[at]! - 1]!.id;
        this.fill(at, box);
        if (box.area >= AIVisionSensorColumn.MIN_AREA && ++count === bbox.length) return count;
      }
    }
    return count;
  }

  /** Takes the pixels that hang together by their sides out of the mask, a run of a row at a time. */
  private fill(start: number, box: BBOX): void {
    const { idMask: mask, pixel_stack: stack } = this;
    const value = mask[start]!;
    let left: number = WIDTH;
    let top: number = HEIGHT;
    let right = 0;
    let bottom = 0;
    let area = 0;
    let xSum = 0;
    let ySum = 0;
    let waiting = 1;
    stack[0] = start;
    while (waiting > 0) {
      let from = stack[--waiting]!;
      if (mask[from] !== value) continue;
      const y = (from / WIDTH) | 0;
      const row = y * WIDTH;
      while (from > row && mask[from - 1] === value) from--;
      let to = from;
      while (to < row + WIDTH && mask[to] === value) mask[to++] = 0;
      if (y > 0) waiting = this.pushRuns(from - WIDTH, to - WIDTH, value, waiting);
      if (y < HEIGHT - 1) waiting = this.pushRuns(from + WIDTH, to + WIDTH, value, waiting);
      left = Math.min(left, from - row);
      right = Math.max(right, to - row);
      top = Math.min(top, y);
      bottom = Math.max(bottom, y + 1);
      area += to - from;
      xSum += (to - from) * (from + to - 1 - 2 * row);
      ySum += (to - from) * y;
    }
    box.type = AIVisionSensorColumn.BLOB;
    box.x = left;
    box.y = top;
    box.width = right - left;
    box.height = bottom - top;
    box.area = area;
    box.xCentroid = xSum / 2 / area;
    box.yCentroid = ySum / area;
    box.angle = 0;
  }

  private pushRuns(from: number, to: number, value: number, waiting: number): number {
    const { idMask: mask, pixel_stack: stack } = this;
    let count = waiting;
    for (let at = from; at < to; at++) {
      if (mask[at] !== value) continue;
      stack[count++] = at;
      while (at < to && mask[at] === value) at++;
    }
    return count;
  }

  /** Puts a box behind the colours' boxes for each row of them that spells a code, and answers the new number. */
  codeFind(colorBoxes: number, matches: MATCH[], codes: COLOR_SEQ[]): number {
    let count = colorBoxes;
    for (const code of codes) {
      if (code.length < 2) continue;
      this.group.fill(0);
      while (count < this.bbox.length && this.follow(code, 0, colorBoxes, matches))
        this.joinBoxes(code, this.bbox[count++]!);
    }
    return count;
  }

  /** Looks for the code's colours from this one on: each touches the one before, and goes on in its direction. */
  private follow(code: COLOR_SEQ, step: number, colorBoxes: number, matches: MATCH[]): boolean {
    if (step === code.length) return true;
    const { bbox, group, order } = this;
    // A colour may have been removed since the code was set.
    const wanted = matches[code.code[step]!];
    const last = step > 0 ? bbox[order[step - 1]!] : undefined;
    const before = step > 1 ? bbox[order[step - 2]!] : undefined;
    for (let index = 0; wanted && index < colorBoxes; index++) {
      const box = bbox[index]!;
      if (group[index] || box.id !== wanted.id || (last && !areNeighbours(last, box))) continue;
      if (last && before && Math.cos(direction(before, last) - direction(last, box)) < Math.SQRT1_2) continue;
      order[step] = index;
      group[index] = 1;
      if (this.follow(code, step + 1, colorBoxes, matches)) return true;
      group[index] = 0;
    }
    return false;
  }

  private joinBoxes({ id, length }: COLOR_SEQ, joined: BBOX): void {
    const first = this.bbox[this.order[0]!]!;
    Object.assign(joined, first);
    joined.id = id;
    joined.type = 1;
    for (let step = 1; step < length; step++) {
      const box = this.bbox[this.order[step]!]!;
      const right = Math.max(joined.x + joined.width, box.x + box.width);
      const bottom = Math.max(joined.y + joined.height, box.y + box.height);
      joined.x = Math.min(joined.x, box.x);
      joined.y = Math.min(joined.y, box.y);
      joined.width = right - joined.x;
      joined.height = bottom - joined.y;
      joined.area += box.area;
      joined.angle = (Math.round((direction(first, box) * 180) / Math.PI) + 360) % 360;
    }
    joined.xCentroid = joined.x + joined.width / 2;
    joined.yCentroid = joined.y + joined.height / 2;
  }
}
