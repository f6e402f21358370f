// @vitest-environment jsdom
/** Programs of the workcell's arm, on the block machine and as Python, against its stand-in. */
import { readFileSync } from 'node:fs';
import { type HostRunEnd, loadPythonRuntime, type PythonRuntime } from '@pelmora/python-runtime';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { appState } from '../src/AppInfo';
import { BlockEditor } from '../src/BlockEditor/BlockEditorAccess';
import { armBlockSet } from '../src/BlockEditor/Blocks/Torra';
import { blockEditorCoreBehaviors } from '../src/BlockEditor/Core/blockEditorCoreBehaviors';
import { VMDriver } from '../src/BlockVM/VMDriver';
import { wendalLive } from '../src/BlockVM/wendalLive';
import { genTorraCode, genTorraConstructors, genTorraHeaders } from '../src/codeGen/torra';
import { PRINTCONSOLECONTROLLER } from '../src/controls/console';
import type { ExampleRecord } from '../src/data/ExamplesData';
import { GlobalEventSystem } from '../src/GlobalEventSystem';
import { DeviceConnectionState } from '../src/HardwareInterface/types/HWEnums';
import { armInterface } from '../src/HardwareInterface/Wendal/armInterface';
import { followArmValues } from '../src/MonitorSystem/wendal';
import { VMPythonInterpreterController } from '../src/PyWorkerVM/PyWorkerVMController';
import { wendalRobot } from '../src/PyWorkerVM/wendalRobot';
import { buildEveryBlock, paletteTypes } from './blocks/everyBlock';
import { outcome, pass } from './clock';
import type { StandInArm } from './controllers/arm';
import { connectedArm } from './controllers/connectedArm';
import { openProgram } from './judges/openProgram';
import { highlighter } from './judges/unlit';
import { createLocalWorker } from './localWorker';
import { emptyRobot } from './robots/configured';

// Hoisted code runs before the imports are evaluated, so a module that reads the product line
// while it loads already finds this one.
vi.hoisted(() => {
  Object.assign(import.meta.env, { VITE_PRODUCT_LINE: 'torra' });
});

// A workspace without a view has nothing to light up.
vi.mock('../src/HighlightManager');

/**
 * The path is relative to the working directory, so the tests have to be started from the folder
 * that holds `webapp`.
 */
const examples: Record<'blocks' | 'python', ExampleRecord[]> = JSON.parse(
  readFileSync('webapp/public/static/sample_files/sampleFilesDataWendal.json', 'utf8'),
);

let runtime: PythonRuntime;
let failures: { message: string; endsRun: boolean }[] = [];
beforeAll(async () => {
  await appState.setAppState({ hardwareTarget: 'arm' });
  await emptyRobot('Torra');
  armBlockSet.create();
  blockEditorCoreBehaviors();
  // The listener looks the variable up at each failure, so it goes on working after `readyArm` has
  // put a new array there.
  GlobalEventSystem.on('Arm.BlockFailed', (failure) => void failures.push(failure));
  runtime = await loadPythonRuntime();
});
afterEach(() => void vi.useRealTimers());

/**
 * Gives a connected and initialized arm. The console, failures and story are emptied last, so that
 * nothing from the preparation gets into the results that are compared.
 */
async function readyArm(): Promise<StandInArm> {
  const { arm } = await connectedArm({}, armInterface);
  await outcome(armInterface.initializeArm());
  PRINTCONSOLECONTROLLER.clearConsole();
  failures = [];
  // Emptied in place, as the arm holds this very array.
  arm.story.length = 0;
  arm.pace = 8;
  return arm;
}

/** Somebody presses the tower's button during the second move, and a brain's link goes meanwhile. */
async function watch(arm: StandInArm, isOver: () => boolean) {
  // Time goes on in steps of 10 ms until the run is over or a minute has passed. The check after
  // the loop turns a run that hangs into a failure.
  for (let ms = 0; ms < 60_000 && !isOver(); ms += 10) {
    if (ms === 100)
      GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', DeviceConnectionState.Disconnected);
    // The story has two entries once the second move is recorded. The look at the button's state
    // keeps it from being pressed again while that move lasts.
    if (arm.story.length === 2 && !arm.state.towerPressed) arm.pressTower(true);
    await pass(10);
    // Lets tasks run that wait for the event loop and not for the clock.
    await new Promise(setImmediate);
  }
  expect(isOver()).toBe(true);
  // Taken before the caller stops the run. The story and the undone list are copied, so later
  // entries cannot change the result.
  const { lights, state, strokes } = arm;
  return {
    strokes,
    undone: [...arm.undone],
    story: [...arm.story],
    lights,
    isStopped: state.controlStop,
    printed: PRINTCONSOLECONTROLLER.consoleToString(),
  };
}

async function runBlocks(xml: string) {
  const arm = await readyArm();
  const driver = new VMDriver({ line: wendalLive, highlighter, loadProgram: openProgram });
  await driver.setVMCode(xml);
  driver.startVM();
  // A hat that waits for the tower keeps a run going for ever.
  const seen = await watch(
    arm,
    () => !driver.store.get().hasScripts || (arm.state.controlStop && arm.lights[1] === 0),
  );
  // The result is already in hand. The 200 ms leave time for what the stop sets going, before
  // another run prepares its arm.
  driver.stopVM();
  await pass(200);
  return seen;
}

/**
 * Prepares and watches the arm just as `runBlocks` does, so both results can be compared as a
 * whole.
 */
async function runPython(code: string) {
  const arm = await readyArm();
  const createWorker = () => createLocalWorker(runtime);
  const python = new VMPythonInterpreterController(wendalRobot, { useStandbyWorker: false, createWorker });
  let end: HostRunEnd | undefined;
  // Registered before the program starts, so that even a very short run cannot end unheard.
  python.runEnded.registerCallback((ended) => {
    end = ended;
  });
  // Not awaited, because the program needs the time that `watch` lets pass.
  void python.runProgram({ code });
  const seen = await watch(arm, () => !!end);
  const error = end?.reason === 'error' ? `${end.error.name}: ${end.error.message}` : undefined;
  python.stopWorker();
  await pass(200);
  return { ...seen, error };
}

function generated(xml: string): string {
  // The generator is given no workspace, so the program has to be opened first.
  openProgram(xml);
  return genTorraCode(true, 'python');
}
/**
 * Puts the generated headers and constructors before a text written by hand, which can then use
 * names such as `arm` without making them.
 */
const written = (text: unknown) => `${genTorraHeaders('python')}${genTorraConstructors('python')}\n${text}`;
/**
 * The name has to match exactly: an unknown one gives the text "undefined" and no program.
 */
const example = (name: string) => String(examples.blocks.find((each) => each.name === name)?.file.workspace);

// The last example is left out. Whoever appends one brings the former last into this test, and
// leaves the new one out.
test.each(examples.blocks.slice(0, -1))(
  '$name makes the same moves as blocks and as Python',
  async ({ name }) => {
    const ofBlocks = await runBlocks(example(name));
    // More than three entries are wanted, since two runs that did nothing would also be equal. The
    // failures are read now because the next run empties them.
    expect([ofBlocks.story.length > 3, failures]).toEqual([true, []]);
    // The Python result also has an `error`. It is undefined after a good run, which `toEqual`
    // treats like a missing property.
    expect(await runPython(generated(example(name)))).toEqual(ofBlocks);
    const byHand = examples.python.find((each) => each.name === name);
    if (byHand) expect(await runPython(written(byHand.file.textContent))).toEqual(ofBlocks);
  },
);

test("the tower's button starts its script, which stops the arm; blocks keep silent about that, Python says it", async () => {
  // The button is pressed during the second move, so a third entry would mean that the arm went on
  // after the stop.
  const stopped = { isStopped: true, story: ['to 150 120 100', 'to 150 -120 100'] };
  expect(await runBlocks(example('A safe workcell'))).toMatchObject(stopped);
  expect(failures).toEqual([]);
  const error = 'ControlStopError: The arm has been stopped for safety.';
  expect(await runPython(generated(example('A safe workcell')))).toMatchObject({ ...stopped, error });
});

test('the pen draws what its example promises', async () => {
  const { strokes } = await runBlocks(example('The pen draws a square'));
  // Each side is a stroke of its own with two points, and the last ends at 140 -30, where the
  // first began.
  expect(strokes.map((stroke) => stroke.map(([x, y]) => `${x} ${y}`).join(' to '))).toEqual([
    ...['140 -30 to 200 -30', '200 -30 to 200 30', '200 30 to 140 30', '140 30 to 140 -30'],
  ]);
});

test('inches are converted, and a place out of reach is told at its block', async () => {
  const inInches = example('First moves')
    .replaceAll('>mm<', '>in<')
    .replace('>200<', '>10<')
    .replace('>100<', '>2<');
  // 10 inches are 254 mm, and 2 inches are 50.8, told as 51. Only the first 200 and the first 100
  // were replaced; the other numbers now count as inches, and the run ends at a place out of
  // reach.
  expect((await runBlocks(inInches)).story).toEqual(['to 254 0 51']);
  expect(failures[0]).toMatchObject({ message: expect.stringContaining('cannot reach'), endsRun: true });
});

test('every block of the palette is known to the block machine, and runs as Python', async () => {
  const workspace = openProgram();
  const types = paletteTypes(armBlockSet.toolbox()).filter((type) => /^wendal_|timer/.test(type));
  // Hats would keep the run going, and what it prints is to stay.
  const plain = types.filter((type) => !/when_|clear/.test(type));
  buildEveryBlock(workspace, plain, { startHat: 'torra_events_when_started', print: 'wendal_console_print' });
  const xml = BlockEditor.Xml.domToText(BlockEditor.Xml.workspaceToDom(workspace));
  const { Extension } = await wendalLive.load();
  // The extension gets a bare object that can only be listened to, enough to ask for its list.
  // Entries that are plain text have no opcode and become false.
  const known = new Extension({ on() {} } as never)
    .getInfo()
    .blocks?.map((each) => typeof each !== 'string' && each.opcode);
  // The hats and the clearing block are checked here too, although they are kept out of the
  // program that runs.
  expect(types.filter((type) => !known?.includes(type))).toEqual([]);

  // Its values are all 1, which the arm refuses. Any other error is the library's.
  const goesOn = generated(xml).replace(
    /^( +)(arm\.(?:move|set).*)$/gm,
    '$1try: $2\n$1except ArmError: pass',
  );
  // The pattern does not cross a line break, so FALSE and TRUE must be printed in that order on
  // one line.
  const { error, printed, undone } = await runPython(goesOn);
  expect([error, printed, undone]).toEqual([undefined, expect.stringMatching(/FALSE.*TRUE/), []]);
});

test('a Python program can catch a refusal, and sees a move that it does not wait for', async () => {
  const { printed, error } = await runPython(
    written(`try:
    arm.move_to(900, 0, 0)
except InvalidPositionError:
    print("far", arm.can_arm_reach_to(900, 0, 0))
arm.move_to(200, 0, 100, wait=False)
print(arm.is_done())
while not arm.is_done():
    wait(5, MSEC)
print(arm.get_x())
arm.move_to("1", 2, 3)`),
  );
  // The refusal is caught and the program goes on to print False while the arm moves and 200 on
  // arrival. Nothing catches the text "1" given as a number, so that error ends the run.
  expect([printed.trim().split('\n'), error]).toEqual([
    ['far False', 'False', '200'],
    "TypeError: Expected a number, but got '1'.",
  ]);
});

test("the monitor finds a reporter's row, and shows no old value without an arm", async () => {
  const arm = await readyArm();
  const monitor = followArmValues();
  const key = monitor.getKey('wendal_sensing_arm_position', { ARM: 'arm', AXIS: 'zaxis', UNITS: 'in' });
  // A height of 100 mm would read 3.9 here, as 100 / 25.4 is about 3.94.
  expect([key, monitor.getSensorValues()[key!]?.value]).toEqual(['wendalArmPositionSensingInInchesZ', '3.9']);
  arm.unplug();
  await pass(10);
  // This also holds the number of default rows at four.
  expect(monitor.defaultKeys?.map((each) => monitor.getSensorValues()[each]?.value)).toEqual(
    Array(4).fill('–'),
  );
});
