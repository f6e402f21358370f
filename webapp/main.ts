/** The main page: its styles and language, then the empty window, then the program that fills it. */
import './styles/index.css';
import { lineHasBlocks } from '../src/BlockEditor/lineHasBlocks';
import { lastProject } from '../src/FileSys/LastProject';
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

async function start(): Promise<void> {
  const settingsRead = readSettings();
  await startLanguage();
  showFirstScreen();
  // The other lines' page only says that there is nothing to do yet.
  if (!lineHasBlocks) return;
  // The browser takes a moment to answer. Whoever opens the project hears of a failure.
  lastProject.claim().catch(() => {});
  if (import.meta.env.VITE_DEMO_ROBOT) await import('../tests/robots/demo');
  await settingsRead;
  const { windowShown } = await import('../src/index');
  await windowShown;
}

start().catch((error: unknown) => {
  getLogger('main').error('the program could not start:', error);
  showNotLoaded();
});
