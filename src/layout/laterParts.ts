import { loadSounds } from '@pelmora/blockeditor-component';
import { DeviceTypes } from '@pelmora/robot-config';
import { appState } from '../AppInfo';
import { palettePictures } from '../BlockEditor/Core/palettePictures';
import { examplesOf, offeredExamples } from '../data/ExamplesData';
import { getTutorials } from '../data/TutorialsData';
import { findMarkdownByID } from '../HelpSystem/helpSystemData';
import { markdownRenderer } from '../HelpSystem/Markdown';
import { currentPalette } from '../HelpSystem/programs';
import { fetchPictures } from '../lateFiles';
import { currentLine, robotFor, robotsOf } from '../lines';
import type { Load } from '../lines/types';
import { tourLibrary } from '../Tour/TourController';
import { bodies } from '../widget/dialogs/bodies';
import { longList } from './console/PrintConsole';
import { examplesScene, tutorialsScene } from './scenes/ScenePortal';
import { help, monitor } from './sideDisplays';

const robots = robotsOf(currentLine);

async function examplePictures(): Promise<string[]> {
  const state = appState.getAppState();
  const examples = await examplesOf(robotFor(state).examples)();
  return offeredExamples(examples, state).flatMap(({ image }) => image ?? []);
}

/** The texts about all blocks come with those about one. */
async function blocksHelp(): Promise<void> {
  const [first] = (await currentPalette()).entries.keys();
  if (first) await findMarkdownByID(first);
}

/** What the window loads ahead, in the order in which people reach for it. */
export const laterParts: Load<unknown>[] = [
  async () => loadSounds(),
  examplesScene,
  ...robots.map(({ examples }) => examplesOf(examples)),
  bodies.newProject,
  help,
  markdownRenderer,
  blocksHelp,
  () => import('../HelpSystem/blockPictures'),
  longList,
  ...robots.flatMap(({ panels }) => panels.devices ?? []),
  () => fetchPictures(DeviceTypes.devicePictures()),
  bodies.myBlocks,
  monitor,
  tutorialsScene,
  getTutorials,
  ...(currentLine.playgroundTutorials ? [currentLine.playgroundTutorials] : []),
  tourLibrary,
  // Each block is looked at in a turn of its own. In Safari that takes a quarter of a minute, so the parts above come first.
  async () => fetchPictures([...(await palettePictures()), ...(await examplePictures())]),
  () => import('../PdfExport'),
];
