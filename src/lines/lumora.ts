/** The simulator edition: virtual robots in playgrounds. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['blockeditor-devices'],
  robots: {
    brain: {
      id: 'lumora',
      kinds: ['blocks', 'python'],
      startHat: 'pg_events_when_started',
      panels: {},
      examples: 'PG',
    },
  },
  platform: {},
} satisfies ProductLine;
