import { examplesOf } from '../data/ExamplesData';
import { getTutorials } from '../data/TutorialsData';
import { markdownRenderer } from '../HelpSystem/Markdown';
import { currentLine, robotsOf } from '../lines';
import type { Load } from '../lines/types';
import { tourLibrary } from '../Tour/TourController';
import { bodies } from '../widget/dialogs/bodies';
import { longList } from './console/PrintConsole';
import { examplesScene, tutorialsScene } from './scenes/ScenePortal';
import { help, monitor } from './sideDisplays';

const robots = robotsOf(currentLine);

/** What the window loads ahead, in the order in which people reach for it. */
export const laterParts: Load<unknown>[] = [
  help,
  markdownRenderer,
  () => import('../HelpSystem/blockPictures'),
  longList,
  examplesScene,
  ...robots.map(({ examples }) => examplesOf(examples)),
  ...robots.flatMap(({ panels }) => panels.devices ?? []),
  bodies.newProject,
  bodies.myBlocks,
  monitor,
  tutorialsScene,
  getTutorials,
  tourLibrary,
  () => import('../PdfExport'),
];
