/** The drone. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['programs'],
  robots: {
    brain: {
      id: 'flenn',
      kinds: ['blocks', 'python'],
      startHat: 'flenn_logic_when_started',
      generate: async () => (await import('../codeGen/flenn')).generate,
      panels: {},
      examples: 'Flenn',
    },
  },
  platform: {},
} satisfies ProductLine;
