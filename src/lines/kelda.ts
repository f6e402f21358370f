/** The competition controller. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['blockeditor-devices', 'devices'],
  robots: {
    brain: {
      id: 'kelda',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'kelda_events_when_started',
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Kelda'),
      panels: {},
      examples: 'Kelda',
    },
  },
  platform: {},
} satisfies ProductLine;
