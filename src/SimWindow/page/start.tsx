/** The simulator window: one scene for the life of the page, whose window is named after it. */
import { startComposing, startPresses } from '@pelmora/basics';
import { createRoot } from 'react-dom/client';
import { i18n } from '../../i18n';
import { matches, stopKeys } from '../../keyCombinations';
import { isSafari } from '../../platformInfo';
import { isFrom, ownOrigin, type SimNotice } from '../messages';
import { GlobalSimEventSystem as bus } from './bus';
import { LumoraWorldContainer } from './LumoraWorldContainer';
import { SimPythonInterpreterController } from './SimInterpreterController';
import { SimWorld } from './SimWorld';
import { connect } from './wiring';
import './simulator.css';

const SimulatorWrapper = (props: Parameters<typeof LumoraWorldContainer>[0]) => (
  <main
    id="simulation_wrapper"
    className="flex_column noselect"
    style={isSafari ? { height: '100%' } : undefined}
  >
    <LumoraWorldContainer {...props} />
  </main>
);

const mainWindow: Window | null = window.parent === window ? window.opener : window.parent;
const tell = (notice: SimNotice) => mainWindow?.postMessage(notice, ownOrigin);

/** A part of the page is missing. The main window has the words for it. */
export const giveUp = (): void => tell({ kind: 'worldFailed' });

export function startSimulatorWindow(root: HTMLElement): void {
  // Some servers drop what follows the page's own address.
  const sceneName = window.name;
  const simPythonInterpreterController = new SimPythonInterpreterController({
    comesAfter: SimWorld.hasFetched,
  });
  const host = simPythonInterpreterController;
  const { receive, onWindowBeforeUnload } = connect(sceneName, host, tell);
  if (sceneName) document.title = i18n.t(`playground.${sceneName}`);

  addEventListener('message', (event) => isFrom(event, mainWindow) && receive(event.data));
  // Unlike "beforeunload", this also comes on tablets, and to a frame that is taken away.
  addEventListener('pagehide', onWindowBeforeUnload);
  addEventListener('resize', () => bus.fireEvent('Window.resize'));
  addEventListener('keydown', (event) => matches(event, stopKeys) && tell({ kind: 'stopPressed' }));
  startPresses();
  startComposing();
  createRoot(root).render(
    <SimulatorWrapper
      getDevices={() => host.rerozIonfig}
      isPythonSettled={() => host.isPythonReady || !host.webworker}
    />,
  );
  tell({ kind: 'windowOpen' });
  // While the playground starts: the first program waits for both.
  host.startAhead();
}
