/** The competition controller. */
import { controllerPanels, followController, runsFromSlots, withSerialPorts } from './shared/downloads';
import type { ProductLine } from './types';

export default {
  languages: ['en'],
  texts: [
    'programs',
    'blockeditor-controllers',
    'palettes',
    'blockeditor-devices',
    'devices',
    'download',
    'firmware',
  ],
  robots: {
    brain: {
      id: 'kelda',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'kelda_events_when_started',
      generate: async () => (await import('../codeGen/kelda')).generate,
      blocks: async () => (await import('../BlockEditor/Blocks/Kelda')).blockSet,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Kelda'),
      runner: () => runsFromSlots,
      panels: {
        ...controllerPanels,
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel('Kelda'),
      },
      examples: 'Kelda',
    },
  },
  platform: {
    page: withSerialPorts(
      async () =>
        (await import('../HardwareInterface/DownloadPlatform/Kelda/KeldaOrvaneSerial')).KeldaOrvaneSerial,
    ),
    app: async () =>
      (await import('../HardwareInterface/DownloadPlatform/Kelda/KeldaNativeBLE')).KeldaNativeBLE,
  },
  follows: [
    followController,
    async () => (await import('../layout/controller/sounds/followSounds')).followSounds(),
  ],
  joins: [async () => (await import('../BlockEditor/followRobot')).followRobot()],
} satisfies ProductLine;
