/** Brings a fresh machine to the point where the project's tools run: its packages, a Chromium and a C++ compiler. */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { setTimeout } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
const shell = process.platform === 'win32';
const inTerminal = { cwd: root, stdio: 'inherit', shell };

/** Runs a command with the terminal's own output and ends this process with its exit code if it fails. */
export function run(command, args, options = {}) {
  const result = spawnSync(command, args, { ...inTerminal, ...options });
  if (result.status !== 0) process.exit(result.status ?? 1);
}

/** The same, while this process goes on with something else. The command ends with it at the latest. */
export async function runBeside(command, args) {
  const child = spawn(command, args, inTerminal);
  process.once('exit', () => child.kill());
  const [status] = await once(child, 'exit');
  if (status !== 0) process.exit(status ?? 1);
}

/** A tool that came with the packages, by name. */
export const tool = (name) => `${root}node_modules/.bin/${name}${shell ? '.cmd' : ''}`;

const readText = (path) => (existsSync(path) ? readFileSync(path, 'utf8') : '');

/** What the tools work with, and what all packages ask for. */
const oldestNode = '20.19';
const wantedNode = '22.13';
const isOlderThan = (version) => process.versions.node.localeCompare(version, 'en', { numeric: true }) < 0;

/** Ends with a plain word where the tools would fail with a strange one. */
function checkNode() {
  if (!isOlderThan(oldestNode)) return;
  console.error(`This needs Node.js ${wantedNode} or newer; here is ${process.versions.node}.`);
  process.exit(1);
}

const isRunning = (pid) => {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

/** Two commands that install at the same time would destroy each other's files: the later one waits its turn. */
async function takeTurn(turn) {
  for (let isTold = false; ; ) {
    try {
      writeFileSync(turn, `${process.pid}`, { flag: 'wx' });
      return;
    } catch (error) {
      if (error.code !== 'EEXIST') throw error;
    }
    if (!isRunning(Number(readText(turn)))) {
      // Whoever was interrupted has left its sign behind.
      rmSync(turn, { force: true });
      continue;
    }
    if (!isTold) console.log(`Waiting for another command to install the packages, as ${turn} says ...`);
    isTold = true;
    await setTimeout(300);
  }
}

/** Installs the packages that the lock file names, unless this very lock file was installed before. */
export async function installPackages() {
  checkNode();
  // On computers that also serve pages it says "production", and the development server would take its own files for a build's.
  delete process.env.NODE_ENV;
  const lock = readText(`${root}package-lock.json`);
  const stamp = `${root}node_modules/.installed-lock.json`;
  if (readText(stamp) === lock) return;
  const turn = `${root}.installing`;
  await takeTurn(turn);
  if (readText(stamp) !== lock) {
    console.log('Installing packages ...');
    const npm = spawn(
      'npm',
      ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'],
      inTerminal,
    );
    // It goes on when only this process is ended.
    writeFileSync(turn, `${npm.pid}`);
    const [status] = await once(npm, 'exit');
    // Without a network, some versions of npm give up half-way and still report success. This file is written last.
    if (status !== 0 || !existsSync(`${root}node_modules/.package-lock.json`)) {
      rmSync(turn);
      console.error(
        'The packages could not be installed. This needs the internet: see whether it is there, and try again.',
      );
      process.exit(status || 1);
    }
    if (isOlderThan(wantedNode))
      console.log(
        `Node.js ${process.versions.node} will do, but some packages ask for ${wantedNode} or newer.`,
      );
    writeFileSync(stamp, lock);
  }
  rmSync(turn);
}

/** Ends with what was said, or where it is data that cannot be read, with the file and the line: only the linter names these. */
export function endWith(error) {
  const options = ['--only=suspicious/noDuplicateObjectKeys', '--diagnostic-level=error', 'webapp', 'src'];
  const { status } = spawnSync(tool('biome'), ['lint', ...options], inTerminal);
  if (status === 0) console.error(error.stderr || error);
  process.exit(1);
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

let hasPackageLists = false;

/** Installs from the system's packages, where this user may do that. */
function installFromSystem(what, packages) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return;
  console.log(`Installing ${what} from the system packages ...`);
  const options = {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  };
  if (!hasPackageLists) spawnSync('apt-get', ['update', '-qq'], options);
  hasPackageLists = true;
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options);
}

/** Finds Chromium, or installs it. */
export function ensureChromium() {
  if (!findChromium()) installFromSystem('Chromium', ['chromium', 'fonts-dejavu-core']);
  const found = findChromium();
  if (found) return found;
  console.error(
    'The browser tests need Chromium or Chrome. Install one, or set CHROMIUM_PATH to its full path.',
  );
  process.exit(1);
}

const lightChromium = '/usr/bin/chromium-headless-shell';

/** Chromium without a window of its own takes a third less of the processor. Where the system has none, the whole one does. */
export const findLightChromium = () =>
  !process.env.CHROMIUM_PATH && existsSync(lightChromium) ? lightChromium : findChromium();

/** Installs it where it is wanted and the system has it. */
export function tryLightChromium() {
  if (process.env.CHROMIUM_PATH || existsSync(lightChromium)) return;
  installFromSystem('a light Chromium', ['chromium-headless-shell']);
}

const hasCompiler = () => spawnSync('g++', ['--version']).status === 0;

/** Finds g++, which judges the generated C++, or installs it. */
export function ensureCompiler() {
  if (!hasCompiler()) installFromSystem('g++', ['g++']);
  if (hasCompiler()) return;
  console.error('The tests of generated C++ need g++. Install it, so that it is on the PATH.');
  process.exit(1);
}

/** Computers with Windows 7 and 8 stay at Chrome 109. */
export const oldChromium = `${root}.cache/chromium-109`;

/** Where Debian has it. Few people have that folder on their PATH. */
export const nginx = '/usr/sbin/nginx';

/** Installs what a few tests want, where the system has it as a package. */
export function ensureOthers() {
  const isThere = (name) => existsSync(name) || spawnSync('which', [name]).status === 0;
  const ensure = (what, packages, ...names) => {
    if (!names.every(isThere)) installFromSystem(what, packages);
    if (!names.every(isThere)) console.log(`Missing here, and its few tests are left out: ${what}`);
  };
  const browsers = ['firefox-esr', 'webkit2gtk-driver', 'xvfb'];
  ensure('Firefox and WebKit', browsers, 'firefox-esr', 'WebKitWebDriver', 'Xvfb');
  ensure('the WebKit of Safari 16.0', ['cog', 'wpewebkit-driver'], 'cog', 'WPEWebDriver');
  ensure('nginx', ['nginx', 'openssl'], nginx, 'openssl');
}
