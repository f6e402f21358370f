import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { compileLibraryAtOnce, openSoundLate, styleFieldsOnce } from './tools/compileLibraryAtOnce.mjs';
import { contentPolicy } from './tools/contentPolicy.mjs';
import { firstFiles } from './tools/firstFiles.mjs';
import { lateFiles, markWholeFiles } from './tools/lateFiles.mjs';
import { lightCodeEditor } from './tools/lightCodeEditor.mjs';
import { chosenLine } from './tools/lines.mjs';
import { narrowScripts } from './tools/narrowScripts.mjs';
import { pythonFiles } from './tools/pythonFiles.mjs';
import { keepExports, simulatorPage } from './tools/simulatorPage.mjs';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The product line is one constant of the build; everything that differs between lines is read from it. */
const line = chosenLine();

/** What the build is called. A test builds a line under another name, and finds whatever still asks for the name. */
const name = process.env.PRODUCT_NAME || line;

/** The demo robot answers in place of the browser's Bluetooth. It is never part of a build. */
const demo = process.env.PELMORA_DEMO === '1';

/** Tests look at all lines. A build holds its own only. */
const onlyOwnLine: Plugin = {
  name: 'only-own-line',
  apply: 'build',
  enforce: 'pre',
  transform: {
    filter: { id: here('./src/lines/index.ts') },
    handler(code) {
      const own = code.replace("'./*.ts'", `'./${line}.ts'`);
      if (own === code) throw new Error('The lines are gathered in another way than before.');
      return own;
    },
  },
};

/** Writes beside a build which modules each of its scripts holds. Tests read there what a first screen has loaded. */
const listModules: Plugin = {
  name: 'list-modules',
  writeBundle({ dir }, bundle) {
    const scripts = Object.values(bundle).flatMap((file) =>
      file.type === 'chunk' ? [[file.fileName, file.moduleIds.map((id) => id.replace(here('./'), ''))]] : [],
    );
    writeFileSync(`${dir}.modules.json`, JSON.stringify(Object.fromEntries(scripts)));
  },
};

/** A build is silent when all is well. */
const checks = {
  bundlerTimings: false,
  // A line's description loads everything late. What its own blocks need as well has come before.
  ineffectiveDynamicImport: false,
};

/** Whoever only builds does not wait for the tests' own tools. */
const sequence = process.env.VITEST
  ? { sequencer: (await import('./tools/longestFirst.mjs')).LongestFirst }
  : undefined;

export default defineConfig(({ command }) => ({
  root: here('./webapp'),
  base: './',
  publicDir: here('./webapp/public'),
  // Servers of different lines run side by side; each keeps its own prepared packages.
  cacheDir: here(`./node_modules/.vite/${line}${demo ? '-demo' : ''}${process.env.VITEST ? '-test' : ''}`),
  define: {
    'import.meta.env.VITE_PRODUCT_LINE': process.env.VITEST ? undefined : JSON.stringify(line),
    'import.meta.env.VITE_PRODUCT_NAME': JSON.stringify(process.env.VITEST ? '' : name),
    'import.meta.env.VITE_DEMO_ROBOT': JSON.stringify(demo && command === 'serve' ? '1' : ''),
  },
  resolve: {
    alias: [
      { find: /^@pelmora\/(.+)$/, replacement: here('./packages/$1/index.ts') },
      // The block library's own entry to its English texts would bring all their names a second time.
      ...(command === 'build'
        ? [
            { find: /^blockly\/msg\/en$/, replacement: here('./node_modules/blockly/msg/en.js') },
            // The JavaScript interpreter names this module of Node, and in a page never asks for it.
            { find: /^vm$/, replacement: 'data:text/javascript,' },
          ]
        : []),
    ],
  },
  // Browsers read data from a string much faster than from a program.
  json: { namedExports: false, stringify: true },
  plugins: [
    react(),
    onlyOwnLine,
    firstFiles(line),
    listModules,
    compileLibraryAtOnce,
    openSoundLate,
    styleFieldsOnce,
    lateFiles,
    markWholeFiles,
    narrowScripts,
    lightCodeEditor,
    pythonFiles(line),
    simulatorPage(line),
    contentPolicy,
  ],
  server: { fs: { allow: [here('.')] } },
  worker: { format: 'es', plugins: () => [keepExports], rolldownOptions: { checks } },
  build: {
    outDir: here(`./dist/${name}`),
    emptyOutDir: true,
    // The oldest browsers that README names.
    target: ['chrome109', 'firefox115', 'safari16'],
    chunkSizeWarningLimit: 4500,
    modulePreload: {
      resolveDependencies(file, needed, { hostType }) {
        // What the start's own files need of others is there before them, save for their styles.
        const others = /\/(program|panels)-/.test(file)
          ? needed.filter((each) => each.endsWith('.css'))
          : needed;
        return hostType === 'js' ? [...new Set([file, ...others])] : others;
      },
    },
    rolldownOptions: {
      checks,
    },
  },
  test: {
    root: here('.'),
    include: ['src/**/*.test.{ts,tsx}', 'packages/**/*.test.ts', 'tests/**/*.test.ts'],
    environment: 'node',
    env: { VITE_PRODUCT_LINE: line },
    setupFiles: [here('./tests/setup.ts')],
    sequence,
    // What the program logs while a test passes is the program's own business.
    silent: 'passed-only',
    // No test's process lives long enough for faster code, or for a second reading of the old one.
    execArgv: ['--liftoff-only', '--no-enable-lazy-source-positions', '--single-threaded-gc'],
    // These end what hangs. How long loading and compiling take is the computer's business.
    testTimeout: 600_000,
    hookTimeout: 600_000,
    // A test's clock. What happens at one moment, as Python's turns do, goes on by setImmediate.
    fakeTimers: {
      toFake: [
        ...(['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] as const),
        ...(['requestAnimationFrame', 'cancelAnimationFrame'] as const),
      ],
    },
    restoreMocks: true,
    unstubEnvs: true,
    unstubGlobals: true,
  },
}));
