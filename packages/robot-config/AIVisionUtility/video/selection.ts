/** The area of the picture from which a colour is taught, in the frame's own pixels. */

import { clamp } from '@pelmora/basics';
import { FRAME, type Rect } from '../detection/colorModel';

export interface Point {
  x: number;
  y: number;
}

/** A smaller drag is a slip, or a click that clears the mark. */
const leastSide = 6;
const keyStep = 10;

const within = (value: number, least: number, most: number) => Math.round(clamp(value, least, most));

/** Between two corners, whichever way the drag went, and cut at the picture's edge. */
export function getRect(from: Point, to: Point): Rect {
  const x = within(Math.min(from.x, to.x), 0, FRAME.width);
  const y = within(Math.min(from.y, to.y), 0, FRAME.height);
  const right = within(Math.max(from.x, to.x), 0, FRAME.width);
  const bottom = within(Math.max(from.y, to.y), 0, FRAME.height);
  return { x, y, width: right - x, height: bottom - y };
}

export const isLargeEnough = ({ width, height }: Rect): boolean => Math.min(width, height) >= leastSide;

export const arrowKeys: Record<string, Point> = {
  ArrowLeft: { x: -keyStep, y: 0 },
  ArrowRight: { x: keyStep, y: 0 },
  ArrowUp: { x: 0, y: -keyStep },
  ArrowDown: { x: 0, y: keyStep },
};

/** The first key puts a mark in the middle; the next ones move it, or change its size. */
export function afterKey(area: Rect | undefined, step: Point, resizes: boolean): Rect {
  if (!area) return { x: FRAME.width / 2 - 20, y: FRAME.height / 2 - 20, width: 40, height: 40 };
  const { x, y, width, height } = area;
  return resizes
    ? {
        x,
        y,
        width: within(width + step.x, keyStep, FRAME.width - x),
        height: within(height + step.y, keyStep, FRAME.height - y),
      }
    : {
        width,
        height,
        x: within(x + step.x, 0, FRAME.width - width),
        y: within(y + step.y, 0, FRAME.height - height),
      };
}
