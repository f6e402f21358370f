/** Draws the window with the blocks and their palette, before the rest of the program is there. */
import { StrictMode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { updateLibraryTexts } from '../BlockEditor/BlockEditorAccess';
import { hasBlocks } from '../BlockEditor/blockSet';
import { MasterWrapper } from './MasterWrapper';
import { startTheme } from './theme';
import { UnfinishedLine } from './UnfinishedLine';
import { appRoot } from './Vars';

/** A page in a hidden tab is not drawn. It goes on after this time, in milliseconds. */
const hiddenPageLimit = 200;

const drawn = () =>
  new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, hiddenPageLimit);
  });

/** Called once, when settings and language are known. Settles when the window can be seen. */
export async function showFirstScreen(): Promise<void> {
  if (!appRoot) return;
  await updateLibraryTexts();
  startTheme();
  const root = createRoot(appRoot);
  flushSync(() => root.render(<StrictMode>{hasBlocks ? <MasterWrapper /> : <UnfinishedLine />}</StrictMode>));
  await drawn();
}
