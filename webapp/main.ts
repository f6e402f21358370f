/** The main page: its styles and language, then the program. */
import './styles/index.css';
import { whyMissing } from '@pelmora/basics';
import { lastProject } from '../src/FileSys/LastProject';
import { startLanguage } from '../src/i18n';
import { insistOnPictures } from '../src/lateFiles';
import { insistOnFonts } from '../src/lateFonts';
import { startSettings } from '../src/lateSettings';
import { showNotLoaded } from '../src/layout/NotLoaded';
import { followSeenWindow } from '../src/layout/seenWindow';
import { startTheme } from '../src/layout/windowTheme';
import { getLogger } from '../src/logger';

async function start(): Promise<void> {
  startTheme();
  followSeenWindow();
  insistOnFonts();
  insistOnPictures();
  if (import.meta.env.VITE_DEMO_ROBOT && (await import('../tests/demos/desk')).showDesk()) return;
  // The browser takes a moment to answer. Whoever opens the project hears of a failure.
  lastProject.claim().catch(() => {});
  await Promise.all([startSettings(), startLanguage()]);
  if (import.meta.env.VITE_DEMO_ROBOT) await import(`../tests/demos/${import.meta.env.VITE_PRODUCT_LINE}.ts`);
  const { startProgram } = await import('../src/index');
  await startProgram();
}

start().catch((error: unknown) => {
  getLogger('main').error('the program could not start:', error);
  showNotLoaded();
  // An old page came out of the browser's store. Nobody has worked on it yet.
  void whyMissing().then((reason) => reason === 'newVersion' && location.reload());
});
