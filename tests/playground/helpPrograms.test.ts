// @vitest-environment jsdom
/** The "Try it" of what a virtual robot senses is run in its first playground: something is to be found there. */
import { loadPythonRuntime, type PythonRuntime } from '@pelmora/python-runtime';
import { VirtualRCManager, virtualModels } from '@pelmora/robot-config';
import { beforeAll, expect, test, vi } from 'vitest';
import { appState } from '../../src/AppInfo';
import { BlockEditor } from '../../src/BlockEditor/BlockEditorAccess';
import { blockSet } from '../../src/BlockEditor/Blocks/PG';
import { genPGCode } from '../../src/codeGen/playground';
import { currentPalette, toProgram } from '../../src/HelpSystem/programs';
import { robotFor } from '../../src/lines';
import { getScenes } from '../../src/Playgrounds/LumoraPlaygroundData';
import { openProgram } from '../judges/openProgram';
import { play } from './play';

// Hoisted code runs before the imports of this file, so a module that reads the product line while
// it loads already finds it.
vi.hoisted(() => vi.stubEnv('VITE_PRODUCT_LINE', 'lumora'));

let python: PythonRuntime;
beforeAll(async () => {
  python = await loadPythonRuntime();
});

/** The seasons of a competition differ only in their camera. */
const models = virtualModels.filter((model) => !/(22|23|r24|d24|r25)$/.test(model) || model === 'rir24');

/** What is straight ahead is in direction 0, and nobody begins with experience. */
const mayBeNothing = /ai_sees_(direction|location)|home_location|robot_exp$/;

test.each(models)('%s', async (robotModel) => {
  await appState.setAppState({ robotModel, targetMode: 'Virtual' });
  VirtualRCManager.setCurrentModel(robotModel);
  blockSet.create();
  const [help, palette] = [await robotFor(appState.getAppState()).help(), await currentPalette()];
  // Faults are gathered, not thrown, so that one run names all the blocks of a robot that fail and
  // the loop still reaches the rest.
  const faults: string[] = [];
  for (const type of palette.entries.keys()) {
    if (!/^(pg|kelda|mibo|dibbit)_(sensing|events|actions_interact)_/.test(type)) continue;
    const scripts = help.example(type, palette);
    // A block without an example has nothing to run and is passed over.
    if (scripts.length === 0) continue;
    openProgram(BlockEditor.Xml.domToText(toProgram(scripts, palette)));
    // The program comes from the workspace that `openProgram` has just filled. A limit of 20
    // seconds takes the place of the usual 120, because many examples are tried for a robot.
    const { end, output, world } = await play(
      python,
      getScenes(robotModel)[0]!,
      genPGCode(true, 'python'),
      20,
    );
    // The order of these cases matters. An error comes first, since a failed program may have
    // printed nothing either. Actions are then judged by the game's figures, and the other blocks
    // by what they print.
    if (end.reason === 'error') faults.push(`${type}: ${end.error.message}`);
    else if (/^pg_actions/.test(type)) {
      // The template turns the pairs into text: `[['engine.experience', 5]]` becomes
      // "engine.experience,5". A round without an outcome becomes "undefined", which does not
      // match and so counts as a fault.
      if (!/minerals,1|experience,5/.test(`${world.round.outcome?.stats}`))
        faults.push(`${type}: does nothing`);
    } else if (output === '') faults.push(`${type}: prints nothing`);
    else if (output === '0\n' && /^pg_sensing/.test(type) && !mayBeNothing.test(type))
      faults.push(`${type}: finds nothing`);
  }
  expect(faults).toEqual([]);
});
