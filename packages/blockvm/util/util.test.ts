// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { mutationFromXML, mutationToXML } from '../engine/mutation';
import type { BlockRecord } from '../engine/types';
import { Color } from './color';
import { newBlockIds } from './new-block-ids';
import { uid } from './uid';

it('makes ids that need no escaping', () => {
  const ids = Array.from({ length: 100 }, uid);
  expect(new Set(ids).size).toBe(100);
  // Ids have exactly twenty characters, none of them a quote, an angle bracket, an ampersand, a
  // dollar sign, a backslash or white space, so they can stand in XML and in replacement texts as
  // they are.
  for (const id of ids) expect(id).toMatch(/^[^&<>"'$\\\s]{20}$/);
});

// With three digits each one is doubled, so 3 becomes 33, which is 51. The hash may be left out,
// but eight digits, other letters and wrong lengths give undefined.
it.each([
  ['#03F', { r: 0, g: 51, b: 255 }],
  ['0033ff', { r: 0, g: 51, b: 255 }],
  ['#0033FF80', undefined],
  ['#GGG', undefined],
  ['#12', undefined],
])('reads the colour %s', (text, color) => {
  expect(Color.hexToRgb(text)).toEqual(color);
});

it('turns colours into hue, saturation and value, and back', () => {
  expect(Color.rgbToHsv({ r: 255, g: 0, b: 0 })).toEqual({ h: 0, s: 1, v: 1 });
  expect(Color.rgbToHsv({ r: 128, g: 128, b: 128 })).toMatchObject({ h: 0, s: 0 });
  // Hue wraps round and saturation is limited: -60 counts as 300 and 2 as 1, which is full
  // magenta.
  expect(Color.hsvToRgb({ h: -60, s: 2, v: 1 })).toEqual({ r: 255, g: 0, b: 255 });
  for (const rgb of [
    { r: 10, g: 200, b: 30 },
    { r: 90, g: 20, b: 250 },
  ]) {
    const { r, g, b } = Color.hsvToRgb(Color.rgbToHsv(rgb));
    // The way there and back may cost one step in a channel.
    expect(Math.max(Math.abs(r - rgb.r), Math.abs(g - rgb.g), Math.abs(b - rgb.b))).toBeLessThanOrEqual(1);
  }
});

it('writes a mutation as XML that reads the same', () => {
  const mutation = { tagName: 'mutation', children: [], proccode: 'say "a" & <b> %s', warp: 'false' };
  expect(mutationFromXML(mutationToXML(mutation as never))).toEqual(mutation);
});

it('gives copied blocks new ids and keeps their links', () => {
  const record = (id: string, parent: string | null, next: string | null): BlockRecord => ({
    id,
    opcode: 'x',
    parent,
    next,
    inputs: {},
    fields: {},
    mutation: null,
    topLevel: false,
  });
  const [first, second] = [record('a', 'outside', 'b'), record('b', 'a', null)];
  newBlockIds([first, second]);
  // A link to a block outside the copied set becomes null, while links within the set follow the
  // new ids.
  expect([first.parent, first.next, second.parent]).toEqual([null, second.id, first.id]);
  expect(first.id).not.toBe('a');
});
