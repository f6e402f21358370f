/** The classroom construction line, in two controller generations. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['blockeditor-controllers', 'palettes', 'blockeditor-devices', 'devices'],
  robots: {
    brain: {
      id: 'mibo',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'mibo_events_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Mibo')).blockSet,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Mibo'),
      panels: {
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel(),
      },
      examples: 'Mibo',
    },
  },
  platform: {},
  joins: [async () => (await import('../BlockEditor/followRobot')).followRobot()],
} satisfies ProductLine;
