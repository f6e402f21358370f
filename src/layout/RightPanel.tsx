import { lazy, Suspense, useEffect, useRef } from 'react';
import { type AppStateRecord, appState } from '../AppInfo';
import { RIGHT_PANEL_CONTROL, rightPanelStore, SideDisplays } from '../controls/panels';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { classes } from '../widget/ButtonBase';
import { PanelGuard } from '../widget/PanelGuard';
import { VariableMonitor } from './monitor/VariableMonitor';
import { SidePanelControlBtn } from './SidePanelControlBtn';
import { offeredDisplays } from './sideDisplays';

const { Help, Monitor, Collapse } = SideDisplays;

const HelpPanel = lazy(async () => ({ default: (await import('../HelpSystem/HelpPanel')).HelpPanel }));

/** Blocks and text programs have displays of their own, so a change between them closes the panel. */
function useCloseOnModeChange(): void {
  useEffect(() => {
    let { mode } = appState.getAppState();
    const onAppStateChange = (state: AppStateRecord) => {
      if (state.mode !== mode) RIGHT_PANEL_CONTROL.close();
      mode = state.mode;
    };
    appState.registerEventListener(onAppStateChange);
    return () => appState.unregisterEventListener(onAppStateChange);
  }, []);
}

/** The buttons of the panel and of the editor area take turns. Whoever pressed one at the keyboard goes on from its double. */
function useFocusOfButtons(isOpened: boolean): void {
  const wasOpened = useRef(isOpened);
  useEffect(() => {
    if (wasOpened.current === isOpened) return;
    wasOpened.current = isOpened;
    const pressed = document.activeElement;
    if (pressed !== document.body && !pressed?.closest('[hidden]')) return;
    const double = isOpened ? '.right_panel_header [aria-pressed="true"]' : '.side_panel_buttons button';
    document.querySelector<HTMLElement>(double)?.focus();
  }, [isOpened]);
}

/** The drawer beside the program. Its displays stay mounted while it is closed and keep what they show. */
export function RightPanel() {
  const { isOpened, sideDisplay } = useStore(rightPanelStore);
  useCloseOnModeChange();
  useFocusOfButtons(isOpened);
  return (
    <aside
      id="right_panel"
      className={classes('right_panel', isOpened && 'is_open')}
      aria-label={i18n.t('Side panel')}
      hidden={!isOpened}
    >
      <header className="right_panel_header">
        {offeredDisplays.map(({ display, labelKey, icon, name }) => (
          <SidePanelControlBtn
            key={name}
            id={display === Help ? 'topMenuHelpIcon' : undefined}
            icon={icon}
            label={i18n.t(labelKey)}
            isPressed={display === sideDisplay}
            onClickCallback={() => RIGHT_PANEL_CONTROL.choose(display)}
          />
        ))}
        <SidePanelControlBtn
          domClassName="right_panel_close"
          icon="close"
          spokenLabel={i18n.t('Close side panel')}
          onClickCallback={() => RIGHT_PANEL_CONTROL.choose(Collapse)}
        />
      </header>
      <div className="right_panel_display" hidden={sideDisplay !== Help}>
        <PanelGuard>
          <Suspense fallback={null}>
            <HelpPanel isShowing={isOpened && sideDisplay === Help} />
          </Suspense>
        </PanelGuard>
      </div>
      <div className="right_panel_display" hidden={sideDisplay !== Monitor}>
        <PanelGuard>
          <VariableMonitor isShowing={isOpened && sideDisplay === Monitor} />
        </PanelGuard>
      </div>
    </aside>
  );
}
