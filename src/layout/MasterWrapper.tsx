import { useSyncExternalStore } from 'react';
import { sceneWindowStore } from '../controls/scenes';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { PanelGuard } from '../widget/PanelGuard';
import { MainPanel } from './MainPanel';
import { windowPartsStore } from './windowParts';

const subscribe = (onChange: () => void) => {
  i18n.on('languageChanged', onChange);
  return () => i18n.off('languageChanged', onChange);
};

/**
 * The whole main window: the top bar, under it the program with the console below, and the side panel beside them. A change
 * of language draws all of it again, open menus included.
 */
export function MasterWrapper() {
  useSyncExternalStore(subscribe, () => i18n.language);
  const isCovered = useStore(sceneWindowStore).scene !== null;
  const { parts } = useStore(windowPartsStore);
  return (
    <div id="master_wrapper" className="flex_column noselect">
      {parts ? <parts.TopMenu isCovered={isCovered} /> : <header className="topmenu" />}
      <div className="app_body" inert={isCovered}>
        <div className="app_body_program">
          <MainPanel />
          {parts ? (
            <PanelGuard>
              <parts.ConsoleDock />
            </PanelGuard>
          ) : (
            <section className="console_dock" />
          )}
        </div>
        {parts && <parts.RightPanel />}
      </div>
      {parts && <parts.Overlays isCovered={isCovered} />}
    </div>
  );
}
