/** Finds what the browser tests open, or installs it. `npm test` goes on beside this. */
import { spawnSync } from 'node:child_process';
import { createReadStream, createWriteStream, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import { createBrotliDecompress } from 'node:zlib';
import { ensureChromium, ensureOthers, oldChromium, tryLightChromium } from './prepare.mjs';

/** A package has it, for Linux. It is no dependency: whoever only starts or builds the program would wait for 58 MB. */
async function ensureOldChromium() {
  if (existsSync(oldChromium)) return;
  const folder = `${oldChromium}-${process.pid}`;
  if (process.platform === 'linux' && process.arch === 'x64') {
    console.log('Fetching Chromium 109 ...');
    mkdirSync(folder, { recursive: true });
    const options = [`--prefix=${folder}`, '--ignore-scripts', '--fetch-retries=1', '--silent'];
    spawnSync('npm', ['install', ...options, '@sparticuz/chromium@109.0.6']);
  }
  const packed = `${folder}/node_modules/@sparticuz/chromium/bin/chromium.br`;
  if (existsSync(packed)) {
    const whole = createWriteStream(`${folder}/chromium`, { mode: 0o755 });
    await pipeline(createReadStream(packed), createBrotliDecompress(), whole);
    renameSync(whole.path, oldChromium);
  } else console.log('Missing here, and its few tests are left out: Chromium 109');
  rmSync(folder, { recursive: true, force: true });
}

tryLightChromium();
ensureChromium();
ensureOthers();
await ensureOldChromium();
