/** The autonomous camera robot. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: [
    'text',
    'blockeditor-text',
    'programs',
    'palettes',
    'blockeditor-controllers',
    'blockeditor-devices',
    'blockeditor-cameraRobots',
    'blockeditor-sarvik',
    'cameraRobots',
    'download',
  ],
  robots: {
    brain: {
      id: 'sarvik',
      kinds: ['blocks', 'python'],
      startHat: 'sarvik_logic_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Sarvik/Sarvik_Blocks')).blockSet,
      generate: async () => (await import('../codeGen/sarvik')).generate,
      text: async () => (await import('../codeGen/sarvik')).text,
      panels: {},
      examples: 'Sarvik',
    },
  },
  platform: {},
} satisfies ProductLine;
