/** Reads the camera robot's screen again and again, while somebody looks and the robot has nothing else to do. */
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import { createStore } from '../../store';
import { controllerStore } from '../controller/controllerLink';
import { downloadStore } from '../controller/download';
import { isPlaying } from '../toolbar/runControl';
import { runControl } from '../toolbar/runs';
import { isVisionOpen } from '../vision/openVisionSettings';

const log = getLogger('screenStream');

const TICK_MS = 400;

export interface StreamState {
  /** The latest picture. */
  capture?: Uint8Array;
  /** The latest try failed or took too long. */
  hasFailed: boolean;
}

export function createScreenStream(captureScreen: () => Promise<Uint8Array>) {
  const store = createStore<StreamState>({ hasFailed: false });
  /** Each holder ends only its own pause. */
  const pauses = { commands: 0, download: false };
  let isWatched = false;
  let activeScreenCapture = false;

  async function onStreamInterval(): Promise<void> {
    // A cable may come in the middle of a download over Bluetooth, whose beginning this stream has not heard.
    const isBusy = controllerStore.get().updateStep !== undefined || downloadStore.get().isBusy;
    const isPaused = isBusy || isVisionOpen() || Object.values(pauses).some(Boolean);
    if (!isWatched || isPaused || activeScreenCapture || isPlaying(runControl.store.get().phase)) return;
    activeScreenCapture = true;
    try {
      store.set({ capture: await captureScreen(), hasFailed: false });
    } catch (error) {
      log.info('the screen was not read:', error);
      store.set({ hasFailed: true });
    } finally {
      activeScreenCapture = false;
    }
  }

  /** Answers the end. */
  function start(): () => void {
    const hold = (isHeld: boolean) => () => {
      pauses.download = isHeld;
    };
    const ends = [
      GlobalEventSystem.subscribe('RightPanel.PauseSarvikScreenStream', (isPaused) => {
        pauses.commands = Math.max(0, pauses.commands + (isPaused ? 1 : -1));
      }),
      GlobalEventSystem.subscribe('HWInterface.StartDownload', hold(true)),
      GlobalEventSystem.subscribe('HWInterface.FinishDownload', hold(false)),
    ];
    const timer = setInterval(() => void onStreamInterval(), TICK_MS);
    return () => {
      clearInterval(timer);
      for (const end of ends) end();
    };
  }

  function setWatched(isLookedAt: boolean): void {
    isWatched = isLookedAt;
  }

  return { store, start, setWatched };
}
