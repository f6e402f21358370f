// @vitest-environment jsdom
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { createProjectPdf } from '.';

test('words with an apostrophe, quotation marks or œ are text like the others, not pictures', async () => {
  const pdf = await createProjectPdf('L’œuf', [], [['comments', ['„bald“ – “soon” …']]]);
  const pages = Buffer.from(pdf)
    .toString('latin1')
    .matchAll(/stream\r?\n(.*?)\r?\nendstream/gs);
  const written = Array.from(pages, ([, page = '']) => inflateSync(Buffer.from(page, 'latin1')));
  const text = Buffer.concat(written).toString('latin1');
  // The codes that these fonts have for them.
  expect(text).toContain('(L\x92\x9cuf)');
  expect(text).toContain('(\x84bald\x93 \x96 \x93soon\x94 \x85)');
});
