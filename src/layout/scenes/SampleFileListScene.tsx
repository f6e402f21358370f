import { useEffect, useState } from 'react';
import { appState } from '../../AppInfo';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { type ExampleRecord, getCategories, getSamplesData } from '../../data/ExamplesData';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { getLogger } from '../../logger';
import { OSisiOS, PlatformIsAndroid, PlatformIsIOS } from '../../platformInfo';
import { targetIsSarvik } from '../../targetPlatform';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { openExample } from '../projectActions';
import { getFilteredList, offeredCategories } from './exampleList';

const log = getLogger('SampleFileListScene');

type Examples = ExampleRecord[] | 'loading' | 'failed';

/** Others that hear of a new application state first may still be changing what the examples depend on. */
const settlingMs = 10;

/** The examples for the kind of project that is open, fetched again whenever that may have changed. */
function useExamples(): Examples {
  const [examples, setExamples] = useState<Examples>('loading');
  useEffect(() => {
    let isShown = true;
    const fetchAgain = async () => {
      try {
        const list = await getSamplesData();
        if (isShown) setExamples(list);
      } catch (error) {
        log.warn('the examples could not be loaded:', error);
        if (isShown) setExamples('failed');
      }
    };
    const onAppStateChange = () => void waitms(settlingMs).then(fetchAgain);
    void fetchAgain();
    appState.registerEventListener(onAppStateChange);
    return () => {
      isShown = false;
      appState.unregisterEventListener(onAppStateChange);
    };
  }, []);
  return examples;
}

interface FilterButtonProps {
  name: string;
  index: number;
  isActive: boolean;
  onClick: (index: number) => void;
}

/** Degrees on the colour wheel from one category to the next: neighbours differ, and no colour comes twice. */
const goldenAngle = 137.5;

const FilterButton = ({ name, index, isActive, onClick }: FilterButtonProps) => (
  <ButtonBase
    domClassName={classes('filterbutton', name)}
    label={i18n.t(name)}
    isPressed={isActive}
    onClickCallback={() => onClick(index)}
  >
    {index > 0 && (
      <span className="filter_colour" style={{ background: `hsl(${index * goldenAngle} 65% 45%)` }} />
    )}
  </ButtonBase>
);

const ExampleTile = ({ example }: { example: ExampleRecord }) => (
  <li>
    <button
      type="button"
      className="scene_tile"
      onClick={() => {
        SCENEPORTALCONTROL.closeScene();
        openExample(example);
      }}
    >
      {example.image && <img src={example.image} alt="" draggable={false} />}
      <strong>{i18n.t(example.name)}</strong>
      {example.description && <span>{i18n.t(example.description)}</span>}
    </button>
  </li>
);

export default function SampleFileListScene() {
  const examples = useExamples();
  const [activeFilter, setActiveFilter] = useState(0);
  if (examples === 'loading') return null;
  if (examples === 'failed' || examples.length === 0)
    return (
      <p className="empty_place">{i18n.t('The examples cannot be shown now. Please try again later.')}</p>
    );

  const target = {
    state: appState.getAppState(),
    hasGenerations: currentLine.generations === true,
    isSarvikOnIOS: targetIsSarvik && OSisiOS,
    isPhoneApp: PlatformIsAndroid || PlatformIsIOS,
  };
  const categories = offeredCategories(getCategories(), examples, target);
  const shown = getFilteredList(categories, activeFilter, examples, target);
  return (
    <>
      <div className="scene_filters" role="toolbar" aria-label={i18n.t('Kinds of examples')}>
        {categories.map((name, index) => (
          <FilterButton
            key={name}
            name={name}
            index={index}
            isActive={index === activeFilter}
            onClick={setActiveFilter}
          />
        ))}
      </div>
      <ul className="scene_tiles">
        {shown.map((example) => (
          <ExampleTile key={example.name} example={example} />
        ))}
      </ul>
    </>
  );
}
