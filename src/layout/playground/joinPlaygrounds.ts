/** Joins the simulator window to projects and to the main window. */
import { type AppStateRecord, appState, isVirtualMode } from '../../AppInfo';
import { onContrastChange } from '../../BlockEditor/Core/themeChoice';
import { asideStore, sayAside } from '../../controls/aside';
import { simulatorPort } from '../../controls/simulator';
import { setSceneSource } from '../../GA/ResearchEvents';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import {
  followPlayground,
  forgetPlaygroundSelection,
  promptPlaygroundSelection,
} from '../../Playgrounds/currentPlayground';
import { answerPlaygroundRequests } from '../../Playgrounds/playgroundRequests';
import { askForTeam, sendsScores } from '../../Playgrounds/team';
import { simWindowController } from '../../SimWindow/SimWindowController';
import { newcomerStore } from '../toolbar/newcomer';
import { pressStop } from '../toolbar/runs';
import { addLineTools } from '../topMenu/lineTools';
import { wayTo } from './otherRobot';

const targets: AppStateRecord['targetMode'][] = ['Physical', 'Virtual'];

/** A controller's project is for its real robot, or for the one in a playground. */
const offerTargets = () =>
  addLineTools({
    key: () => appState.getAppState().targetMode,
    options: () => [
      {
        id: 'tools_target',
        label: i18n.t('simulator.target'),
        icon: 'playground',
        submenu: targets.map((targetMode) => ({
          id: `tools_target_${targetMode}`,
          label: i18n.t(`simulator.target.${targetMode}`),
          rule: false,
          isSelected: appState.getAppState().targetMode === targetMode,
          callback: () => void appState.setAppState({ targetMode }),
        })),
      },
    ],
  });

/**
 * In a virtual robot's project the button that finds a real one is not there. Who has one on the desk reads the way to it; newcomers
 * do so among their hints.
 */
function tellOfRealRobot(): void {
  const [arrival] = performance.getEntriesByType('navigation');
  // Who loads the page again has read it.
  let wasVirtual = (arrival as PerformanceNavigationTiming | undefined)?.type === 'reload';
  let takeBack = () => {};
  const followChoice = () => {
    if (isVirtualMode()) return;
    wasVirtual = false;
    takeBack();
  };
  GlobalEventSystem.on('ProjectManager.ProjectLoad', () => {
    const isNews = isVirtualMode() && !wasVirtual && !newcomerStore.get().isNew;
    wasVirtual = isVirtualMode();
    // What may stand there already is about lost work.
    if (isNews && !asideStore.get().message)
      takeBack = sayAside(i18n.t('hint.playground', wayTo('Physical')));
    // Not before: until the first project is there, nobody has chosen.
    appState.registerEventListener(followChoice);
  });
}

/** A team can sign out wherever it is, and sign in where its scores count. */
const offerTeam = () =>
  addLineTools({
    key: () => `${sendsScores()} ${simWindowController.getCurrentTeam()}`,
    options() {
      const team = simWindowController.getCurrentTeam();
      const row = { id: 'tools_team', icon: 'playground' } as const;
      if (team) {
        const callback = () => simWindowController.setCurrentTeam(undefined);
        return [{ ...row, label: i18n.t('simulator.team.signOut', { team }), callback }];
      }
      return sendsScores() ? [{ ...row, label: i18n.t('simulator.team.signIn'), callback: askForTeam }] : [];
    },
  });

/** A report does not wait longer for the simulator window, in milliseconds. */
const answerLimit = 2000;
/** In characters. The reports' service takes messages of a few hundred kilobytes. */
const largestScreenshot = 200_000;

async function getDiagnostics(): Promise<Record<string, unknown>> {
  const simulator = simWindowController;
  const asked = [
    simulator.getWorldErrorLogsAsString(),
    simulator.getLastWorldAccessError(),
    simulator.getIFrameHistoryLogger(),
    simulator.getWorldScreenshot(),
  ];
  const [engineLog, accessError, log, screenshot] = await Promise.all(
    asked.map((answer) => Promise.race([answer, waitms(answerLimit)])),
  );
  return {
    playground: simulator.getSceneName(),
    team: simulator.getCurrentTeam(),
    address: location.pathname,
    engineLog,
    accessError,
    log,
    ...(screenshot && screenshot.length <= largestScreenshot && { screenshot }),
  };
}

/** Called once, before the first project. */
export function joinPlaygrounds(): void {
  const { getSceneName, sendMazeData, sendImageData, sendPlaygroundConfig } = simWindowController;
  simulatorPort.connect({
    getSceneName,
    sendMazeData,
    sendImageData,
    sendPlaygroundConfig,
    promptPlaygroundSelection,
    forgetPlaygroundSelection,
    getDiagnostics,
  });
  setSceneSource(getSceneName);
  simWindowController.listen();
  followPlayground();
  answerPlaygroundRequests();
  simWindowController.on('onNotice', ({ kind }) => kind === 'stopPressed' && pressStop());
  const tellLanguage = () =>
    simWindowController.sendMessageToSim({ command: 'SetLanguage', language: i18n.language });
  const tellTheme = () =>
    simWindowController.sendMessageToSim({
      command: 'SetTheme',
      theme: document.documentElement.dataset.theme,
    });
  i18n.on('languageChanged', tellLanguage);
  onContrastChange(tellTheme);
  // Where the browser keeps nothing, the page cannot know them by itself.
  simWindowController.on('onWindowOpen', () => {
    tellLanguage();
    tellTheme();
  });
  if (!currentLine.virtualOnly) {
    offerTargets();
    tellOfRealRobot();
  }
  offerTeam();
}
