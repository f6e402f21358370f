/** Where the pictures of the stacks go on the pages. All lengths are in points, 72 to the inch. */

/** An A4 page. */
export const pageWidth = 595;
export const pageHeight = 842;
export const margin = 40;
/** Room for the page number below the pictures. */
const bottom = pageHeight - margin - 16;
const columnWidth = pageWidth - 2 * margin;
const gap = 18;

/** A block of the screen's usual size is then about 9 mm high on paper. */
const largestScale = 0.55;
/** Smaller than this nobody can read the blocks; a stack that is longer still goes on on the next page. */
const smallestScale = 0.4;
/** A cut stack repeats this much, the height of a block, so that every block is whole on one of the two pages. */
const overlap = 56;

export interface Size {
  width: number;
  height: number;
}

/** One piece of a picture on a page. `top` and `height` of the source are in the picture's own units. */
export interface Placement {
  picture: number;
  page: number;
  x: number;
  y: number;
  scale: number;
  sourceTop: number;
  sourceHeight: number;
}

export function placePictures(pictures: readonly Size[], firstTop: number): Placement[] {
  const placements: Placement[] = [];
  let page = 0;
  let y = firstTop;
  pictures.forEach(({ width, height }, picture) => {
    const widest = Math.min(largestScale, columnWidth / width);
    const whole = (bottom - margin) / height;
    const scale = whole < smallestScale ? widest : Math.min(widest, whole);
    if (y > margin && y + Math.min(height * scale, bottom - margin) > bottom) {
      page++;
      y = margin;
    }
    let sourceTop = 0;
    for (;;) {
      const sourceHeight = Math.min(height - sourceTop, (bottom - y) / scale);
      placements.push({ picture, page, x: margin, y, scale, sourceTop, sourceHeight });
      if (sourceTop + sourceHeight >= height - 1) {
        y += sourceHeight * scale + gap;
        return;
      }
      sourceTop += sourceHeight - overlap;
      page++;
      y = margin;
    }
  });
  return placements;
}
