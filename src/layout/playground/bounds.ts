/** Where the floating view may lie. */
import type { Place } from '../useMovable';

export interface Measures {
  pageWidth: number;
  pageHeight: number;
  barHeight: number;
  width: number;
  handleHeight: number;
}

/** So much of the view's width stays on the page. */
const visiblePortion = 0.33;

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

/** The nearest place at which the view can still be taken by its handle, and does not cover the top bar. */
export const keptInView = (
  { xpos, ypos }: Place,
  { pageWidth, pageHeight, barHeight, width, handleHeight }: Measures,
): Place => ({
  xpos: Math.round(within(xpos, width * (visiblePortion - 1), pageWidth - width * visiblePortion)),
  ypos: Math.round(within(ypos, barHeight, pageHeight - handleHeight)),
});
