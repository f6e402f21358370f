/** The drone. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: [],
  robots: {
    brain: {
      id: 'flenn',
      kinds: ['blocks', 'python'],
      startHat: 'flenn_logic_when_started',
      panels: {},
      examples: 'Flenn',
    },
  },
  platform: {},
} satisfies ProductLine;
