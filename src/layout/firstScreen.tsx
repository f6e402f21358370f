/** Draws the window before the program is there: with the run buttons, and with room for all the rest. */
import { type ReactNode, StrictMode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { lineHasBlocks } from '../BlockEditor/lineHasBlocks';
import { MasterWrapper } from './MasterWrapper';
import { appRoot } from './Vars';
import { NotLoaded, UnfinishedLine } from './WordsOnly';
import { startTheme } from './windowTheme';

const root = appRoot && createRoot(appRoot);
const draw = (view: ReactNode) => flushSync(() => root?.render(<StrictMode>{view}</StrictMode>));

/** Called once, when the language is known. */
export function showFirstScreen(): void {
  startTheme();
  draw(lineHasBlocks ? <MasterWrapper /> : <UnfinishedLine />);
}

/** In place of a window that would stay without its buttons. */
export const showNotLoaded = (): void => draw(<NotLoaded />);
