/** The early-learning floor robot. Its blocks run live; it has no text projects. */
import { languages } from './shared/texts';
import type { ProductLine, RunnerChoice } from './types';

/**
 * Shared by each call of `runner` below; nothing is loaded until `load` is called.
 */
const liveBlocks: RunnerChoice = {
  async load() {
    // The three modules are fetched side by side, and one that fails makes the whole load fail.
    // The runner gets both its robot's live commands and the link over which they go.
    const [{ createBlockRunner }, { dibbitLive }, { smallRobotLink }] = await Promise.all([
      import('../BlockVM/blockRunner'),
      import('../BlockVM/dibbitLive'),
      import('../layout/robot/smallRobot'),
    ]);
    return createBlockRunner(dibbitLive, smallRobotLink);
  },
  steps: true,
};

/**
 * Names neither `keepsPrograms` nor `virtualOnly`, so the line counts as one whose page drives the
 * robot. With blocks as the only kind, it does not count as one that compiles.
 */
export default {
  languages,
  texts: [],
  logo: 'logo-orvane-dibbit',
  hasQuietTheme: true,
  robots: {
    brain: {
      id: 'dibbit',
      kinds: ['blocks'],
      startHat: 'dibbit_events_when_started',
      blocks: async () => (await import('../BlockEditor/Blocks/Dibbit/Dibbit_Blocks')).dibbitBlocks,
      generate: async () => {
        const { runDibbitCode } = await import('../codeGen/dibbit');
        // The two arguments change places here: callers pass the language first, runDibbitCode
        // takes the highlighting first.
        return (language, highlight) => runDibbitCode(highlight, language);
      },
      runner: () => liveBlocks,
      stepwiseRunner: async () => (await import('../jsinterpreter')).loadDibbitRunner(),
      panels: { robot: async () => (await import('../layout/robot/RobotPanel')).RobotPanel },
      // The call is part of the loading, so asking for the monitor already starts following the
      // values.
      monitor: async () => (await import('../MonitorSystem/dibbitLink')).followDibbitValues(),
      help: async () => (await import('../HelpSystem/Dibbit')).help,
      examples: 'Dibbit',
    },
  },
  platform: {
    // Both entries give the class itself and not an instance, so whoever loads it has to create
    // the link.
    page: async () => (await import('../HardwareInterface/PelloDibbit/PelloDibbitWebBLE')).PelloDibbitWebBLE,
    app: async () => (await import('../HardwareInterface/PelloDibbit/PelloDibbitBLE')).PelloDibbitBLE,
  },
  follows: [
    async () => (await import('../layout/robot/smallRobot')).followRobot(),
    async () =>
      (
        await import('../HardwareInterface/controllers/OrvaneDibbitController')
      ).orvaneDibbitController.start(),
  ],
  tutorials: async () => (await import('../data/tutorials/Dibbit')).default.tutorial,
} satisfies ProductLine;
