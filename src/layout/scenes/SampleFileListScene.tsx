/*
 * Shows the examples for the open project as tiles, with a row of filter buttons above them.
 * `useExamples` gives the records, `offeredCategories` drops the filters that would not help, and
 * `getFilteredList` picks and sorts what the active filter leaves. The active filter is held as an
 * index into the offered categories, not as a name. Pressing a tile closes the scene and then
 * opens the example.
 */
import { useMemo, useState } from 'react';
import { appState } from '../../AppInfo';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { type ExampleRecord, examplesOf, getCategories, offeredExamples } from '../../data/ExamplesData';
import { i18n } from '../../i18n';
import { currentLine, robotFor } from '../../lines';
import { OSisiOS, PlatformIsAndroid, PlatformIsIOS } from '../../platformInfo';
import { targetIsSarvik } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import { useAppState } from '../../useAppState';
import { useLanguage } from '../../useLanguage';
import { useLate } from '../../useLate';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { openExample } from '../projectActions';
import { getFilteredList, offeredCategories } from './exampleList';
import { Loading } from './Loading';

/** The examples for the kind of project that is open; nothing while they are on their way. */
function useExamples(): ExampleRecord[] | undefined {
  // The robot comes from the state, and its `examples` say which records to ask for. The language
  // is not used in the calculation, but it has to be among the dependencies: without it a change
  // of language would keep the old result.
  const state = useAppState();
  const language = useLanguage();
  const all = useLate(examplesOf(robotFor(state).examples));
  // biome-ignore lint/correctness/useExhaustiveDependencies: their words are in the window's language
  return useMemo(() => all && offeredExamples(all, state), [all, state, language]);
}

interface FilterButtonProps {
  name: TextKey;
  index: number;
  isActive: boolean;
  onClick: (index: number) => void;
}

/** Degrees on the colour wheel from one category to the next: neighbours differ, and no colour comes twice. */
const goldenAngle = 137.5;

/**
 * The first button, which stands for all examples, has no colour. The others get theirs from their
 * index: 1 gives 137.5 degrees, 2 gives 275, and 3 gives 412.5, which is 52.5 on the wheel.
 */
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

/**
 * Picture and description are optional, and the tile leaves out what is missing. The picture has
 * an empty `alt`, since the name beside it already says what it is.
 */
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
      <strong>{i18n.nameOf(example.name)}</strong>
      {example.description && <span>{i18n.nameOf(example.description)}</span>}
    </button>
  </li>
);

export default function SampleFileListScene() {
  const examples = useExamples();
  // Starts with 0, the category for all examples. The hooks must stay above the early returns,
  // because React needs the same ones at every drawing.
  const [activeFilter, setActiveFilter] = useState(0);
  if (!examples) return <Loading />;
  if (examples.length === 0)
    return <p className="empty_place">{i18n.t('There are no examples for this kind of project yet.')}</p>;

  // Gathers what the filters ask about robot and host, so that the functions in `exampleList` need
  // not look it up themselves.
  const target = {
    state: appState.getAppState(),
    hasGenerations: currentLine.generations === true,
    isSarvikOnIOS: targetIsSarvik && OSisiOS,
    isPhoneApp: PlatformIsAndroid || PlatformIsIOS,
  };
  // Buttons and filter must share this shortened list, or an index would mean different things to
  // them. If `drivetrain` is dropped from `all`, `drivetrain`, `events`, then 1 means `events` in
  // both.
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
