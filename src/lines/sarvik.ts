/** The autonomous camera robot. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: [],
  robots: {
    brain: {
      id: 'sarvik',
      kinds: ['blocks', 'python'],
      startHat: 'sarvik_logic_when_started',
      panels: {},
      examples: 'Sarvik',
    },
  },
  platform: {},
} satisfies ProductLine;
