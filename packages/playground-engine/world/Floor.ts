import { clamp } from '@pelmora/basics';
import { type Area, floorDots, type InkRows, type Paint, type Point } from '../scene';
import { type Rgb, rgbOf } from './colors';
import { contains } from './geometry';

/** Red, green, blue and opacity, each from 0 to 255. */
export type Ink = [number, number, number, number];

/** A fill spreads over dots whose channels differ from the first dot's by no more than this in all. */
const fillTolerance = 90;

/** What lies on the floor, from below: its paints, the user's picture, the pen's ink. */
export class Floor {
  picture: Uint8ClampedArray | null = null;
  private readonly areas: { area: Area; rgb: Rgb }[];
  private readonly base: Rgb;
  private ink: Uint8ClampedArray<ArrayBuffer> | undefined;
  private changed: [first: number, last: number] | undefined;

  constructor(
    private readonly size: number,
    color: string,
    paints: Paint[],
  ) {
    this.base = rgbOf(color);
    this.areas = paints
      .flatMap((paint) => (paint.paint === 'area' ? [{ area: paint, rgb: rgbOf(paint.color) }] : []))
      .reverse();
  }

  private toDots({ x, y }: Point): Point {
    return { x: (x / this.size + 0.5) * floorDots, y: (0.5 - y / this.size) * floorDots };
  }

  private dotAt(point: Point): number {
    const { x, y } = this.toDots(point);
    return clamp(Math.floor(y), 0, floorDots - 1) * floorDots + clamp(Math.floor(x), 0, floorDots - 1);
  }

  colorAt(point: Point): Rgb {
    return this.colorOfDot(this.dotAt(point));
  }

  private colorOfDot(dot: number): Rgb {
    const point = {
      x: (((dot % floorDots) + 0.5) / floorDots - 0.5) * this.size,
      y: (0.5 - (Math.floor(dot / floorDots) + 0.5) / floorDots) * this.size,
    };
    let rgb = this.areas.find(({ area }) => contains(area, point))?.rgb ?? this.base;
    for (const layer of [this.picture, this.ink]) {
      const opacity = (layer?.[dot * 4 + 3] ?? 0) / 255;
      if (!layer || !opacity) continue;
      rgb = rgb.map((value, channel) =>
        Math.round(value + (layer[dot * 4 + channel]! - value) * opacity),
      ) as Rgb;
    }
    return rgb;
  }

  /** New ink takes the place of the old, so that a see-through line is even where its strokes overlap. */
  private put(dot: number, color: Ink, cover: number): void {
    this.ink ??= new Uint8ClampedArray(floorDots ** 2 * 4);
    const { ink } = this;
    const at = dot * 4;
    const kept = ink[at + 3]! * (1 - cover);
    const added = color[3] * cover;
    for (let channel = 0; channel < 3; channel++) {
      ink[at + channel] = (ink[at + channel]! * kept + color[channel]! * added) / (kept + added);
    }
    ink[at + 3] = kept + added;
    const row = Math.floor(dot / floorDots);
    this.changed ??= [row, row];
    if (row < this.changed[0]) this.changed[0] = row;
    if (row > this.changed[1]) this.changed[1] = row;
  }

  stroke(from: Point, to: Point, width: number, color: Ink): void {
    const [a, b] = [this.toDots(from), this.toDots(to)];
    // No thinner than two dots, or a fill would leak through.
    const radius = Math.max(1, (width / 2 / this.size) * floorDots);
    const [alongX, alongY] = [b.x - a.x, b.y - a.y];
    const square = alongX ** 2 + alongY ** 2 || 1;
    const first = (one: number, other: number) => Math.max(0, Math.floor(Math.min(one, other) - radius));
    const last = (one: number, other: number) => Math.min(floorDots - 1, Math.max(one, other) + radius);
    for (let row = first(a.y, b.y); row <= last(a.y, b.y); row++) {
      for (let column = first(a.x, b.x); column <= last(a.x, b.x); column++) {
        const [x, y] = [column + 0.5 - a.x, row + 0.5 - a.y];
        const share = clamp((x * alongX + y * alongY) / square, 0, 1);
        const cover = radius + 0.5 - Math.hypot(x - alongX * share, y - alongY * share);
        if (cover > 0) this.put(row * floorDots + column, color, Math.min(1, cover));
      }
    }
  }

  /** Colours all that hangs together with the point and looks like it. */
  fill(point: Point, color: Ink): void {
    const first = this.dotAt(point);
    const [red, green, blue] = this.colorOfDot(first);
    const isSeen = new Uint8Array(floorDots ** 2);
    const open: number[] = [];
    const reach = (dot: number) => {
      if (isSeen[dot]) return;
      isSeen[dot] = 1;
      const rgb = this.colorOfDot(dot);
      const difference = Math.abs(rgb[0] - red) + Math.abs(rgb[1] - green) + Math.abs(rgb[2] - blue);
      if (difference <= fillTolerance) open.push(dot);
    };
    reach(first);
    for (let dot = open.pop(); dot !== undefined; dot = open.pop()) {
      this.put(dot, color, 1);
      if (dot % floorDots > 0) reach(dot - 1);
      if (dot % floorDots < floorDots - 1) reach(dot + 1);
      if (dot >= floorDots) reach(dot - floorDots);
      if (dot < isSeen.length - floorDots) reach(dot + floorDots);
    }
  }

  /** The rows that have changed since this was last asked. */
  takeChanges(): InkRows | undefined {
    if (!this.changed || !this.ink) return undefined;
    const [firstRow, lastRow] = this.changed;
    this.changed = undefined;
    return { firstRow, dots: this.ink.slice(firstRow * floorDots * 4, (lastRow + 1) * floorDots * 4) };
  }
}
