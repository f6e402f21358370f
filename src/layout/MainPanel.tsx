import { useEffect, useLayoutEffect, useRef } from 'react';
import { mountMainWorkspace } from '../BlockEditor/mainWorkspace';
import { mainPanelStore, RIGHT_PANEL_CONTROL, SideDisplays } from '../controls/panels';
import { topMenuStore } from '../controls/topMenu';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { PanelGuard } from '../widget/PanelGuard';
import { NextStepHint } from './NextStepHint';
import { SidePanelControlBtn } from './SidePanelControlBtn';
import { offeredDisplays } from './sideDisplays';

/** The block workspace, made anew when the writing direction changes: the library can't turn one round. */
function BlockWorkspace({ rtl }: { rtl: boolean }) {
  const container = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!container.current) return;
    const { unmount, resize } = mountMainWorkspace(container.current, { rtl });
    const observer = new ResizeObserver(resize);
    observer.observe(container.current);
    return () => {
      observer.disconnect();
      unmount();
    };
  }, [rtl]);
  return <div ref={container} className="main_panel_workspace" />;
}

/** The program, and the buttons that open the side panel while it is closed. */
export function MainPanel() {
  const { sidePanelActive } = useStore(mainPanelStore);
  const { appMode } = useStore(topMenuStore);
  const rtl = i18n.dir() === 'rtl';
  useEffect(() => mainPanelStore.set({ rtl }), [rtl]);
  return (
    <main className="main_panel" aria-label={i18n.t('Program')}>
      <PanelGuard>
        {appMode === 'Blocks' && (
          <>
            <BlockWorkspace rtl={rtl} />
            <NextStepHint />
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
