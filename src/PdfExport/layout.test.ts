import { expect, test } from 'vitest';
import { margin, pageHeight, pageWidth, placePictures } from './layout';

const firstTop = 90;

test('every piece is on its page, in order, and nothing of a stack is left out', () => {
  const pictures = [
    { width: 300, height: 200 },
    { width: 4000, height: 150 },
    { width: 250, height: 9000 },
    { width: 200, height: 1400 },
    { width: 100, height: 60 },
  ];
  const placements = placePictures(pictures, firstTop);
  let last = { page: 0, bottom: 0 };
  for (const { page, x, y, scale, sourceHeight, picture } of placements) {
    const bottom = y + sourceHeight * scale;
    expect(x + (pictures[picture]?.width ?? 0) * scale).toBeLessThanOrEqual(pageWidth - margin + 0.01);
    expect(bottom).toBeLessThanOrEqual(pageHeight - margin);
    expect(page > last.page || y >= last.bottom).toBe(true);
    last = { page, bottom };
  }
  pictures.forEach(({ height }, index) => {
    const pieces = placements.filter(({ picture }) => picture === index);
    let reached = 0;
    for (const { sourceTop, sourceHeight } of pieces) {
      expect(sourceTop).toBeLessThanOrEqual(reached);
      reached = sourceTop + sourceHeight;
    }
    expect(reached).toBeCloseTo(height, 0);
  });
  expect(placements.filter(({ picture }) => picture === 3)).toHaveLength(1);
});
