/** Fewer colours make a smaller PNG file. A raster has four bytes a pixel; a colour is its first three as one number. */
import { takingTurns } from './refusal';

const PALETTE_SIZE = 256;
const ROUNDS = 10;
/** So many colours are matched between two looks at the clock. */
const BATCH = 1024;

const colorAt = (raster: Uint8ClampedArray, at: number) =>
  (raster[at]! << 16) | (raster[at + 1]! << 8) | raster[at + 2]!;
const channelsOf = (color: number) => [color >> 16, (color >> 8) & 255, color & 255];

/** By the straight distance between colours; of two that are as near, the first. */
export function findNearestColor(color: number, palette: readonly number[]): number {
  let nearest = color;
  let least = Number.POSITIVE_INFINITY;
  for (const each of palette) {
    const red = (each >> 16) - (color >> 16);
    const green = ((each >> 8) & 255) - ((color >> 8) & 255);
    const blue = (each & 255) - (color & 255);
    const distance = red * red + green * green + blue * blue;
    if (distance >= least) continue;
    least = distance;
    nearest = each;
  }
  return nearest;
}

function meanOf(colors: number[]): number {
  const mean = (shift: number) =>
    Math.round(colors.reduce((sum, color) => sum + ((color >> shift) & 255), 0) / colors.length) << shift;
  return mean(16) | mean(8) | mean(0);
}

export async function kMeansQuantization(colors: readonly number[], k: number): Promise<number[]> {
  const pause = takingTurns();
  const left = [...colors];
  const draw = () => left.splice(Math.floor(Math.random() * left.length), 1);
  let centres = Array.from({ length: k }, draw).flat();
  for (let round = 0; round < ROUNDS; round++) {
    const groups = new Map(centres.map((centre): [number, number[]] => [centre, []]));
    for (const [index, color] of colors.entries()) {
      groups.get(findNearestColor(color, centres))?.push(color);
      if (index % BATCH === 0) await pause();
    }
    centres = centres.map((centre) => {
      const group = groups.get(centre);
      return group?.length ? meanOf(group) : centre;
    });
  }
  return centres;
}

/** Every pixel keeps its alpha. A picture without a visible pixel stays as it is. */
export async function reduceToPalette(raster: Uint8ClampedArray): Promise<void> {
  const visible = new Set<number>();
  for (let at = 0; at < raster.length; at += 4) if (raster[at + 3]) visible.add(colorAt(raster, at));
  const palette = await kMeansQuantization([...visible], PALETTE_SIZE);
  const pause = takingTurns();
  for (let at = 0; at < raster.length; at += 4) {
    raster.set(channelsOf(findNearestColor(colorAt(raster, at), palette)), at);
    if (at % BATCH === 0) await pause();
  }
}

/** Rounds the three colour channels to multiples of the step; the raster itself caps them at 255. */
export function posterize(raster: Uint8ClampedArray, step: number): void {
  for (let at = 0; at < raster.length; at++) {
    if (at % 4 < 3) raster[at] = Math.round(raster[at]! / step) * step;
  }
}
