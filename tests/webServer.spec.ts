/** The page behind the web server that most schools have: as Debian sets it up, with what the README adds. */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { nginx } from '../tools/prepare.mjs';
import { controllerOnDesk } from './controllers/page';
import { consoleText, openProject, runsPrograms } from './roads/controllerPeople';
import { press } from './roads/people';
import { serveCompiles } from './services/compileService';
import { expect, openLine, type Peer, patient, test, visitWith } from './visit';

const lines = ['lumora', 'kelda'] as const;

/**
 * Port 0 lets the system choose a free port. Its number can be read only after 'listening', since
 * address() answers null before that.
 */
async function listen(server: Server): Promise<number> {
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/**
 * nginx needs its port in its configuration before it starts, so a server is opened just to learn
 * a free number, and has closed by the time this answers.
 */
async function findPort(): Promise<number> {
  const server = createServer();
  const port = await listen(server);
  await new Promise((closed) => server.close(closed));
  return port;
}

const site = '/etc/nginx/sites-available/default';

/** Many schools have these for their other pages. */
const ownRules = `add_header X-Frame-Options DENY always;
location ~* \\.(js|css|png)$ { expires 30d; }`;

/** Debian's own files, with places that anybody may write to. */
function setUp(folder: string, port: number): string {
  const readme = readFileSync('README.md', 'utf8');
  // Takes the first line of the README that is indented by four spaces and begins with `location`,
  // without the indent, so the test runs the very advice that readers get. Without a match,
  // nothing is added for the lines.
  const advised = /^ {4}(location .+)$/m.exec(readme)?.[1] ?? '';
  const kept = ['client_body', 'proxy', 'fastcgi', 'uwsgi', 'scgi'].map(
    (each) => `${each}_temp_path ${folder}/${each};`,
  );
  // A path such as `/run/nginx.pid` becomes `nginx.pid` in the folder, and
  // `/var/log/nginx/access.log` becomes `access.log` there. Started by root, the workers stay root
  // and can read the built files wherever these lie; otherwise the user line goes, as only root
  // can switch users.
  const main = readFileSync('/etc/nginx/nginx.conf', 'utf8')
    .replace('user www-data;', process.getuid?.() === 0 ? 'user root;' : '')
    .replace('http {', ['http {', ...kept].join('\n'))
    .replaceAll(/\/(run|var\/log\/nginx)\//g, `${folder}/`)
    .replace('/etc/nginx/sites-enabled/*', `${folder}/site`);
  // The IPv4 line turns into TLS on the found port, with certificate paths that nginx looks up
  // beside its configuration. The IPv6 line gives its place to the rules: the advice is written
  // for kelda, and each line gets a copy with its own name put in.
  const school = readFileSync(site, 'utf8')
    .replace(/listen 80 .*/, `listen ${port} ssl; ssl_certificate cert.pem; ssl_certificate_key key.pem;`)
    .replace(
      /listen \[::\]:80 .*/,
      [ownRules, ...lines.map((line) => advised.replaceAll('kelda', line))].join('\n'),
    )
    .replaceAll('/var/www/html', resolve('dist'));
  writeFileSync(`${folder}/site`, school);
  writeFileSync(`${folder}/nginx.conf`, main);
  return `${folder}/nginx.conf`;
}

test('behind an ordinary nginx Lumora drives, and Kelda has its C++ compiled by a service elsewhere', async ({
  page: ahead,
  browser,
}) => {
  test.skip(![nginx, site].every(existsSync), "Debian's nginx is missing here");
  test.slow();
  // The tests' own server builds the lines.
  for (const line of lines) await openLine(ahead, line);

  const folder = test.info().outputPath('nginx');
  const port = await findPort();
  const baseURL = `https://localhost:${port}`;
  mkdirSync(folder);
  const request = 'req -x509 -newkey rsa:2048 -nodes -subj /CN=localhost -keyout key.pem -out cert.pem';
  execFileSync('openssl', request.split(' '), { cwd: folder, stdio: 'ignore' });
  // `daemon off;` keeps nginx in the process started here, so that the kill at the end reaches it.
  // Arguments are evaluated first, so setUp has written both files before nginx starts.
  const server = spawn(nginx, ['-c', setUp(folder, port), '-g', 'daemon off;'], { stdio: 'inherit' });
  const service = createServer({
    key: readFileSync(`${folder}/key.pem`),
    cert: readFileSync(`${folder}/cert.pem`),
  });
  serveCompiles(service, () => baseURL);
  const compilerService = `https://127.0.0.1:${await listen(service)}/compile`;
  // The page's request for settings.json is answered here, which points it to a compile service on
  // another origin, with the port just chosen.
  const compiler: Peer = (page) =>
    page.route('**/settings.json', (route) => route.fulfill({ json: { compilerService } }));

  const complaints: string[] = [];
  const page = await browser.newPage({ baseURL, ignoreHTTPSErrors: true });
  page.on('pageerror', (error) => complaints.push(error.message));
  page.on('console', (message) => {
    // A computer without a graphics card draws slowly, and its browser says so.
    const isOfGraphics = message.text().startsWith('[.WebGL');
    if (['error', 'warning'].includes(message.type()) && !isOfGraphics) complaints.push(message.text());
  });
  // Strangers' programs run in a script's own page.
  page.on('response', (response) => {
    const isGuarded = response.headers()['content-security-policy'] !== undefined;
    if (response.url().endsWith('.js') && !isGuarded) complaints.push(response.url());
  });
  try {
    await visitWith(page, { line: 'lumora' });
    await openProject(page, 'lumora', 'python', {
      textContent: 'drivetrain.drive_for(FORWARD, 100, MM)\nprint(location.position(Y, MM))\n',
    });
    await press(page, 'Start');
    await patient(consoleText(page)).toContainText('100');

    await visitWith(page, {
      line: 'kelda',
      peers: [controllerOnDesk({ granted: true }), runsPrograms(), compiler],
    });
    await openProject(page, 'kelda', 'cpp', {});
    await press(page, 'Download');
    await expect(consoleText(page)).toContainText('the C++ program "Claw"');
    // Checked last, so that it covers both visits: page errors, console warnings and errors, and
    // scripts that came without a content-security-policy header.
    expect(complaints).toEqual([]);
  } finally {
    service.close();
    server.kill();
    await page.close();
  }
});
