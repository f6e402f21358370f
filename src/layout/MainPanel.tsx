import { useEffect } from 'react';
import { mainPanelStore, RIGHT_PANEL_CONTROL, SideDisplays } from '../controls/panels';
import { topMenuStore } from '../controls/topMenu';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { PanelGuard } from '../widget/PanelGuard';
import { SidePanelControlBtn } from './SidePanelControlBtn';
import { offeredDisplays } from './sideDisplays';
import { windowPartsStore } from './windowParts';

/** The program, and the buttons that open the side panel while it is closed. */
export function MainPanel() {
  const { sidePanelActive } = useStore(mainPanelStore);
  const { appMode } = useStore(topMenuStore);
  const { BlockWorkspace, NextStepHint } = useStore(windowPartsStore);
  const rtl = i18n.dir() === 'rtl';
  useEffect(() => mainPanelStore.set({ rtl }), [rtl]);
  return (
    <main className="main_panel" aria-label={i18n.t('Program')}>
      <PanelGuard>
        {appMode === 'Blocks' && (
          <>
            {BlockWorkspace ? (
              <BlockWorkspace rtl={rtl} />
            ) : (
              <p className="empty_place still_loading">{i18n.t('Loading')}</p>
            )}
            {NextStepHint && <NextStepHint />}
          </>
        )}
      </PanelGuard>
      <div className="side_panel_buttons">
        {offeredDisplays.map(({ display, labelKey, icon, name }) => (
          <SidePanelControlBtn
            key={name}
            id={display === SideDisplays.Help ? 'top_help_button' : undefined}
            isVisible={!sidePanelActive}
            icon={icon}
            label={i18n.t(labelKey)}
            onClickCallback={() => RIGHT_PANEL_CONTROL.choose(display)}
          />
        ))}
      </div>
    </main>
  );
}
