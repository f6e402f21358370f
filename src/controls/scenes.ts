import type { AppMode } from '../AppInfo';
import { createStore } from '../store';

export type SceneName = 'examples' | 'tutorials' | 'playgrounds';

export interface SceneWindowState {
  scene: SceneName | null;
  /** The kind of project that something is chosen for. */
  mode: AppMode;
  /** For its opener, a list that is left without a choice was cancelled. */
  useCancel: boolean;
  onClose?: (wasCancel: boolean) => void;
}

export const sceneWindowStore = createStore<SceneWindowState>({
  scene: null,
  mode: 'Blocks',
  useCancel: false,
});

export const SCENEPORTALCONTROL = {
  showScene(
    scene: SceneName,
    mode: AppMode,
    useCancel = false,
    onClose?: (wasCancel: boolean) => void,
  ): void {
    SCENEPORTALCONTROL.goBack();
    sceneWindowStore.set({ scene, mode, useCancel, onClose });
  },
  getProjectMode: (): AppMode => sceneWindowStore.get().mode,
  /** Something was chosen. The opener hears once how its list was closed. */
  closeScene(wasCancel = false): void {
    const { scene, onClose } = sceneWindowStore.get();
    if (!scene) return;
    sceneWindowStore.set({ scene: null, onClose: undefined });
    onClose?.(wasCancel);
  },
  /** Nothing was chosen. */
  goBack: (): void => SCENEPORTALCONTROL.closeScene(sceneWindowStore.get().useCancel),
};
