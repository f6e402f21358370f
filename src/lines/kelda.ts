/** The competition controller. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: [],
  robots: {
    brain: {
      id: 'kelda',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'kelda_events_when_started',
      panels: {},
      examples: 'Kelda',
    },
  },
  platform: {},
} satisfies ProductLine;
