// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { block, print, program, started, type Xml } from '../../tests/judges/blocks';
import { openProgram } from '../../tests/judges/openProgram';
import { addDevice, emptyRobot } from '../../tests/robots/configured';
import { createDibbitBlocks } from '../BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { Actions } from '../flux';
import { allLines } from '../lines';
import type { LineId } from '../lines/types';
import { genPelloUserCode } from './pello';
import { runSarvikCode } from './sarvik';

const built = vi.hoisted(() => ({ line: 'dibbit' as LineId }));
vi.mock('../lines', async (original) => {
  const module = await original<typeof import('../lines')>();
  return {
    ...module,
    get currentLine() {
      return module.allLines[built.line];
    },
  };
});

const open = (...scripts: Xml[][]) => openProgram(program([], ...scripts));

/** A line's blocks and generators, with Dibbit's names for the common blocks beside its own. */
async function build(line: LineId, ...scripts: Xml[][]) {
  built.line = line;
  const robot = allLines[line].robots.brain;
  createDibbitBlocks();
  (await robot.blocks?.())?.create();
  open(...scripts);
  const alerts: string[] = [];
  vi.spyOn(Actions, 'showAlertMessage').mockImplementation((text) => void alerts.push(text));
  return { generate: await robot.generate!(), alerts };
}

const wait = block('control_wait', { DURATION: 1 }, {}, { id: 'w' });

test('Pello lights its blocks for one program only, and says why there is none', async () => {
  const { generate, alerts } = await build('pello', [started, wait]);
  expect(generate('python', true)).toMatch(
    /^#region Pelmora.*\nimport math\n[\s\S]*#endregion.*\n[\s\S]*highlight_block\('w'\)\n.*wait.*\n.*unhighlight_block\('w'\)\n\nstart_thread\(when_started1\)\n$/,
  );
  expect(genPelloUserCode()).toBe(
    'def when_started1():\n    wait(1, SECONDS)\n\nstart_thread(when_started1)\n',
  );

  for (const scripts of [[], [[wait]], [[started, print(undefined)]]]) {
    open(...scripts);
    expect(generate('python')).toBeUndefined();
  }
  const texts = [/no program yet/, /under a start block/, /does not fit your robot/];
  expect(alerts).toEqual(texts.map((text) => expect.stringMatching(text)));
});

test('the playground shows the bare code, and runs it under a header', async () => {
  const { generate, alerts } = await build('lumora', [started, wait]);
  expect(generate('python')).toBe(
    'def when_started1():\n    wait(1, SECONDS)\n\nlumora_thread(when_started1)\n',
  );
  expect(generate('python', true)).toMatch(
    /^import math\nimport random\nfrom pelmora_lumora import \*\n[\s\S]*highlight_block\('w'\)/,
  );
  expect(generate('js', true)).toMatch(
    /^var console_precision = 0; \n[\s\S]*highlightBlock\('w'\);[\s\S]*\nhighlightBlock\(""\);\n$/,
  );
  expect([runSarvikCode(), alerts]).toEqual([undefined, ['This program is for another robot.']]);
});

test('Kelda refuses a snapshot without a signature, even a loose one, once there is a vision sensor', async () => {
  const { generate, alerts } = await build('kelda');
  await emptyRobot('Kelda');
  open([block('kelda_sensing_snapshot')]);
  expect(generate('cpp')).toContain('pelmoraInit();');
  addDevice('Vision', [1]);
  open([block('kelda_sensing_snapshot')]);
  expect(generate('cpp')).toBeUndefined();
  expect(alerts).toEqual([expect.stringContaining('no signature')]);
});

test('Mibo drives in JavaScript with the words that the runner takes', async () => {
  const fields = { DIRECTION: 'rev', UNITS: 'in', anddontwait_mutator: 'true' };
  const { generate } = await build('mibo', [
    started,
    block('mibo_drivetrain_drive_for', { AMOUNT: 200 }, fields),
  ]);
  expect(generate('js')).toContain('drivetrain.driveFor("reverse", 200, "inches", false);');
});
