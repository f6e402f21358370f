/** Where the pictures of the stacks go: in columns, from top to bottom. All lengths are in points, 72 to the inch. */

/** An A4 page. */
export const pageWidth = 595;
export const pageHeight = 842;
export const margin = 40;
/** Room for the page number below the pictures. */
const bottom = pageHeight - margin - 16;
const right = pageWidth - margin;
const gap = 20;

/**
 * Short programs are printed large enough to be read on a classroom's wall. At the smallest of these scales a block of
 * the screen's usual size is about 10 mm high; longer programs take more pages.
 */
const scales = [1.2, 1.1, 1, 0.9, 0.8, 0.7];
const smallestScale = 0.6;

export interface CutPicture {
  width: number;
  height: number;
  /** Where the picture may be cut without cutting a block, from the top, in ascending order. */
  cuts: readonly number[];
}

/** One piece of a picture on a page. `sourceTop` and `sourceHeight` are in the picture's own units. */
export interface Placement {
  picture: number;
  page: number;
  x: number;
  y: number;
  scale: number;
  sourceTop: number;
  sourceHeight: number;
}

export function placePictures(pictures: readonly CutPicture[], firstTop: number): Placement[] {
  // A loose block beside a wide script is printed as large as the script's own blocks.
  const widest = Math.max(...pictures.map(({ width }) => width));
  const fitting = Math.max((right - margin) / widest, smallestScale);
  for (const scale of scales) {
    const placements = placeAtScale(pictures, firstTop, Math.min(scale, fitting));
    const isWhole = placements.length === pictures.length && placements.every(({ page }) => page === 0);
    if (isWhole) return placements;
  }
  return placeAtScale(pictures, firstTop, smallestScale);
}

function placeAtScale(pictures: readonly CutPicture[], firstTop: number, largestScale: number): Placement[] {
  const placements: Placement[] = [];
  const top = () => (page === 0 ? firstTop : margin);
  let page = 0;
  let x = margin;
  let y = firstTop;
  let columnWidth = 0;

  const nextColumn = (width: number) => {
    x += columnWidth + gap;
    if (x + width > right) {
      page++;
      x = margin;
    }
    y = top();
    columnWidth = 0;
  };

  pictures.forEach(({ width, height, cuts }, picture) => {
    const scale = Math.min(largestScale, (right - margin) / width);
    // A column that a narrower stack began may be too far right for this one.
    if (x + width * scale > right) nextColumn(width * scale);
    for (let sourceTop = 0; sourceTop < height; ) {
      const reach = sourceTop + (bottom - y) / scale;
      const fitsInColumn = (height - sourceTop) * scale <= bottom - margin;
      const cut = cuts.findLast((each) => each > sourceTop && each <= reach);
      if (reach < height && y > top() && (fitsInColumn || cut === undefined)) {
        nextColumn(width * scale);
        continue;
      }
      const end = reach >= height ? height : (cut ?? reach);
      placements.push({ picture, page, x, y, scale, sourceTop, sourceHeight: end - sourceTop });
      columnWidth = Math.max(columnWidth, width * scale);
      y += (end - sourceTop) * scale + gap;
      sourceTop = end;
      if (sourceTop < height) nextColumn(width * scale);
    }
  });
  return placements;
}
