import { clamp, type Obstacle, whyMissing } from '@pelmora/basics';
import type { EngineContext, RobotDevice } from '@pelmora/playground-engine';
import { useEffect, useRef, useState } from 'react';
import { i18n } from '../../i18n';
import { obstacleWords } from '../../lateFiles';
import { settings } from '../../settings';
import { useLanguage } from '../../useLanguage';
import { GlobalSimEventSystem as bus } from './bus';
import { SimWorld } from './SimWorld';

/** A standby interpreter takes over within this time, in milliseconds, and nobody need be told. */
const pythonDebounce = 100;
const loaded = -1;
/** The share of the bar for fetching the engine. The rest is for starting it. */
const fetchingShare = 0.6;
/** An engine that has all its files and shows nothing after so many milliseconds is stuck. Old tablets need a part of this. */
const startLimit = 120_000;

export function WorldLoaderProgress({ progress }: { progress: number }) {
  const percent = Math.round(clamp(progress, 0, 1) * 100);
  return (
    <div className="world_cover">
      <div className="world_message">
        <p id="world_loading">{i18n.t('Loading Playground')}</p>
        <div className="world_bar" role="progressbar" aria-labelledby="world_loading" aria-valuenow={percent}>
          <div style={{ inlineSize: `${percent}%` }} />
        </div>
      </div>
    </div>
  );
}

/** The playground can be looked at and set up meanwhile. */
export const PythonInterpreterLoadScreen = () => (
  <div className="world_dimmed">
    <p className="world_message" role="status">
      {i18n.t('Loading Python Interpreter')}
    </p>
  </div>
);

export function WorldFileAccessErrorScreen() {
  const [reason, setReason] = useState<Obstacle>('noAnswer');
  useEffect(() => void whyMissing().then(setReason), []);
  return (
    <div className="world_cover" role="alert">
      <div className="world_message">
        <p>{i18n.t(obstacleWords[reason] ?? 'simulator.notLoaded')}</p>
        <button type="button" onClick={() => location.reload()}>
          {i18n.t('Try again')}
        </button>
      </div>
    </div>
  );
}

function usePythonReady(isReadyAtFirst: () => boolean): boolean {
  const [isReady, setReady] = useState(true);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const onPythonReady = (ready: boolean) => {
      clearTimeout(timer);
      timer = setTimeout(() => setReady(ready), pythonDebounce);
    };
    onPythonReady(isReadyAtFirst());
    const ends = [
      bus.subscribe('SimInterpreter.PythonReady', onPythonReady),
      // Python that cannot be loaded is the main window's to tell, when a program needs it.
      bus.subscribe('SimInterpreter.InterpreterStatus', () => onPythonReady(isReadyAtFirst())),
    ];
    return () => {
      clearTimeout(timer);
      for (const end of ends) end();
    };
  }, [isReadyAtFirst]);
  return isReady;
}

interface Props {
  getDevices(): RobotDevice[];
  /** False while Python is being loaded. */
  isPythonSettled(): boolean;
}

/** An engine cannot take another context: each scene gets a view of its own, and with it its own progress and file test. */
function EngineView({ context, getDevices, isPythonSettled }: Props & { context: EngineContext }) {
  const place = useRef<HTMLDivElement>(null);
  const [progress, setProgress] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  const isPythonReady = usePythonReady(isPythonSettled);

  useEffect(() => {
    if (!place.current) return;
    let isShown = true;
    const retranslate = () => context.retranslate();
    let surface: HTMLCanvasElement | undefined;
    const onGetWorldCanvas = (canvas: typeof surface) => {
      surface = canvas;
    };
    const onResize = () => surface && Object.assign(surface, { width: innerWidth, height: innerHeight });
    const ends = [
      bus.subscribe('Window.resize', onResize),
      context.on('progress', (fraction) =>
        setProgress(fraction >= 1 ? loaded : fetchingShare + (1 - fetchingShare) * fraction),
      ),
      bus.subscribe('WorldEvents.Failed', () => setFailed(true)),
      bus.subscribe('Window.beforeUnload', () => context.quit()),
    ];
    i18n.on('languageChanged', retranslate);
    context.setFullscreen(true);
    const host = {
      devices: getDevices(),
      translate: i18n.t,
      hasCertificates: settings.certificateHost !== '',
      hasScoreService: settings.scoreService !== '',
    };
    const start = async (element: HTMLElement) => {
      const canAccess = await SimWorld.canAccessFiles(context, (share) => setProgress(fetchingShare * share));
      if (!isShown) return;
      const fail = () => bus.fireEvent('WorldEvents.Failed');
      if (!canAccess) return fail();
      const timer = setTimeout(fail, startLimit);
      onGetWorldCanvas(await context.show(element, host));
      clearTimeout(timer);
    };
    void start(place.current);
    return () => {
      isShown = false;
      for (const end of ends) end();
      i18n.off('languageChanged', retranslate);
      context.quit();
    };
  }, [context, getDevices]);

  return (
    <>
      <div ref={place} className="world_engine" inert={hasFailed} />
      {hasFailed && <WorldFileAccessErrorScreen />}
      {!hasFailed && progress !== loaded && <WorldLoaderProgress progress={progress} />}
      {!hasFailed && progress === loaded && !isPythonReady && <PythonInterpreterLoadScreen />}
    </>
  );
}

export function LumoraWorldContainer(props: Props) {
  useLanguage();
  const [scene, setScene] = useState({ name: SimWorld.getSceneName(), context: SimWorld.getWorldContext() });
  useEffect(() => {
    const onSceneChange = (name: string, context: EngineContext) => setScene({ name, context });
    SimWorld.on('worldSceneChange', onSceneChange);
    return () => SimWorld.off('worldSceneChange', onSceneChange);
  }, []);
  return <EngineView key={scene.name} context={scene.context} {...props} />;
}
