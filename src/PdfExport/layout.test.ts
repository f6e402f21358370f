// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { findCuts } from './findCuts';
import { margin, pageHeight, pageWidth, placePictures } from './layout';

/**
 * Checks the layout by its results: placePictures gets stacks of awkward sizes, and its placements
 * are turned back into boxes on the page and pieces of the picture. The expected scales follow
 * from the page's measures in the layout. The cuts that findCuts reads from a picture are tested
 * apart, on a small drawing with nested blocks.
 */
const firstTop = 90;
/**
 * A cut after each full step: 48 and 1200 give 25 cuts, the last at the picture's very end.
 */
const every = (step: number, height: number) =>
  Array.from({ length: Math.floor(height / step) }, (_, index) => (index + 1) * step);

test('nothing is left out, leaves its page or covers another stack, and no block is cut', () => {
  const pictures = [
    { width: 300, height: 200, cuts: [] },
    { width: 4000, height: 150, cuts: [] },
    { width: 250, height: 9000, cuts: every(48, 9000) },
    { width: 200, height: 1200, cuts: every(48, 1200) },
    { width: 700, height: 3000, cuts: [] },
    { width: 100, height: 60, cuts: [] },
  ];
  const placements = placePictures(pictures, firstTop);
  // Back to points on the page: a piece has its picture's full width, but only its own part of the
  // height.
  const boxes = placements.map(({ picture, page, x, y, scale, sourceHeight }) => ({
    page,
    left: x,
    top: y,
    right: x + (pictures[picture]?.width ?? 0) * scale,
    bottom: y + sourceHeight * scale,
  }));
  boxes.forEach((box, index) => {
    // Fitting a wide picture divides by its width and multiplies again, which can end a hair
    // beyond the margin.
    expect(box.right).toBeLessThanOrEqual(pageWidth - margin + 0.01);
    expect(box.bottom).toBeLessThanOrEqual(pageHeight - margin);
    expect(box.top).toBeGreaterThanOrEqual(box.page === 0 ? firstTop : margin);
    // Looking at earlier boxes is enough, since covering is mutual. Boxes that merely touch pass.
    const covers = boxes
      .slice(0, index)
      .some(
        (other) =>
          other.page === box.page &&
          other.left < box.right &&
          box.left < other.right &&
          other.top < box.bottom &&
          box.top < other.bottom,
      );
    expect(covers).toBe(false);
  });
  pictures.forEach(({ height, cuts }, index) => {
    const pieces = placements.filter(({ picture }) => picture === index);
    const ends = pieces.map(({ sourceTop, sourceHeight }) => sourceTop + sourceHeight);
    // Each piece starts exactly where the one before it ended, so nothing is lost or printed
    // twice.
    expect(pieces.map(({ sourceTop }) => sourceTop)).toEqual([0, ...ends.slice(0, -1)]);
    expect(ends.at(-1)).toBeCloseTo(height);
    // The last end is the picture's own and needs no cut. Pictures without cuts may be divided
    // anywhere.
    if (cuts.length > 0) expect(cuts).toEqual(expect.arrayContaining(ends.slice(0, -1)));
  });
  // At scale 0.6 it is 720 points high and a full column has 746, so it moves on instead of being
  // cut.
  expect(placements.filter(({ picture }) => picture === 3)).toHaveLength(1);
});

test('a short program is printed larger than a long one, and stays whole on one page', () => {
  const stack = (height: number) => ({ width: 330, height, cuts: every(48, height) });
  const [short, long] = [placePictures([stack(300)], firstTop), placePictures([stack(4000)], firstTop)];
  // 300 units at 1.2 are 360 points and fit below the header. 4000 units fit at no scale, which
  // leaves 0.6.
  expect(short).toHaveLength(1);
  expect(short[0]?.scale).toBeGreaterThan(1.5 * (long[0]?.scale ?? 0));
});

test('a stack is cut only where one block hangs straight below another', () => {
  const block = (place: string, inside = '') =>
    `<g data-id="b" transform="translate(${place})">${inside}</g>`;
  const value = block('40,8.5');
  const branch = block('16,48', block('0, 40'));
  const stack = block('4,4', value + branch + block('0,64.5', value + block('0, 48')));
  // Places add up from the outside, less 1 for the outline: 4 + 64.5 - 1 = 67.5, 4 + 48 + 40 - 1 =
  // 91 and 68.5 + 48 - 1 = 115.5. Blocks that are shifted sideways give no cut.
  expect(findCuts(`<svg xmlns="http://www.w3.org/2000/svg">${stack}</svg>`)).toEqual([67.5, 91, 115.5]);
});

test('a loose block is printed as large as the wide script that it belongs in', () => {
  const [script, loose] = placePictures(
    [
      { width: 640, height: 500, cuts: [] },
      { width: 300, height: 50, cuts: [] },
    ],
    firstTop,
  );
  // 515 points for 640 units give about 0.8 for both. By its own width the loose block could have
  // had 1.2.
  expect(loose?.scale).toBe(script?.scale);
});
