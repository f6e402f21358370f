/** The drone. */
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
    'blockeditor-flenn',
    'cameraRobots',
    'download',
  ],
  robots: {
    brain: {
      id: 'flenn',
      kinds: ['blocks', 'python'],
      startHat: 'flenn_logic_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Flenn/Flenn_Blocks')).blockSet,
      generate: async () => (await import('../codeGen/flenn')).generate,
      text: async () => (await import('../codeGen/flenn')).text,
      panels: {},
      examples: 'Flenn',
    },
  },
  platform: {},
  joins: [async () => (await import('../ProjectMedia/projectSlots')).connectProjectMedia()],
} satisfies ProductLine;
