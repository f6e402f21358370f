/**
 * The parts of the window around the program. They come in a file of their own, with the rest of the program, a moment after
 * the blocks and their palette: those take longest to draw, and people reach for them first.
 */
import type { ComponentType } from 'react';
import { createStore } from '../store';

export interface WindowParts {
  TopMenu: ComponentType<{ isCovered: boolean }>;
  ConsoleDock: ComponentType;
  RightPanel: ComponentType;
  /** What lies over the window: scenes, dialogs, news. */
  Overlays: ComponentType<{ isCovered: boolean }>;
}

export const windowPartsStore = createStore<{ parts?: WindowParts }>({});
