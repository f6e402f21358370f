/*
 * Shows the scene that `sceneWindowStore` names, in a window with a title and a way back.
 * `ScenePortal` looks the scene up in `scenes`, and `SceneWindow` draws the frame around its view.
 * The views are loaded late, with `Loading` in their place until then. The button and the keyboard
 * both leave through `goBack`.
 */
import { type ComponentType, useRef } from 'react';
import { Button } from 'react-aria-components/Button';
import { SCENEPORTALCONTROL, type SceneName, sceneWindowStore } from '../../controls/scenes';
import { getSamplesData } from '../../data/ExamplesData';
import { sendResearchMenuEvent } from '../../GA/ResearchEvents';
import { i18n } from '../../i18n';
import type { TextKey } from '../../textKeys';
import { useStore } from '../../useStore';
import { useKeyboard } from '../../widget/dialogs/focus';
import { Icon } from '../../widget/Icon';
import { late } from '../../widget/late';
import { PanelGuard } from '../../widget/PanelGuard';
import { Loading } from './Loading';

interface Scene {
  titleKey: TextKey;
  View: ComponentType;
}

/** The examples come beside their list, not after it. */
export const examplesScene = async () => {
  // Both requests start together, and the view waits for the slower one. The data itself is not
  // passed on from here; if either request fails, the whole loading fails.
  const [scene] = await Promise.all([import('./SampleFileListScene'), getSamplesData()]);
  return scene.default;
};
export const tutorialsScene = async () => (await import('./TutorialFileListScene')).default;

/**
 * Not every `SceneName` needs an entry: for one without, `ScenePortal` draws nothing.
 */
const scenes: Partial<Record<SceneName, Scene>> = {
  examples: { titleKey: 'Examples', View: late(examplesScene, Loading) },
  tutorials: { titleKey: 'Tutorials', View: late(tutorialsScene, Loading) },
  playgrounds: {
    titleKey: 'Select Playground',
    View: late(async () => (await import('./RobotPlaygroundListScene')).default, Loading),
  },
};

function goBack(): void {
  // The store is asked before going back, while it still names the scene that is being left.
  if (sceneWindowStore.get().scene === 'playgrounds') sendResearchMenuEvent('menuClose', 'examples');
  SCENEPORTALCONTROL.goBack();
}

/**
 * `tabIndex` -1 lets code put the focus on the window without making it a stop for the Tab key.
 */
function SceneWindow({ titleKey, View }: Scene) {
  const root = useRef<HTMLElement>(null);
  useKeyboard(root, goBack);
  return (
    <section ref={root} role="dialog" className="scene_window" aria-label={i18n.t(titleKey)} tabIndex={-1}>
      <header className="scene_header">
        <Button className="mij active" data-default onPress={goBack}>
          <Icon name="chevronStart" />
          <span className="mij_label">{i18n.t('Back')}</span>
        </Button>
        <h1>{i18n.t(titleKey)}</h1>
      </header>
      <div className="scene_content">
        <PanelGuard>
          <View />
        </PanelGuard>
      </div>
    </section>
  );
}

/** The lists of examples and tutorials, which cover the window while something is chosen. */
export function ScenePortal() {
  // The key makes React build a new window when the scene changes, so nothing held by the former
  // one carries over.
  const { scene } = useStore(sceneWindowStore);
  const shown = scene && scenes[scene];
  return shown ? <SceneWindow key={scene} {...shown} /> : null;
}
