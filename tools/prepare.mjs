/** Brings a fresh machine to the point where the project's tools run: its packages, and a Chromium for browser tests. */
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
const shell = process.platform === 'win32';

/** Runs a command with the terminal's own output and ends this process with its exit code if it fails. */
export function run(command, args, options = {}) {
  const result = spawnSync(command, args, { cwd: root, stdio: 'inherit', shell, ...options });
  if (result.status !== 0) process.exit(result.status ?? 1);
}

/** A tool that came with the packages, by name. */
export const tool = (name) => `${root}node_modules/.bin/${name}${shell ? '.cmd' : ''}`;

/** Installs the packages that the lock file names, unless this very lock file was installed before. */
export function installPackages() {
  const lock = readFileSync(`${root}package-lock.json`, 'utf8');
  const stamp = `${root}node_modules/.installed-lock.json`;
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return;
  console.log('Installing packages ...');
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  writeFileSync(stamp, lock);
}

const browserNames = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];

/** The full path of a Chromium on this machine: the setting CHROMIUM_PATH, else the first one on PATH. */
export function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const locate = process.platform === 'win32' ? 'where' : 'which';
  for (const name of browserNames) {
    const found = spawnSync(locate, [name], { encoding: 'utf8' });
    if (found.status === 0) return found.stdout.split(/\r?\n/)[0];
  }
  const macPath = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';
  return existsSync(macPath) ? macPath : undefined;
}

/** Finds Chromium, or installs it from the system's packages where this user may do that. */
export function ensureChromium() {
  const found = findChromium();
  if (found) return found;
  const mayInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  if (mayInstall) {
    console.log('Installing Chromium from the system packages ...');
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit', env });
    execFileSync(
      'apt-get',
      ['install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-dejavu-core'],
      {
        stdio: ['ignore', 'ignore', 'inherit'],
        env,
      },
    );
    const installed = findChromium();
    if (installed) return installed;
  }
  console.error(
    'The browser tests need Chromium or Chrome. Install one, or set CHROMIUM_PATH to its full path.',
  );
  process.exit(1);
}
