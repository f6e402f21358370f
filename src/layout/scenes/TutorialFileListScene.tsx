/*
 * Lists the tutorials and starts the one that is pressed. `begin` closes the list, runs a tour
 * first where one belongs to the tutorial, and then puts the tutorial into `tutorialStore`, from
 * which `TutorialPortal` draws its steps.
 */
import { appState, isVirtualMode } from '../../AppInfo';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { getTutorials, places, type TutorialRecord } from '../../data/TutorialsData';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { getLumoraMonitorSteps } from '../../Tour/lumoraTour';
import { tourController } from '../../Tour/TourController';
import { useLate } from '../../useLate';
import { drawn } from '../drawn';
import { tutorialStore } from './tutorialStore';

/**
 * The description is a text key, so the comparison holds in every language.
 */
function shouldShowTour(description: string): boolean {
  const { mode, hardwareTarget } = appState.getAppState();
  return (
    description === 'Getting started' &&
    mode === 'Blocks' &&
    (currentLine.virtualOnly || hardwareTarget === 'arm')
  );
}

/**
 * Every tutorial builds with blocks, and its first step may tell of a panel that only projects for another robot have. Where these
 * are missing, it first has people make a new project.
 */
function inFittingProject(tutorial: TutorialRecord): TutorialRecord {
  const { file } = places;
  const first = tutorial.steps[0]?.place;
  const hasBlocks = appState.getAppState().mode === 'Blocks';
  // A tutorial that begins at `file` is left alone in any mode. Otherwise the project must have
  // blocks, and a place named by the first step must be in the page now, so this has to run after
  // the list has closed.
  if (first === file || (hasBlocks && (!first || document.querySelector(first)))) return tutorial;
  const newProject = {
    title: 'tutorial.newProject.title',
    text: 'tutorial.newProject.text',
    place: file,
  } as const;
  // A copy gets the extra step, four steps becoming five. Changing the loaded record would add
  // another one at each start.
  return { ...tutorial, steps: [newProject, ...tutorial.steps] };
}

async function begin(tutorial: TutorialRecord): Promise<void> {
  SCENEPORTALCONTROL.closeScene();
  // Tours point at what the list has covered.
  await drawn();
  if (shouldShowTour(tutorial.description)) await tourController.startIntroTourIfPossible();
  if (tutorial.description === 'tutorial.monitor')
    await tourController.startTour({ steps: getLumoraMonitorSteps() }, true);
  // Waits for a tour to end, so that the card does not appear in the middle of it. The step is set
  // along with the tutorial, since the store may still hold that of an earlier one.
  await tourController.whenOver();
  tutorialStore.set({ tutorial: inFittingProject(tutorial), step: 0 });
}

export default function TutorialFileListScene() {
  // The line's own tutorials are taken only in virtual mode and where it has them; otherwise
  // `getTutorials` is used.
  const tutorials = useLate((isVirtualMode() && currentLine.playgroundTutorials) || getTutorials);
  // Nothing has arrived yet, which differs from the empty list below.
  if (!tutorials) return null;
  if (tutorials.length === 0)
    return <p className="empty_place">{i18n.t('There are no tutorials here yet.')}</p>;
  return (
    <ul className="scene_tiles">
      {tutorials.map((tutorial) => (
        <li key={tutorial.description}>
          <button type="button" className="scene_tile" onClick={() => void begin(tutorial)}>
            <img src={tutorial.image} alt="" draggable={false} />
            <strong>{i18n.t(tutorial.description)}</strong>
            <span>{i18n.t(tutorial.summary)}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
