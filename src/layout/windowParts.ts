/**
 * The parts of the window that come after the first screen, each group in a file of its own: first the blocks and their
 * palette, which people reach for first, then all that stands around the program.
 */
import type { ComponentType } from 'react';
import { createStore } from '../store';

export interface WindowParts {
  /** The blocks of the program, and those to choose from. */
  BlockWorkspace: ComponentType<{ rtl: boolean }>;
  /** The top bar except for the run buttons. */
  TopMenu: ComponentType;
  RobotPanel: ComponentType;
  NextStepHint: ComponentType;
  ConsoleDock: ComponentType;
  RightPanel: ComponentType;
  /** What lies over the window: scenes, dialogs, news. */
  Overlays: ComponentType<{ isCovered: boolean }>;
}

export const windowPartsStore = createStore<Partial<WindowParts>>({});
