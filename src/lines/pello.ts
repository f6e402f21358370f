/** The young learners' construction kit. */
import { languages } from './shared/texts';
import type { ProductLine, RunnerChoice } from './types';

/**
 * One place for the import, so both choices below take their runner from the same module, which is
 * fetched when the first of them is loaded.
 */
const runners = () => import('../layout/robot/pelloRunners');
/**
 * Made once out here, not inside `runner`: a runner is kept by its `load` function, and a new
 * arrow in each call would look like another runner.
 */
const liveBlocks: RunnerChoice = { load: async () => (await runners()).createBlocksRunner(), steps: true };
const livePython: RunnerChoice = { load: async () => (await runners()).loadTextRunner(), steps: false };

/**
 * Nothing is downloaded on this line: neither choice has `downloads`, and the platform's loaders
 * give Bluetooth classes as they are, without `withSerialPorts`.
 */
export default {
  languages,
  texts: [
    'help',
    'tutorials',
    'text',
    'blockeditor-text',
    'programs',
    'blockeditor-pello',
    'pello',
    'python',
    'blockeditor-devices',
    'devices',
  ],
  logo: 'logo-orvane-pello',
  hasQuietTheme: true,
  hasHelpSite: true,
  robots: {
    brain: {
      id: 'pello',
      kinds: ['blocks', 'python'],
      startHat: 'pello_events_when_started',
      generate: async () => (await import('../codeGen/pello')).generate,
      text: async () => (await import('../codeGen/pello')).text,
      devices: async () => (await import('../BlockEditor/ConfigData/startDevices')).startDevices('Pello'),
      blocks: async () => (await import('../BlockEditor/Blocks/Pello/Pello_Blocks')).pelloBlocks,
      python: { startThread: 'start_thread', stopProgram: 'stop_program' },
      hasRandom: true,
      errors: 'PelloPythonErrorProcessor',
      // Goes by `mode` alone: 'Text' runs Python without Step, and everything else runs as blocks
      // with Step.
      runner: ({ mode }) => (mode === 'Text' ? livePython : liveBlocks),
      monitor: async () => (await import('../MonitorSystem/pelloLink')).followPelloValues(),
      stepwiseRunner: async () => (await import('../jsinterpreter')).loadPelloRunner(),
      panels: {
        robot: async () => (await import('../layout/robot/RobotPanel')).RobotPanel,
        drive: async () => (await import('../layout/remoteControl/PelloRemoteControl')).PelloRemoteControl,
        devices: async () => (await import('../layout/devices/devicesPanel')).loadDevicesPanel('Pello'),
      },
      help: async () => (await import('../HelpSystem/composed')).help,
      examples: 'Pello',
    },
  },
  platform: {
    page: async () => (await import('../HardwareInterface/PelloDibbit/PelloDibbitWebBLE')).PelloDibbitWebBLE,
    app: async () => (await import('../HardwareInterface/PelloDibbit/PelloDibbitBLE')).PelloDibbitBLE,
  },
  joins: [async () => (await import('../BlockEditor/followRobot')).followRobot()],
  follows: [
    async () => {
      // The live controller must hear the robot's reports before the views that show its readings do.
      const [{ followRobot }, { pelloController }] = await Promise.all([
        import('../layout/robot/smallRobot'),
        import('../HardwareInterface/controllers/OrvanePelloController'),
      ]);
      // The array is evaluated from left to right, so `start()` is called, and runs up to its
      // first await, before `followRobot()` is. Both modules are there by then, so no import comes
      // between the two calls. `Promise.all` waits for both and rejects if one fails.
      await Promise.all([pelloController.start(), followRobot()]);
    },
  ],
  beside: async () => (await import('../layout/RunWaitNotice')).RunWaitNotice,
  tutorials: async () => (await import('../data/tutorials/robots')).kit,
} satisfies ProductLine;
