/** The classroom construction line, in two controller generations. */
import { cameraOnItsCable, followVisionSensors } from './shared/cameras';
import { controllerPanels, followController, runsFromSlots, withSerialPorts } from './shared/downloads';
import {
  floatingPlayground,
  isInPlayground,
  joinPlaygrounds,
  playgroundMonitor,
  playgroundTutorials,
  runsInPlayground,
  withPlaygroundButtons,
} from './shared/playgrounds';
import { controllerTexts, languages } from './shared/texts';
import type { ProductLine } from './types';

/**
 * One description serves both generations: `generations` announces them, but no function written
 * here reads `targetGen`, so the loaders and the choice of a runner are the same for the two.
 */
export default {
  languages,
  texts: [...controllerTexts, 'playground'],
  learn: { article: 'minster-tallyrun-getting-started' },
  keepsPrograms: true,
  generations: true,
  logo: 'logo-orvane-mibo',
  hasQuietTheme: true,
  hasHelpSite: true,
  handheld: 'recovered',
  ownCamera: true,
  playgrounds: /^MINSTER/,
  robots: {
    brain: {
      id: 'mibo',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'mibo_events_when_started',
      generate: async () => (await import('../codeGen/mibo')).generate,
      text: async () => (await import('../codeGen/mibo')).text,
      blocks: async () => (await import('../BlockEditor/Blocks/Mibo')).blockSet,
      // The loader gives the result of `startDevices`, not the function itself; if that is a
      // promise, the async arrow waits for it.
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Mibo'),
      seesColorWheel: true,
      // The target decides first: a virtual project in `mode` 'Text' runs in the playground
      // without Step, and a real one goes through `runsFromSlots` in whichever mode it is.
      runner: (state) => (isInPlayground(state) ? runsInPlayground(state) : runsFromSlots),
      monitor: playgroundMonitor,
      hasLiveValues: isInPlayground,
      panels: {
        ...controllerPanels,
        toolbar: withPlaygroundButtons(controllerPanels.toolbar),
        // Added to the two shared panels. If the spread came after `toolbar`, the plain one would
        // overwrite it and the playground buttons would be lost.
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel('Mibo'),
      },
      help: async () => (await import('../HelpSystem/composed')).help,
      examples: 'Mibo',
    },
  },
  platform: {
    page: withSerialPorts(
      async () =>
        (await import('../HardwareInterface/DownloadPlatform/Mibo/MiboOrvaneSerial')).MiboOrvaneSerial,
    ),
    // No serial ports are loaded on this path; `withSerialPorts` wraps the `page` loader alone.
    app: async () => (await import('../HardwareInterface/DownloadPlatform/Mibo/MiboNativeBLE')).MiboNativeBLE,
  },
  camera: cameraOnItsCable,
  follows: [followVisionSensors, followController],
  beside: floatingPlayground,
  joins: [joinPlaygrounds, async () => (await import('../BlockEditor/followRobot')).followRobot()],
  tutorials: async () => (await import('../data/tutorials/robots')).brain,
  playgroundTutorials,
} satisfies ProductLine;
