/**
 * Parts that the first screen does not need. They are loaded one after the other while nobody waits for them: when the
 * network goes away later, as it does in classrooms, the program goes on working.
 */
import { after } from '@pelmora/blockvm';
import { liveLine } from '../BlockVM/liveLines';
import { getSamplesData } from '../data/ExamplesData';
import { getTutorials } from '../data/TutorialsData';
import { getLogger } from '../logger';

const log = getLogger('laterParts');

const parts: (() => Promise<unknown> | undefined)[] = [
  () => liveLine?.load(),
  // What keeps time for running programs comes as a file of its own, too.
  () => new Promise<void>((resolve) => void after(0, resolve)),
  () => import('../widget/dialogs/MyBlockDialog'),
  () => import('../HelpSystem/renderMarkdown'),
  () => import('../HelpSystem/blockPictures'),
  () => import('./scenes/SampleFileListScene'),
  getSamplesData,
  () => import('./scenes/TutorialFileListScene'),
  getTutorials,
  () => import('../PdfExport'),
];

/** The first screen is drawn and its first questions are answered by then, in milliseconds. */
const quietStart = 3000;

const idle = () =>
  new Promise<void>((resolve) => {
    if ('requestIdleCallback' in globalThis) requestIdleCallback(() => resolve());
    else setTimeout(resolve, 200);
  });

export async function loadLaterParts(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, quietStart));
  for (const load of parts) {
    await idle();
    try {
      await load();
    } catch (error) {
      log.info('a part cannot be loaded before it is needed', error);
    }
  }
}
