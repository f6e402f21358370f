// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { BlockEditor } from '../src/BlockEditor/BlockEditorAccess';
import { createDibbitBlocks } from '../src/BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { dibbitLive } from '../src/BlockVM/dibbitLive';
import { VMDriver } from '../src/BlockVM/VMDriver';
import type { ExampleRecord } from '../src/data/ExamplesData';
import { unknownChoices } from './blocks/everyBlock';
import { pass } from './clock';
import { highlighter } from './judges/unlit';
import { connectRobot } from './robots/connected';

/**
 * Loads the Dibbit examples into a workspace, and runs some of them on a connected robot. The
 * first test compares each program before and after loading; the others start one by name, let
 * time go by with pass and look at the robot's path or log. The blocks must be created before
 * anything is loaded. The driver is shared between run and the cleanup after each test, which
 * stops it.
 */
const { Workspace, Xml } = BlockEditor;
const { blocks: examples } = JSON.parse(
  readFileSync('webapp/public/static/sample_files/sampleFilesDataDibbit.json', 'utf8'),
) as { blocks: ExampleRecord[] };

beforeAll(() => createDibbitBlocks());

function load(program: string) {
  const workspace = new Workspace();
  Xml.domToWorkspace(Xml.textToProgram(program), workspace);
  return workspace;
}

/** Every block of a program with its fields, typed values included. */
const contents = (program: Element): string[] =>
  [...program.querySelectorAll('block, shadow')]
    .map((block) => {
      const fields = [...block.children].filter(({ nodeName }) => nodeName.toLowerCase() === 'field');
      const values = fields.map((field) => `${field.getAttribute('name')}=${field.textContent}`).sort();
      return `${block.nodeName} ${block.getAttribute('type')} ${values.join(' ')}`;
    })
    .sort();

test.each(examples)('$name is made of blocks, choices and values that the editor knows', ({ file }) => {
  const program = String(file.workspace);
  const workspace = load(program);
  // Whatever the editor drops or changes on loading makes the two lists differ. Both are sorted,
  // so the order of the blocks does not count.
  expect(contents(Xml.workspaceToDom(workspace))).toEqual(contents(Xml.textToProgram(program)));
  expect(unknownChoices(workspace)).toEqual([]);
});

describe('on a robot', () => {
  let driver: VMDriver;

  async function run(name: string) {
    const { robot } = await connectRobot();
    const example = examples.find((each) => each.name === name);
    driver = new VMDriver({ line: dibbitLive, highlighter, loadProgram: load });
    const loaded = driver.setVMCode(String(example?.file.workspace));
    driver.startVM();
    // Time has to go by before the load is awaited: if loading waits for a timer that only pass
    // moves on, awaiting it first would hang.
    await pass(100);
    await loaded;
    return robot;
  }

  afterEach(async () => {
    driver.stopVM();
    // What is still pending after the stop runs out here, before the real timers come back.
    await pass(500);
    vi.useRealTimers();
  });

  // How far from its start the robot ends, in steps of 78 mm.
  test.each([
    ['Drive a square', 0],
    ['Out of the maze', 2.8],
    ['Robot dance', 0],
    ['Send a message', 0],
    ['Race against the clock', 3.9],
    ['Count the laps', 0],
    ['Follow a list', 1],
    ['Flower of triangles', 0],
  ])('%s ends %f steps from where it began', async (name, steps) => {
    const { body } = await run(name);
    // A copy of the first point; with an empty trail it is {}, and the distance is then measured
    // from 0, 0.
    const start = { ...body.trail[0] };
    // Ends early once no script is left. A program that still runs after 60 rounds fails at the
    // next line.
    for (let seconds = 0; seconds < 60 && driver.store.get().hasScripts; seconds += 1) await pass(1000);
    expect(driver.store.get().hasScripts).toBe(false);
    // A robot that never moved would also end 0 steps away, so the path must have more than one
    // point.
    expect(body.trail.length).toBeGreaterThan(1);
    // One decimal allows less than 0.05 steps, which is 3.9 mm; 2.8 steps are 218.4 mm.
    expect(Math.hypot(body.x - (start.x ?? 0), body.y - (start.y ?? 0)) / 78).toBeCloseTo(steps, 1);
  });

  test('Bump and turn drives on after each crash', async () => {
    const robot = await run('Bump and turn');
    await pass(30_000);
    expect(robot.log.filter((line) => line.startsWith('DRIVE ')).length).toBeGreaterThan(2);
  });

  test('Ask the robot answers at each press of its button', async () => {
    const robot = await run('Ask the robot');
    await pass(5000);
    for (const answer of [1, 2]) {
      robot.press('up');
      await pass(500);
      robot.release();
      await pass(3000);
      // The log is not emptied between the presses, so it holds one answer after the first and two
      // after the second.
      expect(robot.log.filter((line) => /^ACT [13]$/.test(line))).toHaveLength(answer);
    }
  });

  test('Traffic light drives at the first ball, which is green, and stops at the red one', async () => {
    const robot = await run('Traffic light');
    robot.body.holdBall();
    await pass(1000);
    expect(robot.body.motion).not.toBeNull();
    robot.body.holdBall();
    await pass(1000);
    expect(robot.body.motion).toBeNull();
  });
});
