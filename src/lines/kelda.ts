/** The competition controller. */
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
 * Describes the line with literals and loaders: a module behind `import()` is fetched when its
 * loader is called, so reading this description pulls in little beyond `shared/`. What depends on
 * the project is asked through functions of the state: `runner` and `hasLiveValues` both go by
 * `isInPlayground`, so they switch together. `satisfies` checks the object against `ProductLine`
 * yet keeps its own narrower type.
 */
export default {
  languages,
  texts: [...controllerTexts, 'playground'],
  learn: { article: 'halvard-tallyrun-getting-started' },
  keepsPrograms: true,
  logo: 'logo-orvane-kelda',
  hasQuietTheme: true,
  handheld: 'explained',
  takesSoundFiles: true,
  playgrounds: /^(HALVARD|RENDAL)/,
  robots: {
    brain: {
      id: 'kelda',
      kinds: ['blocks', 'cpp', 'python'],
      templates: ['competition'],
      startHat: 'kelda_events_when_started',
      generate: async () => (await import('../codeGen/kelda')).generate,
      text: async () => (await import('../codeGen/kelda')).text,
      blocks: async () => (await import('../BlockEditor/Blocks/Kelda')).blockSet,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Kelda'),
      // A project with `targetMode` 'Virtual' gets the playground's runner, with Step if its
      // `mode` is 'Blocks'; otherwise the choice is `runsFromSlots`, with no Step and with
      // downloads that start at once.
      runner: (state) => (isInPlayground(state) ? runsInPlayground(state) : runsFromSlots),
      monitor: playgroundMonitor,
      hasLiveValues: isInPlayground,
      panels: {
        ...controllerPanels,
        toolbar: withPlaygroundButtons(controllerPanels.toolbar),
        // These keys stand after the spread: `devices` is added to the shared panels, while
        // `toolbar` replaces the shared one and wraps it.
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel('Kelda'),
      },
      help: async () => (await import('../HelpSystem/composed')).help,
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
  camera: cameraOnItsCable,
  follows: [
    followVisionSensors,
    followController,
    async () => (await import('../layout/controller/sounds/followSounds')).followSounds(),
  ],
  beside: floatingPlayground,
  joins: [joinPlaygrounds, async () => (await import('../BlockEditor/followRobot')).followRobot()],
  tutorials: async () => (await import('../data/tutorials/robots')).brain,
  playgroundTutorials,
} satisfies ProductLine;
