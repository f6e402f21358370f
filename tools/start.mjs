/** Serves the main page on localhost: `npm start`, or `npm run demo` with a demo robot. PORT and PRODUCT_LINE are settings. */
import { chosenLine } from './lines.mjs';
import { installPackages, root } from './prepare.mjs';

const line = chosenLine();
await installPackages();
const demo = process.argv.includes('--demo');
if (demo) process.env.PELMORA_DEMO = '1';

const { createServer } = await import('vite');
const server = await createServer({
  configFile: `${root}vite.config.ts`,
  server: { port: Number(process.env.PORT) || 5173, host: 'localhost' },
});
await server.listen();
// The lines that take C++ get the stand-in for the compile service, at the page's own address.
if (demo && ['kelda', 'torra', 'mibo'].includes(line)) {
  const { serveCompiles } = await server.ssrLoadModule(`${root}tests/services/compileService.ts`);
  serveCompiles(server.httpServer, () => new URL(server.resolvedUrls.local[0]).origin);
}
console.log(`Pelmora for ${line}${demo ? ' with a demo robot' : ''}: ${server.resolvedUrls?.local[0]}`);
