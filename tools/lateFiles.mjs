/** What `src/lateFiles.ts` and `packages/basics/fetchFile.ts` need of a build. */
import { Buffer } from 'node:buffer';
import { fileURLToPath } from 'node:url';

const module = fileURLToPath(new URL('../src/lateFiles.ts', import.meta.url));
const helper = 'export const __vitePreload =';

/** Puts `src/lateFiles.ts` before each `import()`. */
export const lateFiles = {
  name: 'late-files',
  transform: {
    filter: { id: /vite\/preload-helper/ },
    handler(code) {
      if (!code.includes(helper))
        throw new Error('The build loads its late parts in another way than before.');
      return `import { importPart } from ${JSON.stringify(module)};
        ${code.replace(helper, 'const preloadAndImport =')};
        export const __vitePreload = (load, files = [], importer) =>
          importPart(() => preloadAndImport(load, files, importer), files, importer);`;
    },
  },
};

/** Tools that shorten files leave this kind of comment alone. */
const lastWords = '/*!whole*/';

const inText = (text) => Buffer.concat([text, Buffer.from(`\n${lastWords}`)]);

/** Each kind of file has a place at its end for words that mean nothing to it. */
const endings = {
  js: inText,
  css: inText,
  // A section of its own: its kind, its length, and the length of its name.
  wasm: (bytes) =>
    Buffer.concat([bytes, Buffer.from([0, lastWords.length + 1, lastWords.length]), Buffer.from(lastWords)]),
  // The last two bytes are the length of the comment that follows.
  zip: (bytes) =>
    Buffer.concat([bytes.subarray(0, -2), Buffer.from([lastWords.length, 0]), Buffer.from(lastWords)]),
};

/** Ends a file that a page may fetch late with the same words: who has them has the whole file. */
export function markWhole(name, content) {
  const end = endings[name.split('.').at(-1)];
  return end ? end(Buffer.from(content)) : content;
}

export const markWholeFiles = {
  name: 'mark-whole-files',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk') file.code = String(markWhole(file.fileName, file.code));
        else file.source = markWhole(file.fileName, file.source);
      }
    },
  },
};
