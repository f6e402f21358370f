import type { Area, Outline, Point, Pose } from '../scene';

/** The world goes on in steps of this many seconds. */
export const stepTime = 1 / 60;

export const radians = (degrees: number): number => (degrees * Math.PI) / 180;

/** Without a negative zero, which would be printed. */
export const rounded = (value: number, decimals = 0): number =>
  Math.round(value * 10 ** decimals) / 10 ** decimals + 0;

/** From 0 up to, but not including, 360. */
export const asHeading = (degrees: number): number => ((rounded(degrees, 2) % 360) + 360) % 360;

/** The shorter way round, from -180 to 180. */
export const asTurn = (degrees: number): number => degrees - 360 * Math.round(degrees / 360);

export const ahead = ({ x, y }: Point, heading: number, distance: number): Point => ({
  x: x + Math.sin(radians(heading)) * distance,
  y: y + Math.cos(radians(heading)) * distance,
});

export const distanceBetween = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);

export const headingTo = (from: Point, to: Point): number =>
  (Math.atan2(to.x - from.x, to.y - from.y) * 180) / Math.PI;

/** How far to turn in order to face the point. */
export const bearingOf = (from: Pose, to: Point): number => asTurn(headingTo(from, to) - from.heading);

export const contains = (area: Area, point: Point): boolean =>
  'radius' in area
    ? distanceBetween(area, point) <= area.radius
    : Math.abs(point.x - area.x) <= area.width / 2 && Math.abs(point.y - area.y) <= area.depth / 2;

/** Half of the longest side. */
export const reachOf = (outline: Outline): number =>
  'radius' in outline ? outline.radius : Math.max(outline.width, outline.depth) / 2;

/** Numbers from 0 up to 1, the same ones for the same seed. */
export function seededRandom(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

/** A command's argument. What is no finite number counts as 0. */
export function numberIn(param: Record<string, unknown> | undefined, name: string): number {
  const value = Number(param?.[name]);
  return Number.isFinite(value) ? value : 0;
}
