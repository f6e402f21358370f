import type { AppMode } from '../AppInfo';
import { createStore } from '../store';
import { createPort } from './port';

/** What projects and the top bar use of the simulator window. Connected on the lines that have playgrounds. */
export interface SimulatorServices {
  getSceneName(): string;
  sendMazeData(maze: string): void;
  sendImageData(image: string): void;
  sendPlaygroundConfig(config: unknown): void;
  /** What the simulator window knows that helps to find a fault. Ends within a moment, with what there is. */
  getDiagnostics(): Promise<Record<string, unknown>>;
  /** Shows the playground list. Answers the robot model of the chosen playground, or nothing when the list is cancelled. */
  promptPlaygroundSelection(mode: AppMode): Promise<string | undefined>;
  /** The project that a playground was chosen for has not come. */
  forgetPlaygroundSelection(): void;
}

export const simulatorPort = createPort<SimulatorServices>();

/** The scenes of the Tallyrun skills playgrounds. */
export const tallyrunPlaygrounds = [
  'HALVARD22',
  'HALVARD23',
  'HALVARD24',
  'RENDAL25',
  'RENDAL26',
  'MINSTER22',
  'MINSTER23',
  'MINSTER24',
  'MINSTER25',
  'MINSTER26',
];

export interface SimulatorViewState {
  isOpen: boolean;
  /** The playground, also while the view is closed. */
  sceneName: string;
  /** The page in the frame, once it has come. */
  address: string;
  /** The page has not arrived. A fresh frame tries again. */
  isMissing: boolean;
  /** A new value makes a fresh frame, which loads its page again. */
  iFrameKey: number;
  /** Rises whenever somebody asks for the view, which then unfolds. */
  calls: number;
  /** The team that is signed in to the score service. */
  team?: string;
  refSetter?: (frame: HTMLIFrameElement | null) => void;
  closeCallback?: () => void;
}

export const simulatorViewStore = createStore<SimulatorViewState>({
  isOpen: false,
  sceneName: '',
  address: '',
  isMissing: false,
  iFrameKey: 0,
  calls: 0,
});

/** The floating view that shows the simulator page inside the main window. */
export const LUMORA_WINDOW_CONTROL = {
  isTallyrunViewOpen: (): boolean => simulatorViewStore.get().isOpen,
  showTallyrunView: (): void => simulatorViewStore.set({ isOpen: true }),
  unfold: (): void => simulatorViewStore.set((state) => ({ ...state, calls: state.calls + 1 })),
  closeTallyrunView(): void {
    const { isOpen, closeCallback } = simulatorViewStore.get();
    simulatorViewStore.set({ isOpen: false, isMissing: false });
    if (isOpen) closeCallback?.();
  },
  setScene: (sceneName: string): void => simulatorViewStore.set({ sceneName }),
  showPage: (address: string): void => simulatorViewStore.set({ address }),
  setTeam: (team: string | undefined): void => simulatorViewStore.set({ team }),
  setCloseCallback: (closeCallback: () => void): void => simulatorViewStore.set({ closeCallback }),
  setRefSetter: (refSetter: SimulatorViewState['refSetter']): void => simulatorViewStore.set({ refSetter }),
  isMissing: (): boolean => simulatorViewStore.get().isMissing,
  tellMissing: (): void => simulatorViewStore.set({ isMissing: true }),
  reloadIframe: (): void =>
    simulatorViewStore.set((state) => ({ ...state, iFrameKey: state.iFrameKey + 1, isMissing: false })),
};
