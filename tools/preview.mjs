/** Builds the chosen line and serves the built files on a port, as the browser tests want them. */
import { installPackages, root } from './prepare.mjs';

await installPackages();
const port = Number(process.argv[2]) || 4173;
const { build, preview } = await import('vite');
const configFile = `${root}vite.config.ts`;
const outDir = `${root}dist/test-${port}`;
await build({ configFile, logLevel: 'warn', build: { outDir } });
await preview({ configFile, build: { outDir }, preview: { port, strictPort: true, host: 'localhost' } });
