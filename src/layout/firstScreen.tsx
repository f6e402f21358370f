/** Draws the window with the blocks and their palette, before the rest of the program is there. */
import { type ReactNode, StrictMode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { updateLibraryTexts } from '../BlockEditor/BlockEditorAccess';
import { hasBlocks } from '../BlockEditor/blockSet';
import { MasterWrapper } from './MasterWrapper';
import { startTheme } from './theme';
import { appRoot } from './Vars';
import { NotLoaded, UnfinishedLine } from './WordsOnly';

/** A page in a hidden tab is not drawn. It goes on after this time, in milliseconds. */
const hiddenPageLimit = 200;

const drawn = () =>
  new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, hiddenPageLimit);
  });

const root = appRoot && createRoot(appRoot);
const draw = (view: ReactNode) => flushSync(() => root?.render(<StrictMode>{view}</StrictMode>));

/** Called once, when settings and language are known. Settles when the window can be seen. */
export async function showFirstScreen(): Promise<void> {
  await updateLibraryTexts();
  startTheme();
  draw(hasBlocks ? <MasterWrapper /> : <UnfinishedLine />);
  await drawn();
}

/** In place of a window that would stay without its buttons. */
export const showNotLoaded = (): void => draw(<NotLoaded />);
