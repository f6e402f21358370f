// @vitest-environment jsdom
import { inflateSync } from 'node:zlib';
import { expect, test, vi } from 'vitest';
import { createProjectPdf } from '.';

test('words with an apostrophe, quotation marks or œ are text like the others, not pictures', async () => {
  const pdf = await createProjectPdf('L’œuf', [], [['comments', ['„bald“ – “soon” …']]]);
  // Latin-1 turns each byte into one character and back, so the compressed streams survive the
  // search unharmed.
  const pages = Buffer.from(pdf)
    .toString('latin1')
    .matchAll(/stream\r?\n(.*?)\r?\nendstream/gs);
  const written = Array.from(pages, ([, page = '']) => inflateSync(Buffer.from(page, 'latin1')));
  const text = Buffer.concat(written).toString('latin1');
  // The codes that these fonts have for them.
  expect(text).toContain('(L\x92\x9cuf)');
  expect(text).toContain('(\x84bald\x93 \x96 \x93soon\x94 \x85)');
});

test('a long Chinese note is written in lines that fit, and none begins with a comma', async () => {
  const drawn: string[] = [];
  const nothing = () => {};
  const context = {
    scale: nothing,
    fillRect: nothing,
    // At 12 for each character, the 535 points of a line hold 44: the note's 120 characters become
    // 44, 44 and 32.
    measureText: (text: string) => ({ width: 12 * text.length }),
    fillText: (text: string) => drawn.push(text),
  };
  const pixel =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue(`data:image/png;base64,${pixel}`);
  const note = '机器人，'.repeat(30);
  await createProjectPdf('Robot', [], [['comments', [note]]]);
  // Name, date and heading are plain text and miss the canvas, so the note alone is drawn, with no
  // character lost.
  expect(drawn.join('')).toBe(note);
  expect(drawn.filter((line) => line.length > 45 || line.startsWith('，'))).toEqual([]);
});
