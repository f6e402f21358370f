import { appState } from '../../AppInfo';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { getTutorials, places, type TutorialRecord } from '../../data/TutorialsData';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { getLumoraMonitorSteps } from '../../Tour/lumoraTour';
import { tourController } from '../../Tour/TourController';
import { useLate } from '../../useLate';
import { drawn } from '../drawn';
import { tutorialStore } from './tutorialStore';

function shouldShowTour(description: string): boolean {
  const { mode, hardwareTarget } = appState.getAppState();
  return (
    description === 'Getting started' &&
    mode === 'Blocks' &&
    (currentLine.virtualOnly || hardwareTarget === 'arm')
  );
}

/** Every tutorial builds with blocks. In a text project there are none, so it first has people make another project. */
function withBlocks(tutorial: TutorialRecord): TutorialRecord {
  const { file } = places;
  if (appState.getAppState().mode === 'Blocks' || tutorial.steps[0]?.place === file) return tutorial;
  const newProject = {
    title: 'tutorial.blocksProject.title',
    text: 'tutorial.blocksProject.text',
    place: file,
  } as const;
  return { ...tutorial, steps: [newProject, ...tutorial.steps] };
}

async function begin(tutorial: TutorialRecord): Promise<void> {
  SCENEPORTALCONTROL.closeScene();
  // Tours point at what the list has covered.
  await drawn();
  if (shouldShowTour(tutorial.description)) await tourController.startIntroTourIfPossible();
  if (tutorial.description === 'tutorial.monitor')
    await tourController.startTour({ steps: getLumoraMonitorSteps() }, true);
  await tourController.whenOver();
  tutorialStore.set({ tutorial: withBlocks(tutorial), step: 0 });
}

export default function TutorialFileListScene() {
  const tutorials = useLate(getTutorials);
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
