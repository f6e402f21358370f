/** The simulator edition: virtual robots in playgrounds. */
import {
  floatingPlayground,
  joinPlaygrounds,
  playgroundMonitor,
  playgroundTutorials,
  runsInPlayground,
  withPlaygroundButtons,
} from './shared/playgrounds';
import { languages } from './shared/texts';
import type { ProductLine } from './types';

/**
 * A line without anything to connect: `platform` is empty, and `runner` is `runsInPlayground`
 * itself, with no other branch to choose. `/^/` matches every name, so no playground is kept back
 * by its name. `withPlaygroundButtons()` gets no buttons of the line's own and so hands undefined
 * on in their place.
 */
export default {
  languages,
  texts: [
    'help',
    'text',
    'blockeditor-text',
    'programs',
    'blockeditor-devices',
    'blockeditor-controllers',
    'blockeditor-playground',
    'palettes',
    'playground',
    'python',
  ],
  learn: 'curriculum',
  virtualOnly: true,
  logo: 'logo-pelmora-lumora',
  hasQuietTheme: true,
  playgrounds: /^/,
  robots: {
    brain: {
      id: 'lumora',
      kinds: ['blocks', 'python'],
      startHat: 'pg_events_when_started',
      generate: async () => (await import('../codeGen/playground')).generate,
      // The same module as for `generate`: `import()` evaluates it once, so both loaders share
      // whatever state it holds.
      text: async () => (await import('../codeGen/playground')).text,
      blocks: async () => (await import('../BlockEditor/Blocks/PG')).blockSet,
      errors: 'LumoraPythonErrorProcessor',
      runner: runsInPlayground,
      monitor: playgroundMonitor,
      panels: { toolbar: withPlaygroundButtons() },
      help: async () => (await import('../HelpSystem/composed')).help,
      examples: 'PG',
    },
  },
  platform: {},
  joins: [joinPlaygrounds, async () => (await import('../BlockEditor/followRobot')).followRobot()],
  beside: floatingPlayground,
  tutorials: playgroundTutorials,
} satisfies ProductLine;
