/**
 * Parts that the first screen does not need. They are loaded one after the other while nobody waits for them: when the
 * network goes away later, as it does in classrooms, the program goes on working.
 */
import { getSamplesData } from '../data/ExamplesData';
import { getTutorials } from '../data/TutorialsData';
import { getLogger } from '../logger';

const log = getLogger('laterParts');

const parts: (() => Promise<unknown> | undefined)[] = [
  () => import('../widget/dialogs/MyBlockDialog'),
  () => import('./monitor/VariableMonitor'),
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
