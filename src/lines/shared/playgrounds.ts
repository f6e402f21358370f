/** What the lines share that have playgrounds. Loaders only, as in the descriptions that use them. */
import type { AppStateRecord } from '../../AppInfo';
import type { TutorialRecord } from '../../data/TutorialsData';
import type { Load, Robot, Runner, RunnerChoice, View } from '../types';

/**
 * A single function for the module, so that playground choices made for different states still
 * name the same runner.
 */
const load: Load<Runner> = async () =>
  (await import('../../SimWindow/simulatorRunner')).createSimulatorRunner();

/**
 * Builds a new object at each call, but with the shared `load`: a `mode` of 'Blocks' gives `steps:
 * true`, and 'Text' gives false.
 */
export const runsInPlayground = ({ mode }: AppStateRecord): RunnerChoice => ({
  load,
  steps: mode === 'Blocks',
});

export const joinPlaygrounds: Load<void> = async () =>
  (await import('../../layout/playground/joinPlaygrounds')).joinPlaygrounds();

export const playgroundMonitor: Robot['monitor'] = async () =>
  (await import('../../MonitorSystem/playground')).createPlaygroundMonitor();

export const playgroundTutorials: Load<TutorialRecord[]> = async () =>
  (await import('../../data/tutorials/Lumora')).default;

export const isInPlayground = ({ targetMode }: AppStateRecord): boolean => targetMode === 'Virtual';

export const floatingPlayground: View = async () => (await import('../../layout/LumoraWindow')).LumoraWindow;

/** The buttons for the playground, after the line's own. */
export const withPlaygroundButtons =
  (own?: View): View =>
  async () => {
    // Both are fetched side by side. Without `own` the call yields undefined, which `Promise.all`
    // passes through as a plain value, so `Own` is undefined, as on Lumora's line.
    const [{ besidePlaygroundButtons }, Own] = await Promise.all([
      import('../../layout/playground/PlaygroundButtons'),
      own?.(),
    ]);
    return besidePlaygroundButtons(Own);
  };
