/** The autonomous camera robot. */
import { cameraInTheRobot } from './shared/cameras';
import { controllerPanels, followController, waitsInSlot, withSerialPorts } from './shared/downloads';
import { cameraRobotTexts, languages } from './shared/texts';
import type { ProductLine, RunnerChoice } from './types';

/**
 * `load` stands after the spread and so replaces the controller's runner, while `steps: false` and
 * `downloads: 'waits'` are kept. In the other order the controller's runner would win.
 */
const liveOrFromSlots: RunnerChoice = {
  ...waitsInSlot,
  load: async () => (await import('../layout/controller/sarvikRunner')).createSarvikRunner(),
};

/**
 * No playground is wired in: `toolbar` stays the plain one from `controllerPanels`, and `runner`
 * needs no look at the state. `cameraInTheRobot` takes the port from the current interface, so the
 * camera's loader gives undefined while there is none.
 */
export default {
  languages,
  texts: cameraRobotTexts('sarvik'),
  learn: { article: 'sarvik' },
  keepsPrograms: true,
  logo: 'logo-orvane-robotics',
  hasHelpSite: true,
  cableGoesTo: 'robot',
  ownMedia: { motion: 'cameraRobots.motion' },
  robots: {
    brain: {
      id: 'sarvik',
      kinds: ['blocks', 'python'],
      startHat: 'sarvik_logic_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Sarvik/Sarvik_Blocks')).blockSet,
      generate: async () => (await import('../codeGen/sarvik')).generate,
      text: async () => (await import('../codeGen/sarvik')).text,
      monitor: async () => (await import('../MonitorSystem/cameraRobots')).createSarvikMonitor(),
      hasRandom: true,
      // The same object at each call, and so the same `load`, which lets one runner be kept for
      // blocks and text projects alike.
      runner: () => liveOrFromSlots,
      panels: {
        ...controllerPanels,
        // A third panel beside the shared `robot` and `toolbar`.
        control: async () => (await import('../layout/control/SarvikControl')).SarvikControl,
      },
      help: async () => (await import('../HelpSystem/composed')).help,
      examples: 'Sarvik',
    },
  },
  platform: {
    page: withSerialPorts(
      async () =>
        (await import('../HardwareInterface/DownloadPlatform/Sarvik/SarvikOrvaneSerial')).SarvikOrvaneSerial,
    ),
    app: async () =>
      (await import('../HardwareInterface/DownloadPlatform/Sarvik/SarvikNativeBLE')).SarvikNativeBLE,
  },
  camera: cameraInTheRobot,
  builtInCamera: {
    learnsColors: true,
    things: ['sports_ball', 'orange_barrel', 'blue_barrel', 'robot'],
  },
  follows: [followController],
  tutorials: async () => (await import('../data/tutorials/robots')).cameraRobot,
} satisfies ProductLine;
