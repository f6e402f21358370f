/** Joins the simulator window to projects and to the main window. */
import { type AppStateRecord, appState } from '../../AppInfo';
import { simulatorPort } from '../../controls/simulator';
import { setSceneSource } from '../../GA/ResearchEvents';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { followPlayground, promptPlaygroundSelection } from '../../Playgrounds/currentPlayground';
import { answerPlaygroundRequests } from '../../Playgrounds/playgroundRequests';
import { simWindowController } from '../../SimWindow/SimWindowController';
import { targetIsPlaygrounds } from '../../targetPlatform';
import { addLineTools } from '../topMenu/lineTools';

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

/** A report does not wait longer for the simulator window, in milliseconds. */
const answerLimit = 2000;

async function getDiagnostics(): Promise<Record<string, unknown>> {
  const simulator = simWindowController;
  const asked = [
    simulator.getWorldErrorLogsAsString(),
    simulator.getLastWorldAccessError(),
    simulator.getIFrameHistoryLogger(),
  ];
  const [engineLog, accessError, log] = await Promise.all(
    asked.map((answer) => Promise.race([answer, waitms(answerLimit)])),
  );
  return { playground: simulator.getSceneName(), address: location.pathname, engineLog, accessError, log };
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
    getDiagnostics,
  });
  setSceneSource(getSceneName);
  simWindowController.listen();
  followPlayground();
  answerPlaygroundRequests();
  i18n.on('languageChanged', (language) =>
    simWindowController.sendMessageToSim({ command: 'SetLanguage', language }),
  );
  if (!targetIsPlaygrounds) offerTargets();
}
