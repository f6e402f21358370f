/** The young learners' construction kit. */
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: ['programs', 'blockeditor-devices', 'devices'],
  robots: {
    brain: {
      id: 'pello',
      kinds: ['blocks', 'python'],
      startHat: 'pello_events_when_started',
      generate: async () => (await import('../codeGen/pello')).generate,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Pello'),
      panels: {
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel(),
      },
      examples: 'Pello',
    },
  },
  platform: {
    page: async () => (await import('../HardwareInterface/PelloDibbit/PelloDibbitWebBLE')).PelloDibbitWebBLE,
    app: async () => (await import('../HardwareInterface/PelloDibbit/PelloDibbitBLE')).PelloDibbitBLE,
  },
} satisfies ProductLine;
