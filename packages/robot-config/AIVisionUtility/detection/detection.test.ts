/*
 * Teaches a sensor three colours from one drawn frame and checks what it finds in a second.
 * `taught` builds a fresh sensor on each call, so a code set in one test does not reach another,
 * and `codesIn` keeps just the boxes of codes. The grey area and the colour correction are tested
 * on their functions directly.
 */
import { expect, test } from 'vitest';
import { drawFrame, shapes } from '../../../../tests/controllers/clip';
import { AIVisionSensor } from './AIVisionSensor';
import { applyMatrix, sampleColor } from './colorModel';

const [first, second] = [drawFrame(1), drawFrame(2)];

/** Each mark slips over the edge of its shape. */
function taught(): AIVisionSensor {
  const sensor = new AIVisionSensor();
  for (const [at, { x, y }] of shapes.slice(0, 3).entries()) {
    const { red, green, blue, hueRange, saturationRange } = sampleColor(first, {
      x,
      y: y - 8,
      width: 50,
      height: 50,
    })!;
    sensor.setMatch(at + 1, `C${at}`, red, green, blue, hueRange, saturationRange);
  }
  return sensor;
}
function codesIn(sensor: AIVisionSensor) {
  sensor.process(second);
  return sensor.boxes.filter(({ type }) => type === 1).map(({ x, width, angle }) => [x, width, angle]);
}

test('a taught colour is found in another frame, also where the light is dimmer', () => {
  const sensor = taught();
  sensor.process(second);
  expect(sensor.boxes).toMatchObject(shapes.map(({ rgb: _, ...box }, at) => ({ ...box, id: (at % 3) + 1 })));
});

// Colour 3 lies to the right of colour 2, so [3, 2] is read leftwards, at 180 degrees. For [1, 3]
// no direction is compared, as that takes three colours: the distance alone rules it out.
test.each([
  [[1, 2, 3], [[120, 240, 0]]],
  [[3, 2], [[200, 160, 180]]],
  [[2, 1, 3], []],
  [[1, 3], []],
])('the code %j is found only where its colours lie in that order', (ids, found) => {
  const sensor = taught();
  sensor.setSeq(1, '', ...ids);
  expect(codesIn(sensor)).toEqual(found);
});

test('a code whose colour was removed is passed over', () => {
  const sensor = taught();
  sensor.setSeq(1, '', 2, 3);
  sensor.setMatch(3, '', 0, 0, 0, 0, 0);
  expect(codesIn(sensor)).toEqual([]);
});

test('a grey area teaches nothing', () => {
  expect(sampleColor(first, { x: 0, y: 300, width: 80, height: 80 })).toBeNull();
});

test('the colour correction keeps white and clamps what overflows', () => {
  // Pure green gives red 79 * 255 / 1000 = 20, while its own 298.9 is cut to 255. The fourth byte,
  // 7, stays.
  const pixels = Uint8ClampedArray.of(255, 255, 255, 255, 0, 255, 0, 7, 255, 0, 255, 255);
  applyMatrix(pixels);
  expect([...pixels]).toEqual([255, 255, 255, 255, 20, 255, 8, 7, 235, 0, 247, 255]);
});
