/*
 * Draws the drawer beside the program: a header with a button for each offered display, and the
 * displays below it, of which the chosen one is visible. What is open and chosen comes from
 * rightPanelStore and is changed through RIGHT_PANEL_CONTROL, while the app state decides which
 * displays are offered. Three hooks work beside the drawing: one closes the panel when the mode
 * changes, one hands the keyboard focus over, and one keeps the workspace's monitor icon in step
 * with streaming.
 */
import { useEffect, useRef } from 'react';
import { type AppStateRecord, appState } from '../AppInfo';
import { getMainWorkspace } from '../BlockEditor/Core/registry';
import { RIGHT_PANEL_CONTROL, rightPanelStore, SideDisplays } from '../controls/panels';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { useAppState } from '../useAppState';
import { useStore } from '../useStore';
import { classes } from '../widget/ButtonBase';
import { LoadedView } from './LoadedView';
import { SidePanelControlBtn } from './SidePanelControlBtn';
import { offeredDisplays } from './sideDisplays';

const { Help, Collapse } = SideDisplays;

/** Blocks and text programs have displays of their own, so a change between them closes the panel. */
function useCloseOnModeChange(): void {
  useEffect(() => {
    // The last mode lives in the closure, since the listener hears of other changes of the app
    // state too. Only a mode that differs from it closes the panel.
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
    // The effect also runs on mounting, when both values are equal. Without this check the first
    // drawing could take the focus.
    if (wasOpened.current === isOpened) return;
    wasOpened.current = isOpened;
    const pressed = document.activeElement;
    // Focus on the body or inside something hidden was lost when the pressed button disappeared.
    // Focus anywhere else belongs to what the person is doing and stays there.
    if (pressed !== document.body && !pressed?.closest('[hidden]')) return;
    const double = isOpened ? '.right_panel_header [aria-pressed="true"]' : '.side_panel_buttons button';
    document.querySelector<HTMLElement>(double)?.focus();
  }, [isOpened]);
}

const enableStreaming = (streamingEnabled: boolean) => RIGHT_PANEL_CONTROL.setState({ streamingEnabled });

function useMonitorIcon(streamingEnabled: boolean): void {
  useEffect(() => GlobalEventSystem.subscribe('DEV.enableStreaming', enableStreaming), []);
  // After every drawing: another mode or language brings another workspace.
  useEffect(() => {
    // Without a workspace there is nothing to mark, and the next drawing tries again.
    if (streamingEnabled) getMainWorkspace()?.showMonitorIcon();
    else getMainWorkspace()?.hideMonitorIcon();
  });
}

/** The drawer beside the program. Its displays stay mounted while it is closed and keep what they show. */
export function RightPanel() {
  const { isOpened, sideDisplay, streamingEnabled } = useStore(rightPanelStore);
  const displays = offeredDisplays(useAppState());
  // The app state can withdraw the display that is open. The panel would then stand open with all
  // its displays hidden.
  const isGone = isOpened && !displays.some(({ display }) => display === sideDisplay);
  // Closing changes a store, which must not happen during drawing, so it waits for an effect.
  useEffect(() => {
    if (isGone) RIGHT_PANEL_CONTROL.close();
  }, [isGone]);
  useCloseOnModeChange();
  useFocusOfButtons(isOpened);
  useMonitorIcon(streamingEnabled);
  return (
    <aside
      id="right_panel"
      className={classes('right_panel', isOpened && 'is_open')}
      aria-label={i18n.t('Side panel')}
      hidden={!isOpened}
    >
      <header className="right_panel_header">
        {displays.map(({ display, labelKey, icon }) => (
          <SidePanelControlBtn
            key={display}
            id={display === Help ? 'topMenuHelpIcon' : undefined}
            domClassName={classes(
              `side_${labelKey.toLowerCase()}`,
              isOpened && display === SideDisplays.Monitor && 'blockEditorMonitor',
            )}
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
      {displays.map(({ display, view }) => (
        <div key={display} className="right_panel_display" hidden={sideDisplay !== display}>
          <LoadedView view={view} tellsOfLoading isShowing={isOpened && sideDisplay === display} />
        </div>
      ))}
    </aside>
  );
}
