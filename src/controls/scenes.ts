import type { AppMode } from '../AppInfo';
import { createStore } from '../store';

export type SceneName = 'examples' | 'tutorials' | 'playgrounds';

export interface SceneWindowState {
  scene: SceneName | null;
  mode: AppMode;
  canCancel: boolean;
  onClose?: (cancelled: boolean) => void;
}

export const sceneWindowStore = createStore<SceneWindowState>({
  scene: null,
  mode: 'Blocks',
  canCancel: true,
});

export const SCENEPORTALCONTROL = {
  showScene(scene: SceneName, mode: AppMode, canCancel = true, onClose?: (cancelled: boolean) => void): void {
    SCENEPORTALCONTROL.closeScene(true);
    sceneWindowStore.set({ scene, mode, canCancel, onClose });
  },
  /** Closes the list and tells its opener, once, whether it was left without a choice. */
  closeScene(cancelled = false): void {
    const { scene, onClose } = sceneWindowStore.get();
    if (!scene) return;
    sceneWindowStore.set({ scene: null, onClose: undefined });
    onClose?.(cancelled);
  },
};
