/** The parts of the window that come after the program and its blocks, which people reach for first. */
import type { ComponentType } from 'react';
import { createStore } from '../store';

export interface WindowParts {
  /** The top bar except for the run buttons. */
  TopMenu: ComponentType;
  /** The line's own part of the top bar. */
  RobotPanels: ComponentType;
  NextStepHint: ComponentType;
  PaletteButton: ComponentType;
  ConsoleDock: ComponentType;
  /** The side panel, the playground and a tutorial. */
  Beside: ComponentType;
  /** What lies over the window: scenes, dialogs, news. */
  Overlays: ComponentType;
}

export const windowPartsStore = createStore<Partial<WindowParts>>({});
