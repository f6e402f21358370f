import { textKey } from '../../textKeys';
import { places, type TutorialRecord } from '../TutorialsData';

const { playground, blocks, start, sensing, side } = places;

/** `steps` has the place of each text. */
const tutorial = (
  name: 'playground' | 'monitor',
  scene: string,
  steps: Record<string, string>,
): Omit<TutorialRecord, 'description'> => ({
  summary: `tutorial.${name}.summary`,
  image: `static/img/playgrounds/${scene}.webp`,
  steps: Object.entries(steps).map(([text, place]) => ({
    title: textKey(`tutorial.${text}.title`),
    text: textKey(`tutorial.${text}.text`),
    place,
  })),
});

export default [
  {
    description: 'Getting started',
    ...tutorial('playground', 'OpenGrid', {
      'playground.1': playground,
      'playground.2': blocks,
      'playground.3': start,
    }),
  },
  {
    description: 'tutorial.monitor',
    ...tutorial('monitor', 'BrickwindPlus', {
      // The playground takes most of the monitor's height. A value that is ticked after both comes into sight.
      'playground.1': playground,
      'monitor.1': side('monitor'),
      'monitor.2': sensing,
      'playground.2': blocks,
      'monitor.3': start,
    }),
  },
] satisfies TutorialRecord[];
