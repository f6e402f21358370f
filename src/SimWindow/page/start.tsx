/** The simulator window: one scene for the life of the page, named in its address. */
import { startPresses } from '@pelmora/basics';
import { createRoot } from 'react-dom/client';
import { i18n } from '../../i18n';
import { defaultScene } from '../../Playgrounds/LumoraPlaygroundData';
import { isSafari } from '../../platformInfo';
import { isFrom, ownOrigin, type SimNotice } from '../messages';
import { GlobalSimEventSystem as bus } from './bus';
import { LumoraWorldContainer } from './LumoraWorldContainer';
import { SimPythonInterpreterController } from './SimInterpreterController';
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

export function startSimulatorWindow(root: HTMLElement): void {
  const mainWindow: Window | null = window.parent === window ? window.opener : window.parent;
  const tell = (notice: SimNotice) => mainWindow?.postMessage(notice, ownOrigin);
  const sceneName = new URLSearchParams(location.search).get('scene') ?? defaultScene;
  const simPythonInterpreterController = new SimPythonInterpreterController();
  const host = simPythonInterpreterController;
  const { receive, onWindowBeforeUnload } = connect(sceneName, host, tell);
  document.title = i18n.t(`playground.${sceneName}`);

  addEventListener('message', (event) => isFrom(event, mainWindow) && receive(event.data));
  // Unlike "beforeunload", this also comes on tablets, and to a frame that is taken away.
  addEventListener('pagehide', onWindowBeforeUnload);
  addEventListener('resize', () => bus.fireEvent('Window.resize'));
  startPresses();
  createRoot(root).render(
    <SimulatorWrapper
      getDevices={() => host.rerozIonfig}
      isPythonSettled={() => host.isPythonReady || !host.webworker}
    />,
  );
  tell({ kind: 'windowOpen' });
  // Beside the playground: it takes longer, and the first program waits for both.
  host.startAhead();
}
