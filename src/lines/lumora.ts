/** The simulator edition: virtual robots in playgrounds. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['programs', 'blockeditor-devices'],
  robots: {
    brain: {
      id: 'lumora',
      kinds: ['blocks', 'python'],
      startHat: 'pg_events_when_started',
      generate: async () => (await import('../codeGen/playground')).generate,
      panels: {},
      examples: 'PG',
    },
  },
  platform: {},
} satisfies ProductLine;
