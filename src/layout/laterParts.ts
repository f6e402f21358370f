import { getSamplesData } from '../data/ExamplesData';
import { getTutorials } from '../data/TutorialsData';

/** What the window of every line loads ahead. */
export const laterParts = [
  () => import('./console/longList'),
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
