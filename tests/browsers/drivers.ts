/** Firefox and WebKit, which the iPad app shows, through the WebDriver protocol. Each page has a browser of its own. */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import WebSocket from 'ws';

/** What both protocols can do, the newer one of Firefox and the older one of WebKit. */
export interface Driver {
  /** These two do not wait for the page. */
  open(url: string): Promise<unknown>;
  reload(): Promise<unknown>;
  /** The value of an expression that gives a text. */
  read(expression: string): Promise<string>;
  /** Presses of keys and moves of the mouse, as both protocols describe them. */
  act(sources: object[]): Promise<unknown>;
  /** What a person sees, as a PNG. */
  picture(): Promise<Buffer>;
  close(): Promise<void>;
}

const size = { width: 1366, height: 768 };
/** Long enough for a busy machine. */
const startLimit = 30_000;

const isInstalled = (command: string) => spawnSync('which', [command]).status === 0;

/** What a process says first that fits, or an error when it says nothing of the kind. */
async function word(process: ChildProcess, from: Readable, pattern: RegExp): Promise<string> {
  let said = '';
  const heard = (async () => {
    for await (const part of from) {
      said += part;
      const found = pattern.exec(said)?.[1];
      if (found) return found;
    }
    throw new Error(`${process.spawnfile} ended: ${said}`);
  })();
  const late = sleep(startLimit, undefined, { ref: false }).then(() => {
    throw new Error(`${process.spawnfile} did not start: ${said}`);
  });
  return Promise.race([heard, late]);
}

/** Ends what was started as `detached`, with all that it has started itself. */
async function end(started: ChildProcess): Promise<void> {
  if (!started.pid || started.exitCode !== null || started.signalCode !== null) return;
  const ended = once(started, 'exit');
  process.kill(-started.pid, 'SIGKILL');
  await ended;
}

async function startFirefox(): Promise<Driver> {
  const profile = mkdtempSync(join(tmpdir(), 'firefox-'));
  const flags = ['--headless', '--no-remote', '--remote-debugging-port=0', '--profile', profile];
  const browser = spawn('firefox-esr', [...flags, 'about:blank'], {
    detached: true,
    stdio: ['ignore', 'ignore', 'pipe'],
    env: { ...process.env, MOZ_HEADLESS_WIDTH: `${size.width}`, MOZ_HEADLESS_HEIGHT: `${size.height}` },
  });
  const address = await word(browser, browser.stderr, /BiDi listening on (ws:\S+)/);
  const socket = new WebSocket(`${address}/session`);
  await once(socket, 'open');

  const waiting = new Map<number, { resolve(result: never): void; reject(error: Error): void }>();
  socket.on('message', (text) => {
    const { id, type, result, error, message } = JSON.parse(`${text}`);
    const call = waiting.get(id);
    waiting.delete(id);
    if (type === 'error') call?.reject(new Error(`${error}: ${message}`));
    else call?.resolve(result as never);
  });
  socket.on('close', () => {
    for (const { reject } of waiting.values()) reject(new Error('Firefox has gone'));
  });
  let calls = 0;
  const call = <T = unknown>(method: string, params: object = {}) =>
    new Promise<T>((resolve, reject) => {
      waiting.set(++calls, { resolve, reject });
      socket.send(JSON.stringify({ id: calls, method, params }));
    });

  await call('session.new', { capabilities: {} });
  const { contexts } = await call<{ contexts: { context: string }[] }>('browsingContext.getTree');
  const context = contexts[0]?.context;
  await call('browsingContext.setViewport', { context, viewport: size });
  return {
    open: (url) => call('browsingContext.navigate', { context, url, wait: 'none' }),
    reload: () => call('browsingContext.reload', { context, wait: 'none' }),
    async read(expression) {
      const { result, exceptionDetails } = await call<{
        result?: { value: string };
        exceptionDetails?: { text: string };
      }>('script.evaluate', { expression, target: { context }, awaitPromise: true });
      if (!result) throw new Error(exceptionDetails?.text);
      return result.value;
    },
    act: (actions) => call('input.performActions', { context, actions }),
    async picture() {
      const { data } = await call<{ data: string }>('browsingContext.captureScreenshot', { context });
      return Buffer.from(data, 'base64');
    },
    async close() {
      await end(browser);
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

const findWebKit = () =>
  spawnSync('sh', ['-c', 'ls /usr/lib/*/webkit2gtk-4.*/MiniBrowser'], { encoding: 'utf8' }).stdout.split(
    '\n',
  )[0];

const freePort = () =>
  new Promise<number>((resolve) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const address = server.address();
      server.close(() => resolve(typeof address === 'object' && address ? address.port : 0));
    });
  });

const startWebKit = (command: string, capabilities: object) => async (): Promise<Driver> => {
  const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1400x1000x24', '-nolisten', 'tcp'], {
    detached: true,
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const display = await word(screen, screen.stdout, /(\d+)\n/);
  const port = await freePort();
  const driver = spawn(command, [`--port=${port}`], {
    detached: true,
    stdio: 'ignore',
    env: {
      ...process.env,
      DISPLAY: `:${display}`,
      GDK_BACKEND: 'x11',
      // No graphics card, and no settings of the person whose machine this is.
      LIBGL_ALWAYS_SOFTWARE: '1',
      WEBKIT_DISABLE_DMABUF_RENDERER: '1',
      GSETTINGS_BACKEND: 'memory',
      // What Safari 16.0's compiles beside a running page is now and then broken on Linux, and Python does not start.
      ...(command === 'WPEWebDriver' && { JSC_useConcurrentJIT: '0' }),
    },
  });
  const call = async (method: 'GET' | 'POST' | 'DELETE', path: string, body?: object) => {
    const answer = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      signal: AbortSignal.timeout(startLimit),
      ...(body && { body: JSON.stringify(body) }),
    });
    const { value } = await answer.json();
    if (!answer.ok) throw new Error(`${value.error}: ${value.message}`);
    return value;
  };
  const patience = Date.now() + startLimit;
  while (!(await call('GET', '/status').catch(() => null))) {
    if (Date.now() > patience) throw new Error(`${command} did not start`);
    await sleep(50);
  }
  const { sessionId } = await call('POST', '/session', { capabilities: { alwaysMatch: capabilities } });
  const session = `/session/${sessionId}`;
  await call('POST', `${session}/window/rect`, size);
  return {
    open: (url) => call('POST', `${session}/url`, { url }),
    reload: () => call('POST', `${session}/refresh`, {}),
    read: (expression) =>
      call('POST', `${session}/execute/sync`, { script: `return ${expression}`, args: [] }),
    act: (actions) => call('POST', `${session}/actions`, { actions }),
    async picture() {
      // It takes one when the page is drawn the next time, so something has to change.
      const script = `setInterval(() => { document.body.style.outline = Date.now() % 2 ? '' : '0 solid' }, 20)`;
      await call('POST', `${session}/execute/sync`, { script, args: [] });
      return Buffer.from(await call('GET', `${session}/screenshot`), 'base64');
    },
    async close() {
      await end(driver);
      await end(screen);
    },
  };
};

/** Safari 16.0 has what this WebKit has. */
const hasOldWebKit = () =>
  isInstalled('WPEWebDriver') &&
  spawnSync('cog', ['--version'], { encoding: 'utf8' }).stdout?.includes('WebKit 2.38');

export type BrowserName = 'Firefox' | 'WebKit' | 'Safari 16.0';

/** How each browser is started, for those that this system has. */
export const otherBrowsers: Record<BrowserName, (() => Promise<Driver>) | undefined> = {
  Firefox: isInstalled('firefox-esr') ? startFirefox : undefined,
  WebKit:
    isInstalled('WebKitWebDriver') && isInstalled('Xvfb') && findWebKit()
      ? startWebKit('WebKitWebDriver', {
          'webkitgtk:browserOptions': { binary: findWebKit(), args: ['--automation'] },
          pageLoadStrategy: 'none',
        })
      : undefined,
  'Safari 16.0': hasOldWebKit()
    ? startWebKit('WPEWebDriver', {
        'wpe:browserOptions': { binary: 'cog', args: ['--automation', '--platform=headless'] },
        // It shows an error in the place of a page that makes way before it is whole.
        pageLoadStrategy: 'normal',
      })
    : undefined,
};
