/** Puts `src/lateFiles.ts` before each `import()` of a build. */
import { fileURLToPath } from 'node:url';

const module = fileURLToPath(new URL('../src/lateFiles.ts', import.meta.url));
const helper = 'export const __vitePreload =';

export const lateFiles = {
  name: 'late-files',
  transform: {
    filter: { id: /vite\/preload-helper/ },
    handler(code) {
      if (!code.includes(helper))
        throw new Error('The build loads its late parts in another way than before.');
      return `import { fetchFiles } from ${JSON.stringify(module)};
        ${code.replace(helper, 'const preloadAndImport =')};
        export const __vitePreload = (load, files = [], importer) =>
          fetchFiles(files, importer).then(() => preloadAndImport(load, files, importer));`;
    },
  },
};
