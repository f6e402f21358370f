/** The autonomous camera robot. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['programs'],
  robots: {
    brain: {
      id: 'sarvik',
      kinds: ['blocks', 'python'],
      startHat: 'sarvik_logic_when_started',
      generate: async () => (await import('../codeGen/sarvik')).generate,
      panels: {},
      examples: 'Sarvik',
    },
  },
  platform: {},
} satisfies ProductLine;
