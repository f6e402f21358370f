/** The classroom construction line, in two controller generations. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: [],
  robots: {
    brain: {
      id: 'mibo',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'mibo_events_when_started',
      panels: {},
      examples: 'Mibo',
    },
  },
  platform: {},
} satisfies ProductLine;
