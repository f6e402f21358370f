/**
 * Serves the built lines on a port, each under its name, to the browser tests. It does no more for them than the plainest of web
 * servers: what breaks here breaks in a school. A line is built when it is first asked for, unless LINES_ARE_BUILT says that all
 * of them just were.
 */
import { createReadStream, existsSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join } from 'node:path';
import { policyOf } from './contentPolicy.mjs';
import { buildLine, contentTypes, isKnown, lines, testServices } from './lines.mjs';
import { installPackages, root } from './prepare.mjs';

await installPackages();
const builds = new Map(process.env.LINES_ARE_BUILT ? lines.map((line) => [line, Promise.resolve()]) : []);

createServer(async (request, response) => {
  const { pathname } = new URL(request.url, 'http://localhost');
  // Some servers take a page's ending from its address, and drop what follows it.
  if (pathname.endsWith('.html'))
    return response.writeHead(301, { location: pathname.replace(/(index)?\.html$/, '') }).end();
  const [, line, ...path] = pathname.split('/');
  if (!isKnown(line)) return response.writeHead(404).end();
  if (!builds.has(line))
    builds.set(
      line,
      buildLine(line, testServices).then((warnings) => process.stderr.write(warnings)),
    );
  try {
    await builds.get(line);
  } catch (error) {
    return response.writeHead(500).end(error.message);
  }
  const folder = join(root, 'dist', line);
  const asked = join(folder, decodeURI(path.join('/')) || 'index.html');
  const file = !extname(asked) ? `${asked}.html` : asked;
  if (!file.startsWith(folder) || !existsSync(file)) return response.writeHead(404).end();
  response.writeHead(200, {
    'content-type': contentTypes[extname(file)] ?? 'application/octet-stream',
    ...policyOf(folder),
  });
  createReadStream(file)
    .on('error', () => response.destroy())
    .pipe(response);
}).listen(Number(process.argv[2]) || 4173, 'localhost');
