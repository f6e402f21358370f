/** The education controller, and the workcell's arm as its second robot. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['blockeditor-controllers', 'palettes', 'blockeditor-devices', 'devices'],
  robots: {
    brain: {
      id: 'torra',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'torra_events_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Torra')).blockSet,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Torra'),
      panels: {
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel(),
      },
      examples: 'Torra',
    },
    arm: {
      id: 'wendal',
      kinds: ['blocks', 'python'],
      startHat: 'torra_events_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Torra')).armBlockSet,
      panels: {},
      examples: 'Wendal',
    },
  },
  platform: {},
  joins: [async () => (await import('../BlockEditor/followRobot')).followRobot()],
} satisfies ProductLine;
