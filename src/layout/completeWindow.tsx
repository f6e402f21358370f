import type { ComponentType } from 'react';
import { I18nProvider } from 'react-aria-components/I18nProvider';
import { startSpeech } from '../Accessibility/OrvaneSpeechSynthesis';
import { appState } from '../AppInfo';
import { saveConsolePort } from '../controls/console';
import { startHelp } from '../HelpSystem/HelpSystemManager';
import { waitms } from '../helpers';
import { i18n } from '../i18n';
import { loadOnce } from '../lateFiles';
import { robotFor } from '../lines';
import { loadAhead } from '../loadAhead';
import { useAppState } from '../useAppState';
import { Beside } from './Beside';
import { ConsoleDock } from './ConsoleDock';
import { saveConsole } from './console/transcript';
import { LoadedView } from './LoadedView';
import { laterParts } from './laterParts';
import { takeDropsOnMonitor } from './monitor/dropOnMonitor';
import { NextStepHint } from './NextStepHint';
import { Overlays } from './Overlays';
import { PaletteButton } from './PaletteButton';
import { TopMenu } from './TopMenu';
import { windowPartsStore } from './windowParts';

/** Menus and pop-ups sort, format and open as the page's language has it. */
const localized =
  <Props extends object>(Part: ComponentType<Props>) =>
  (props: Props) => (
    <I18nProvider locale={i18n.language}>
      <Part {...props} />
    </I18nProvider>
  );

function RobotPanels() {
  const { panels } = robotFor(useAppState());
  return (
    <>
      <LoadedView view={panels.robot} />
      <LoadedView view={panels.toolbar} />
    </>
  );
}

/** Puts the parts around the program into the window. What of the robot has come with them is drawn at once, too. */
export async function completeWindow(): Promise<void> {
  const { panels } = robotFor(appState.getAppState());
  // Whoever draws them says what is missing.
  for (const view of [panels.robot, panels.toolbar]) if (view) loadOnce(view)().catch(() => {});
  await waitms(0);
  void loadAhead(laterParts);
  startHelp();
  startSpeech();
  takeDropsOnMonitor();
  saveConsolePort.connect(saveConsole);
  windowPartsStore.set({
    TopMenu: localized(TopMenu),
    RobotPanels: localized(RobotPanels),
    NextStepHint,
    PaletteButton,
    ConsoleDock,
    Beside: localized(Beside),
    Overlays: localized(Overlays),
  });
}
