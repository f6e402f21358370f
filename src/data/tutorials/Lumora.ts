import type { TutorialRecord } from '../TutorialsData';

const tutorial = (name: string, scene: string, steps: number): Omit<TutorialRecord, 'description'> => ({
  summary: `tutorial.${name}.summary`,
  image: `static/img/playgrounds/${scene}.webp`,
  steps: Array.from({ length: steps }, (_, index) => ({
    title: `tutorial.${name}.${index + 1}.title`,
    text: `tutorial.${name}.${index + 1}.text`,
  })),
});

export default [
  { description: 'Getting started', ...tutorial('playground', 'OpenGrid', 3) },
  { description: 'tutorial.monitor', ...tutorial('monitor', 'BrickwindPlus', 3) },
] satisfies TutorialRecord[];
