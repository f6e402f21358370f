/** The simulator page: its styles, settings and language, then the playground. */
import './styles/theme.css';
import './styles/base.css';
import { startLanguage } from '../src/i18n';
import { startSettings } from '../src/lateSettings';
import { startTheme } from '../src/layout/windowTheme';
import { getLogger } from '../src/logger';
import { giveUp, startSimulatorWindow } from '../src/SimWindow/page/start';

async function start(): Promise<void> {
  startTheme();
  // The floor's words are painted once, in the page's font.
  const comforts = Promise.allSettled([startSettings(), document.fonts.load('800 1em Nunito')]);
  await startLanguage();
  await comforts;
  startSimulatorWindow(document.getElementById('app') as HTMLElement);
}

start().catch((error: unknown) => {
  getLogger('LumoraWindow').error('the playground could not start:', error);
  giveUp();
});
