/** The education controller, and the workcell's arm as its second robot. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['blockeditor-devices', 'devices'],
  robots: {
    brain: {
      id: 'torra',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'torra_events_when_started',
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Torra'),
      panels: {},
      examples: 'Torra',
    },
    arm: {
      id: 'wendal',
      kinds: ['blocks', 'python'],
      startHat: 'torra_events_when_started',
      panels: {},
      examples: 'Wendal',
    },
  },
  platform: {},
} satisfies ProductLine;
