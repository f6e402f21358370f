/** What the scenes are put together from. */
import type { Layout, Paint, RobotBody, Thing, Zone } from '../scene';

/** Colours that an eye can name, and some that it cannot. */
export const colors = {
  red: '#e5484d',
  green: '#35b558',
  blue: '#3a7bea',
  yellow: '#ffd23f',
  orange: '#ff9429',
  purple: '#9b5de5',
  white: '#ffffff',
  stone: '#b9c2d0',
  dark: '#2b3547',
};

/**
 * Some scenes use this very object and others spread it to change a few fields, so it must not be
 * altered in place.
 */
export const rover: RobotBody = {
  look: 'rover',
  color: '#2f6fed',
  radius: 75,
  driveSpeed: 700,
  turnSpeed: 280,
};

/**
 * With a depth of its own it becomes a strip: a side of 36 and a depth of 1800 give a line from
 * south to north.
 */
export const square = (x: number, y: number, side: number, color: string, depth = side): Paint => ({
  paint: 'area',
  x,
  y,
  width: side,
  depth,
  color,
});

export const circle = (x: number, y: number, radius: number, color: string): Paint => ({
  paint: 'area',
  x,
  y,
  radius,
  color,
});

export const words = (x: number, y: number, textKey: string, size: number, color: string): Paint => ({
  paint: 'words',
  x,
  y,
  textKey,
  size,
  color,
});

/**
 * The extras are spread first, so the named arguments win over them.
 */
export const round = (
  look: Thing['look'],
  [x, y]: readonly [number, number],
  radius: number,
  height: number,
  color: string,
  more: Partial<Thing> = {},
): Thing => ({ ...more, look, x, y, radius, height, color });

export const block = (
  look: Thing['look'],
  [x, y]: readonly [number, number],
  [width, depth, height]: readonly [number, number, number],
  color: string,
  more: Partial<Thing> = {},
): Thing => ({ ...more, look, x, y, width, depth, height, color });

/** Four walls just outside a floor of that size. */
export function fence(size: number, color: string, height = size / 28): Thing[] {
  // For a size of 2000 the walls are 50 thick and centred at 1025, so their inner faces lie
  // exactly on the floor's edge at 1000. The walls to the north and south are 2100 long and close
  // the corners.
  const thickness = size / 40;
  const [out, length] = [(size + thickness) / 2, size + 2 * thickness];
  return [-out, out].flatMap((side) => [
    block('wall', [0, side], [length, thickness, height], color),
    block('wall', [side, 0], [thickness, size, height], color),
  ]);
}

/** A framed square to which things are brought. */
export function depot(
  x: number,
  y: number,
  side: number,
  frame: string,
  inside: string,
  only?: string,
): Layout {
  // Without `only` the colour stays undefined, and the carry rules then accept a thing of any
  // colour. The frame's colour alone restricts nothing.
  const zone: Zone = { role: 'goal', x, y, width: side, depth: side, color: only };
  return {
    paints: [square(x, y, side, frame), square(x, y, side * 0.88, inside)],
    things: [],
    zones: [zone],
  };
}

/**
 * Lists keep the order of the arguments, and a layout that lacks one adds nothing to it.
 */
export const together = (...layouts: Partial<Layout>[]): Layout => ({
  paints: layouts.flatMap(({ paints = [] }) => paints),
  things: layouts.flatMap(({ things = [] }) => things),
  zones: layouts.flatMap(({ zones = [] }) => zones),
});

export type Spots = (readonly [number, number])[];
