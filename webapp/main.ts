/** The main page: its styles and language, then the blocks with their palette, then the rest of the program. */
import './styles/index.css';
import { hasBlocks } from '../src/BlockEditor/blockSet';
import { startLanguage } from '../src/i18n';
import { showFirstScreen, showNotLoaded } from '../src/layout/firstScreen';
import { getLogger } from '../src/logger';
import { applySettings } from '../src/settings';

/** The program does not wait longer for its settings, in milliseconds. */
const settingsLimit = 10_000;

async function readSettings(): Promise<void> {
  try {
    const response = await fetch('./settings.json', { signal: AbortSignal.timeout(settingsLimit) });
    const isJson = response.headers.get('content-type')?.includes('json');
    if (response.ok && isJson) applySettings(await response.json());
  } catch {
    // Without settings the program works on its own: no service is asked for anything.
  }
}

/** Begins to fetch the program's own file, which the build names on the page, while the first screen is drawn. */
function fetchProgram(): void {
  const link = document.querySelector<HTMLLinkElement>('link[rel="next"]');
  if (link) link.rel = 'modulepreload';
}

async function start(): Promise<void> {
  fetchProgram();
  const settingsRead = readSettings();
  await startLanguage();
  await showFirstScreen();
  // The other lines' page only says that there is nothing to do yet.
  if (!hasBlocks) return;
  if (import.meta.env.VITE_DEMO_ROBOT) await import('../tests/robots/demo');
  await settingsRead;
  await import('../src/index');
}

start().catch((error: unknown) => {
  getLogger('main').error('the program could not start:', error);
  showNotLoaded();
});
