/** Builds the simulator page beside the main page, on the lines that have playgrounds. */
import { existsSync } from 'node:fs';
import { build } from 'vite';
import { lateFiles, markWholeFiles } from './lateFiles.mjs';
import { narrowScripts } from './narrowScripts.mjs';

const linesWithPlaygrounds = ['lumora', 'kelda', 'mibo'];
const engineLibraries = ['three', 'three/addons/utils/BufferGeometryUtils.js', '@dimforge/rapier2d-compat'];

/** The engine's files are bundled as workers are, each on its own; three of them are then imported, and need their exports. */
export const keepExports = {
  name: 'keep-exports',
  options: (options) => ({ ...options, preserveEntrySignatures: 'strict' }),
};

/** A build of its own: the main page's files are cut for a quick start, and hold that start too. */
export function simulatorPage(line) {
  const hasPlaygrounds = linesWithPlaygrounds.includes(line);
  let main;
  return {
    name: 'simulator-page',
    // The development server would find these only when a playground opens, and then load all pages anew.
    config: () => ({ optimizeDeps: { include: hasPlaygrounds ? engineLibraries : [] } }),
    configResolved(config) {
      main = config;
    },
    async writeBundle() {
      // The bench builds pages of its own with these settings.
      if (!hasPlaygrounds || !existsSync(`${main.root}/LumoraWindow.html`)) return;
      const { root, base, define, logLevel } = main;
      const { outDir, target, chunkSizeWarningLimit, modulePreload, rolldownOptions } = main.build;
      const { checks } = rolldownOptions;
      await build({
        configFile: false,
        publicDir: false,
        root,
        base,
        define,
        logLevel,
        plugins: [lateFiles, markWholeFiles, narrowScripts],
        resolve: { alias: main.resolve.alias },
        worker: { format: 'es', plugins: () => [keepExports], rolldownOptions: { checks } },
        build: {
          outDir,
          target,
          chunkSizeWarningLimit,
          modulePreload,
          emptyOutDir: false,
          rolldownOptions: {
            input: `${root}/LumoraWindow.html`,
            checks,
            // On a slow line each file of its own waits for its turn.
            output: { codeSplitting: { groups: [{ name: 'simulator', tags: ['$initial'] }] } },
          },
        },
      });
    },
  };
}
