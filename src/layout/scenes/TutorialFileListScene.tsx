import { useEffect, useState } from 'react';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { getTutorials, type TutorialRecord } from '../../data/TutorialsData';
import { i18n } from '../../i18n';
import { tutorialStore } from './tutorialStore';

export default function TutorialFileListScene() {
  const [tutorials, setTutorials] = useState<TutorialRecord[] | null>();
  useEffect(() => {
    getTutorials().then(setTutorials, () => setTutorials(null));
  }, []);
  if (tutorials === undefined) return null;
  if (!tutorials?.length) return <p className="empty_place">{i18n.t('There are no tutorials here yet.')}</p>;
  return (
    <ul className="scene_tiles">
      {tutorials.map((tutorial) => (
        <li key={tutorial.description}>
          <button
            type="button"
            className="scene_tile"
            onClick={() => {
              SCENEPORTALCONTROL.closeScene();
              tutorialStore.set({ tutorial, step: 0 });
            }}
          >
            <img src={tutorial.image} alt="" draggable={false} />
            <strong>{i18n.t(tutorial.description)}</strong>
            <span>{i18n.t(tutorial.summary)}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
