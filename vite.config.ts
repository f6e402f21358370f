import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { chosenLine } from './tools/lines.mjs';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The product line is one constant of the build; everything that differs between lines is read from it. */
const line = chosenLine();

/** The demo robot answers in place of the browser's Bluetooth. It is never part of a build. */
const demo = process.env.PELMORA_DEMO === '1';

/** Tells the page which file it goes on with. The page fetches it when its first files are there, so that those come first. */
const nameProgramFile: Plugin = {
  name: 'name-program-file',
  transformIndexHtml: (_html, { bundle = {} }) =>
    Object.values(bundle)
      .filter((file) => file.type === 'chunk' && file.name === 'program')
      .map(({ fileName }) => ({
        tag: 'link',
        attrs: { rel: 'next', crossorigin: true, href: `./${fileName}` },
        injectTo: 'head',
      })),
};

export default defineConfig(({ command }) => ({
  root: here('./webapp'),
  base: './',
  publicDir: here('./webapp/public'),
  // Servers of different lines run side by side; each keeps its own prepared packages.
  cacheDir: here(`./node_modules/.vite/${line}${demo ? '-demo' : ''}${process.env.VITEST ? '-test' : ''}`),
  define: {
    'import.meta.env.VITE_PRODUCT_LINE': process.env.VITEST ? undefined : JSON.stringify(line),
    'import.meta.env.VITE_DEMO_ROBOT': JSON.stringify(demo && command === 'serve' ? '1' : ''),
  },
  resolve: { alias: [{ find: /^@pelmora\/(.+)$/, replacement: here('./packages/$1/index.ts') }] },
  plugins: [react(), nameProgramFile],
  server: { fs: { allow: [here('.')] } },
  worker: { format: 'es' },
  build: {
    outDir: here(`./dist/${line}`),
    emptyOutDir: true,
    target: 'es2022',
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      output: {
        codeSplitting: {
          // The page starts with its texts, the block library and the first screen; the program behind it comes as one
          // file more. Each takes along all that it needs itself.
          groups: [
            { name: 'texts', test: /[\\/]src[\\/]i18n\.ts$/, priority: 3 },
            { name: 'blocklibrary', test: /blockeditor-component[\\/]library\.ts$/, priority: 2 },
            { name: 'firstscreen', tags: ['$initial'], priority: 1 },
            { name: 'program', test: /[\\/]src[\\/]index\.tsx$/ },
          ],
        },
      },
    },
  },
  test: {
    root: here('.'),
    include: ['src/**/*.test.{ts,tsx}', 'packages/**/*.test.ts', 'tests/**/*.test.ts'],
    environment: 'node',
    env: { VITE_PRODUCT_LINE: line },
    setupFiles: [here('./tests/setup.ts')],
    // What the program logs while a test passes is the program's own business.
    silent: 'passed-only',
    // A test that loads the whole program for a product line takes a while on a busy machine.
    testTimeout: 30_000,
    restoreMocks: true,
    unstubEnvs: true,
    unstubGlobals: true,
  },
}));
