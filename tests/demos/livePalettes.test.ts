// @vitest-environment jsdom
/** The robots that blocks drive live: each line that a block of the palette sends changes something on the demo robot. */
import { afterEach, expect, test, vi } from 'vitest';
import { pass } from '../clock';
import type { Dibbit } from '../robots/dibbit';
import { type Pello, unseen } from '../robots/pello';
import { switchLine } from '../switchLine';

vi.setConfig({ testTimeout: 240_000 });
// A workspace without a view has nothing to light up.
vi.mock('../../src/HighlightManager');
afterEach(() => void vi.useRealTimers());

/** Blocks that the robot never hears of, and Python. */
const isForTheProgramAlone = /^mixed_|_(control|operator|data|console|comment|events|variable)s?_|_print/;

/**
 * These modules are imported only when an entry is called, which the test does after `switchLine`,
 * so that none of them is loaded here for the wrong line.
 */
const lines = {
  async dibbit() {
    const { connectRobot } = await import('../robots/connected');
    return {
      robot: (await connectRobot()).robot as Dibbit,
      live: (await import('../../src/BlockVM/dibbitLive')).dibbitLive,
    };
  },
  async pello() {
    const { readyPello } = await import('../robots/connectedPello');
    const kit: [string, number[], string?][] = [
      ['Drivetrain', [4, 3]],
      ['Motor', [2], 'lift'],
      ['LEDBumper', [1], 'bumper'],
      ['Eye', []],
    ];
    // The cast lets one test body serve both lines; `isNoticed` looks for `ports` to tell them
    // apart.
    return {
      robot: (await readyPello(kit)).robot as Dibbit,
      live: (await import('../../src/BlockVM/pelloLive')).pelloLive,
    };
  },
};

/** All that can be known of it, but for what it has heard. */
const stateOf = (robot: Dibbit) =>
  JSON.stringify(robot, (key, value) =>
    /^(options|received|air|device|bluetooth|heart|timer|ballTimer)$/.test(key) ? undefined : value,
  );

/** It is another than before, whatever it did until now. */
function isNoticed(robot: Dibbit, line: string): boolean {
  // A command that sets what is already so would change nothing: a stop sent to a resting robot
  // would look unheard. So the robot is first set driving and turning, with odd values for light,
  // mood, sound and heading.
  robot.body.start({ drive: 30, turn: 30 });
  Object.assign(robot, { glow: 'pink', mood: 'bored', sound: 'boo', eyeLight: 50, zeroHeading: 70 });
  robot.body.sight = 70;
  for (const port of 'ports' in robot ? (robot as Pello).ports : []) {
    port.go(70);
    Object.assign(port, { light: 50, velocity: 9 });
  }
  // Taken after the presets and just before the line arrives, so that a difference can be laid to
  // the line alone.
  const before = stateOf(robot);
  robot.receive(Uint8Array.from([0x20, 1, ...new TextEncoder().encode(line)]));
  return stateOf(robot) !== before;
}

test.each(['dibbit', 'pello'] as const)('%s', async (line) => {
  switchLine(line);
  const { robot, live } = await lines[line]();
  const { robotFor } = await import('../../src/lines');
  const { appState } = await import('../../src/AppInfo');
  const { startHat, blocks } = robotFor(appState.getAppState());
  const set = await blocks!();
  set.create();
  (await import('../../src/BlockEditor/Core/blockEditorCoreBehaviors')).blockEditorCoreBehaviors();
  const { buildEveryBlock, paletteTypes } = await import('../blocks/everyBlock');
  const { openProgram } = await import('../judges/openProgram');
  const { highlighter } = await import('../judges/unlit');
  const { VMDriver } = await import('../../src/BlockVM/VMDriver');
  const { BlockEditor } = await import('../../src/BlockEditor/BlockEditorAccess');
  const driver = new VMDriver({ line: live, highlighter, loadProgram: openProgram });

  const all = [...new Set(paletteTypes(set.toolbox()))];
  const types = all.filter((type) => !isForTheProgramAlone.test(type));
  const print = all.find((type) => type.endsWith('_print'))!;
  const sent = new Set<string>();
  for (const type of types) {
    const workspace = openProgram();
    const [first] = buildEveryBlock(workspace, [type], { startHat, print });
    if (first!.outputConnection || first!.isHatBlock()) continue;
    robot.received.length = 0;
    await driver.setVMCode(BlockEditor.Xml.domToText(BlockEditor.Xml.workspaceToDom(workspace)));
    driver.startVM();
    // The first two rounds, at 0 and 100 ms, run even if no script is reported yet. After that the
    // loop lasts while scripts remain, for at most 1200 rounds of 100 ms. A crash comes at 0,
    // 5000, 10000 and so on, a ball at 0, 7000, 14000, so blocks that wait for either can go on.
    for (let ms = 0; ms < 120_000 && (ms < 200 || driver.store.get().hasScripts); ms += 100) {
      // What it waits for happens.
      if (ms % 5000 === 0) robot.crash();
      if (ms % 7000 === 0) robot.body.holdBall();
      await pass(100);
    }
    for (const text of robot.log) sent.add(text);
    driver.stopVM();
    // What reaches `robot.received` in this half second is emptied before the next block runs.
    await pass(500);
  }
  const commands = [...sent].filter((text) => /^[A-Z]/.test(text));
  // Without this floor, a palette that sent nothing would pass the next check with an empty list.
  expect(commands.length).toBeGreaterThan(25);
  expect(commands.filter((text) => !unseen.includes(text.split(' ')[0]!) && !isNoticed(robot, text))).toEqual(
    [],
  );
  // Searches all that was gathered, not just `commands`, since a refusal need not begin with a
  // capital letter.
  expect([...sent].filter((text) => text.includes('refused'))).toEqual([]);
});
