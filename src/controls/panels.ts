import { GlobalEventSystem } from '../GlobalEventSystem';
import { createStore } from '../store';
import { HELPFUNCTION } from './help';
import { createPort } from './port';

/** The displays of the side panel. The numbers travel in the event "RightPanel.ChangePanel". */
export enum SideDisplays {
  None = 0,
  /** Not a display: the header's collapse button. */
  Collapse = 1,
  TextViewer = 2,
  RCWizard = 3,
  Monitor = 4,
  Help = 5,
  TeachPendant = 6,
  Control = 7,
}

export interface MainPanelState {
  /** The side panel is open: the main panel then hides its own set of side-panel buttons. */
  sidePanelActive: boolean;
  /** The block workspace is laid out right to left. */
  rtl: boolean;
  /** The Drive tab is open. */
  isController: boolean;
  /** The reader has put the palette away. */
  isToolboxCollapsed: boolean;
}

export interface RightPanelState {
  isOpened: boolean;
  sideDisplay: SideDisplays;
  currContentID: string;
  /** A developer's switch: the workspace shows the monitor's sign. */
  streamingEnabled: boolean;
}

export const mainPanelStore = createStore<MainPanelState>({
  sidePanelActive: false,
  rtl: false,
  isController: false,
  isToolboxCollapsed: false,
});
export const rightPanelStore = createStore<RightPanelState>({
  isOpened: false,
  sideDisplay: SideDisplays.None,
  currContentID: '',
  streamingEnabled: false,
});

export const RIGHT_PANEL_CONTROL = {
  getState: (): RightPanelState => rightPanelStore.get(),
  setState: (state: Partial<RightPanelState>): void => rightPanelStore.set(state),
  /** Opens the panel on a display, or switches the open panel to it. */
  open(sideDisplay: SideDisplays): void {
    GlobalEventSystem.fireEvent('RightPanel.ChangePanel', sideDisplay);
    rightPanelStore.set({ isOpened: true, sideDisplay, currContentID: '' });
    mainPanelStore.set({ sidePanelActive: true });
  },
  /** A press on a display's button: shows the display, or closes the panel when it is the one on show. */
  choose(sideDisplay: SideDisplays): void {
    const { isOpened, sideDisplay: shown } = rightPanelStore.get();
    if (sideDisplay === SideDisplays.Collapse || (isOpened && sideDisplay === shown)) {
      GlobalEventSystem.fireEvent('RightPanel.ChangePanel', sideDisplay);
      RIGHT_PANEL_CONTROL.close();
    } else {
      RIGHT_PANEL_CONTROL.open(sideDisplay);
    }
    HELPFUNCTION.updateMarkdown('');
  },
  close(): void {
    GlobalEventSystem.fireEvent('RightPanel.ChangePanel', SideDisplays.None);
    rightPanelStore.set({ isOpened: false, sideDisplay: SideDisplays.None });
    mainPanelStore.set({ sidePanelActive: false });
  },
  openHelpTab: (): void => RIGHT_PANEL_CONTROL.open(SideDisplays.Help),
  openMonitorTab: (): void => RIGHT_PANEL_CONTROL.open(SideDisplays.Monitor),
  isHelpTabOpened(): boolean {
    const { isOpened, sideDisplay } = rightPanelStore.get();
    return isOpened && sideDisplay === SideDisplays.Help;
  },
};

export const MAIN_PANEL_CONTROL = {
  getCurrentState: (): MainPanelState => mainPanelStore.get(),
  setState: (state: Partial<MainPanelState>): void => mainPanelStore.set(state),
  openHelp: (): void => RIGHT_PANEL_CONTROL.openHelpTab(),
};

/** The device that is being added or changed in the side panel, and is not part of the project yet. */
export const unfinishedDevicePort = createPort<{ isThere(): boolean; drop(): void }>();
