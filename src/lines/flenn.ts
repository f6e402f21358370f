/** The drone. */
import { cameraInTheRobot } from './shared/cameras';
import { controllerPanels, followController, waitsInSlot, withSerialPorts } from './shared/downloads';
import { cameraRobotTexts, languages } from './shared/texts';
import type { ProductLine } from './types';

/**
 * Since `keepsPrograms` is set, the page does not count as the one driving the robot, unlike in a
 * line that runs its blocks live. The kinds leave out cpp, so no compiler is offered either.
 */
export default {
  languages,
  texts: cameraRobotTexts('flenn'),
  learn: { article: 'flenn' },
  keepsPrograms: true,
  logo: 'logo-orvane-robotics',
  hasHelpSite: true,
  cableGoesTo: 'handheld',
  ownMedia: { motion: 'cameraRobots.flight', sounds: 'numbers' },
  flies: ['flenn_motion_takeoff', 'flenn_motion_land'],
  robots: {
    brain: {
      id: 'flenn',
      kinds: ['blocks', 'python'],
      startHat: 'flenn_logic_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Flenn/Flenn_Blocks')).blockSet,
      // Blocks and text programs share one module, which the browser loads only once, whichever is
      // asked for first.
      generate: async () => (await import('../codeGen/flenn')).generate,
      text: async () => (await import('../codeGen/flenn')).text,
      monitor: async () => (await import('../MonitorSystem/cameraRobots')).createFlennMonitor(),
      hasLongCommands: true,
      hasRandom: true,
      // Hands out the same shared choice at each call and loads nothing by itself.
      runner: () => waitsInSlot,
      panels: {
        ...controllerPanels,
        // Stands after the spread, so it would win over a control panel among the shared ones.
        // Moved above it, it could be overwritten.
        control: async () => (await import('../layout/control/FlennControl')).FlennControl,
      },
      help: async () => (await import('../HelpSystem/composed')).help,
      examples: 'Flenn',
    },
  },
  platform: {
    page: withSerialPorts(
      async () =>
        (await import('../HardwareInterface/DownloadPlatform/Flenn/FlennOrvaneSerial')).FlennOrvaneSerial,
    ),
  },
  camera: cameraInTheRobot,
  builtInCamera: { learnsColors: false },
  follows: [
    followController,
    async () => (await import('../layout/control/followSlotNames')).followSlotNames(),
  ],
  joins: [async () => (await import('../ProjectMedia/projectSlots')).connectProjectMedia()],
  // Takes only the drone's part out of a module that is named for robots in general.
  tutorials: async () => (await import('../data/tutorials/robots')).drone,
} satisfies ProductLine;
