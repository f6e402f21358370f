// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { createDibbitBlocks } from '../src/BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import type { ExampleRecord } from '../src/data/ExamplesData';
import { pass } from './clock';
import { finish, startAsJavaScript, startInVM } from './judges/livePrograms';
import { connectRobot } from './robots/connected';

const { blocks: examples } = JSON.parse(
  readFileSync('webapp/public/static/sample_files/sampleFilesDataDibbit.json', 'utf8'),
) as { blocks: ExampleRecord[] };

beforeAll(() => createDibbitBlocks());
afterEach(() => void vi.useRealTimers());

/** What the robot is told while it is shown green, then red, and its button is pressed. */
async function linesFor(start: typeof startInVM, program: string): Promise<string[]> {
  const { robot } = await connectRobot();
  const random = vi.spyOn(Math, 'random');
  const run = await start(program);
  // From here on only the program draws random numbers: both runs get the same.
  random.mockReturnValue(0.4);
  for (const color of ['green', 'red'] as const) {
    robot.body.forcedColor = color;
    await pass(2000);
  }
  robot.press('up');
  await pass(500);
  robot.release();
  await finish(run, 15);
  random.mockRestore();
  return robot.log;
}

test.each(examples)(
  '$name gives the robot the same moves as JavaScript as in the block machine',
  async ({ file }) => {
    const live = await linesFor(startInVM, String(file.workspace));
    expect(live.length).toBeGreaterThan(3);
    expect(await linesFor(startAsJavaScript, String(file.workspace))).toEqual(live);
  },
);
