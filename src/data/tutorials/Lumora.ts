import { textKey } from '../../textKeys';
import { places, type TutorialRecord } from '../TutorialsData';

const { playground, blocks, start, sensing, side } = places;

const tutorial = (
  name: 'playground' | 'monitor',
  scene: string,
  steps: string[],
): Omit<TutorialRecord, 'description'> => ({
  summary: `tutorial.${name}.summary`,
  image: `static/img/playgrounds/${scene}.webp`,
  steps: steps.map((place, index) => ({
    title: textKey(`tutorial.${name}.${index + 1}.title`),
    text: textKey(`tutorial.${name}.${index + 1}.text`),
    place,
  })),
});

export default [
  { description: 'Getting started', ...tutorial('playground', 'OpenGrid', [playground, blocks, start]) },
  {
    description: 'tutorial.monitor',
    ...tutorial('monitor', 'BrickwindPlus', [sensing, side('monitor'), start]),
  },
] satisfies TutorialRecord[];
