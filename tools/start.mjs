/**
 * Serves the page on localhost, with a demo robot beside it: `npm start`. A line is an argument, and `--real` leaves the demo
 * robot out: `npm start -- kelda --real`. PORT is a setting.
 */
import { chosenLine } from './lines.mjs';
import { endWith, installPackages, root } from './prepare.mjs';

const isReal = process.argv.includes('--real');
process.env.PRODUCT_LINE =
  process.argv.slice(2).find((word) => word !== '--real') ?? process.env.PRODUCT_LINE ?? '';
const line = chosenLine();
await installPackages();
if (!isReal) process.env.PELMORA_DEMO = '1';

/** The stand-in for the compile service, at the page's own address. Vite asks for it again whenever it restarts. */
const compileService = {
  name: 'compile-service',
  async configureServer(server) {
    const { serveCompiles } = await server.ssrLoadModule(`${root}tests/services/compileService.ts`);
    serveCompiles(server.httpServer, () => new URL(server.resolvedUrls.local[0]).origin);
  },
};

const { createServer } = await import('vite');
const server = await createServer({
  configFile: `${root}vite.config.ts`,
  plugins: !isReal && ['kelda', 'torra', 'mibo'].includes(line) ? [compileService] : [],
  server: { port: Number(process.env.PORT) || 5173, host: 'localhost' },
});
await server.listen().catch(endWith);
const beside = isReal ? '' : line === 'lumora' ? ', with its virtual robots' : ', with a demo robot';
console.log(`Pelmora for ${line}${beside}: ${server.resolvedUrls?.local[0]}`);
