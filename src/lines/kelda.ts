/** The competition controller. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['blockeditor-controllers', 'palettes', 'blockeditor-devices', 'devices'],
  robots: {
    brain: {
      id: 'kelda',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'kelda_events_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Kelda')).blockSet,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Kelda'),
      panels: {
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel(),
      },
      examples: 'Kelda',
    },
  },
  platform: {},
  joins: [async () => (await import('../BlockEditor/followRobot')).followRobot()],
} satisfies ProductLine;
