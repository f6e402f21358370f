/** The main page: its styles, the deployment's settings and the language first, then the program. */
import './styles/index.css';
import { startLanguage } from '../src/i18n';
import { start } from '../src/index';
import { applySettings } from '../src/settings';

async function readSettings(): Promise<void> {
  try {
    const response = await fetch('./settings.json');
    const isJson = response.headers.get('content-type')?.includes('json');
    if (response.ok && isJson) applySettings(await response.json());
  } catch {
    // Without settings the program works on its own: no service is asked for anything.
  }
}

async function startPage(): Promise<void> {
  if (import.meta.env.VITE_DEMO_ROBOT) await import('../tests/robots/demo');
  await Promise.all([readSettings(), startLanguage()]);
  await start();
}

void startPage();
