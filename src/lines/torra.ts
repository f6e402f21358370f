/** The education controller, and the workcell's arm as its second robot. */
import { cameraOnItsCable, followVisionSensors } from './shared/cameras';
import { controllerPanels, followController, runsFromSlots, withSerialPorts } from './shared/downloads';
import { controllerTexts, languages } from './shared/texts';
import type { ProductLine, RunnerChoice } from './types';

/**
 * Shared by the arm's two choices, so either one brings in the same module.
 */
const armRunners = () => import('../layout/arm/armRunners');
/**
 * The choices are constants because a runner is recognized by its `load`; arrows made inside
 * `runner` would differ from call to call.
 */
const liveBlocks: RunnerChoice = { load: async () => (await armRunners()).createBlocksRunner(), steps: true };
const livePython: RunnerChoice = { load: async () => (await armRunners()).loadTextRunner(), steps: false };

/**
 * Two robots under one line: `brain` sends its programs to slots, `arm` runs them live. What
 * stands outside `robots`, such as `platform`, `follows` and `joins`, belongs to the line and is
 * not split by robot.
 */
export default {
  languages,
  texts: [...controllerTexts, 'arm'],
  keepsPrograms: true,
  logo: 'logo-orvane-torra',
  hasQuietTheme: true,
  handheld: 'recovered',
  robots: {
    brain: {
      id: 'torra',
      kinds: ['blocks', 'cpp', 'python'],
      startHat: 'torra_events_when_started',
      generate: async () => (await import('../codeGen/torra')).generate,
      text: async () => (await import('../codeGen/torra')).text,
      blocks: async () => (await import('../BlockEditor/Blocks/Torra')).blockSet,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Torra'),
      // No state is read: the brain has neither a playground nor a live run to choose, so its
      // projects go through the download.
      runner: () => runsFromSlots,
      panels: {
        ...controllerPanels,
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel('Torra'),
      },
      help: async () => (await import('../HelpSystem/composed')).help,
      examples: 'Torra',
    },
    arm: {
      id: 'wendal',
      kinds: ['blocks', 'python'],
      startHat: 'torra_events_when_started',
      // The arm uses the brain's generator and text module as well as its start hat, so a change
      // in '../codeGen/torra' reaches both robots.
      generate: async () => (await import('../codeGen/torra')).generate,
      text: async () => (await import('../codeGen/torra')).text,
      // Comes from the module of the brain's blocks, but as another export: the arm has a block
      // set of its own.
      blocks: async () => (await import('../BlockEditor/Blocks/Torra')).armBlockSet,
      hasRandom: true,
      errors: 'WendalPythonErrorProcessor',
      // Blocks can be stepped here, text cannot.
      runner: ({ mode }) => (mode === 'Text' ? livePython : liveBlocks),
      monitor: async () => (await import('../MonitorSystem/wendal')).followArmValues(),
      panels: {
        // The shared controller panels are not spread in here, so the arm gets no download
        // buttons.
        robot: async () => (await import('../layout/arm/ArmInfoUI')).ArmPanel,
        teachPendant: async () => (await import('../layout/arm/TeachPendant')).TeachPendant,
      },
      help: async () => (await import('../HelpSystem/composed')).help,
      examples: 'Wendal',
    },
  },
  platform: {
    page: withSerialPorts(
      async () =>
        (await import('../HardwareInterface/DownloadPlatform/Torra/TorraOrvaneSerial')).TorraOrvaneSerial,
    ),
    app: async () =>
      (await import('../HardwareInterface/DownloadPlatform/Torra/TorraNativeBLE')).TorraNativeBLE,
  },
  camera: cameraOnItsCable,
  follows: [
    followVisionSensors,
    followController,
    async () => (await import('../layout/arm/followArm')).followArm(),
  ],
  beside: async () => (await import('../layout/RunWaitNotice')).RunWaitNotice,
  joins: [
    async () => (await import('../BlockEditor/followRobot')).followRobot(),
    async () => (await import('../layout/controller/offerRealRobot')).offerRealRobot(),
  ],
  tutorials: async () => (await import('../data/tutorials/robots')).brainAndArm,
} satisfies ProductLine;
