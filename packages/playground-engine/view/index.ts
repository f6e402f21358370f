/** The engine's framework file: it draws what the world tells it, and passes on what the user does. */
import type { EngineOptions, SimulatorAction } from '../protocol';
import type { CameraName, Control, Frame, Scene, Setup } from '../scene';
import { Controls } from './Controls';
import { element, setAttributes } from './elements';
import styles from './engine.css?inline';
import { FloorPicture } from './FloorPicture';
import { Stage } from './Stage';
import { playSound } from './sounds';

const cameras: CameraName[] = ['overview', 'above', 'follow'];

export interface ViewOptions
  extends Pick<EngineOptions, 'element' | 'translate' | 'hasCertificates' | 'hasScoreService' | 'onMessage'> {
  scene: Scene;
  control(control: Control): void;
}

/** Without WebGL the view says so, and the score board still shows what the robot does. */
function tryStage(scene: Scene, floor: FloorPicture): Stage | undefined {
  try {
    return new Stage(scene, floor.canvas);
  } catch {
    return undefined;
  }
}

export function createView(options: ViewOptions) {
  const { scene, translate, control, onMessage } = options;
  const floor = new FloorPicture(scene, translate);
  const stage = tryStage(scene, floor);
  let lastPicture = 0;
  let showsPicture = false;

  async function showPicture(address: unknown): Promise<void> {
    const turn = ++lastPicture;
    // A project could name any address; only a picture that it holds itself is shown.
    const isPicture = typeof address === 'string' && address.startsWith('data:image/');
    const image = isPicture ? Object.assign(new Image(), { src: address }) : null;
    const isRead = await image?.decode().then(
      () => true,
      () => false,
    );
    if (turn !== lastPicture) return;
    control({ control: 'picture', dots: floor.setPicture(isRead ? image : null) });
    stage?.floorChanged();
  }

  const controls = new Controls({
    ...options,
    nextCamera() {
      if (!stage) return scene.camera;
      stage.cameraName = cameras[(cameras.indexOf(stage.cameraName) + 1) % cameras.length] ?? scene.camera;
      stage.requestDraw();
      return stage.cameraName;
    },
    clearPicture() {
      void showPicture(null);
      onMessage({ kind: 'imageClear' });
    },
    picture: (category) => (category === 'screenshot' && stage?.screenshot()) || floor.canvas.toDataURL(),
  });

  const shown = stage?.canvas ?? element('p', { class: 'engine_no_drawing', role: 'alert' });
  function retranslate(): void {
    if (stage) setAttributes(shown, { role: 'img', 'aria-label': translate('engine.scene') });
    else shown.textContent = translate('engine.noWebGL');
    controls.retranslate();
    floor.repaint();
    stage?.floorChanged();
  }
  retranslate();
  const root = element('div', { class: 'engine' }, element('style', {}, styles), shown, controls.root);
  options.element.append(root);
  // At once: a canvas that the page has given a new size is blank.
  const resizes = new ResizeObserver(() => stage?.draw());
  resizes.observe(root);

  return {
    surface: stage?.canvas,
    setUp(setup: Setup): void {
      // The project gives up its picture with the activity that shows it: it must not seem to be kept.
      if (showsPicture && !setup.showsPicture) void showPicture(null);
      showsPicture = setup.showsPicture;
      floor.setUp(setup);
      stage?.setUp(setup);
      controls.setUp(setup);
    },
    show(frame: Frame): void {
      if (frame.ink) {
        stage?.rowsChanged(floor.addInk(frame.ink), frame.ink.firstRow);
      }
      stage?.show(frame);
      controls.show(frame);
      for (const sound of frame.sounds) playSound(sound);
    },
    showPicture,
    showAnswer: (action: SimulatorAction): void => controls.showAnswer(action),
    screenshot: (): string => stage?.screenshot() ?? '',
    retranslate,
    remove(): void {
      resizes.disconnect();
      stage?.remove();
      root.remove();
    },
  };
}
