// @vitest-environment jsdom
/** Programs of the construction kit, on the block machine and as Python, against its stand-in. */
import { readFileSync } from 'node:fs';
import { type HostRunEnd, loadPythonRuntime, type PythonRuntime } from '@pelmora/python-runtime';
import { topLevelNames } from '@pelmora/robot-api';
import { pelloApi } from '@pelmora/robot-api/pello';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { createPelloBlocks } from '../src/BlockEditor/Blocks/Pello/Pello_Blocks';
import { pelloToolbox } from '../src/BlockEditor/Blocks/Pello/Pello_Toolbox';
import { blockEditorCoreBehaviors } from '../src/BlockEditor/Core/blockEditorCoreBehaviors';
import { pelloLive } from '../src/BlockVM/pelloLive';
import { VMDriver } from '../src/BlockVM/VMDriver';
import { genPelloCode, genPelloHeaders } from '../src/codeGen/pello';
import { PRINTCONSOLECONTROLLER } from '../src/controls/console';
import type { ExampleRecord } from '../src/data/ExamplesData';
import { GlobalEventSystem } from '../src/GlobalEventSystem';
import { getInterface } from '../src/HardwareInterface/HWInterface';
import { VMPythonInterpreterController } from '../src/PyWorkerVM/PyWorkerVMController';
import { pelloRobot } from '../src/PyWorkerVM/pelloRobot';
import { buildEveryBlock, registeredTypes } from './blocks/everyBlock';
import { pass } from './clock';
import * as blocks from './judges/blocks';
import { openProgram } from './judges/openProgram';
import { ruffErrors } from './judges/python';
import { highlighter } from './judges/unlit';
import { createLocalWorker } from './localWorker';
import { addDevice, configureRobot, emptyRobot } from './robots/configured';
import { arm, type Build, readyPello, trundle } from './robots/connectedPello';
import type { DemoPello } from './robots/pello';

// Vitest lifts this above the imports, so a module that reads the product line while it loads
// already finds 'pello'.
vi.hoisted(() => {
  Object.assign(import.meta.env, { VITE_PRODUCT_LINE: 'pello' });
});

// A workspace without a view has nothing to light up.
vi.mock('../src/HighlightManager');

/**
 * The path is relative to the working directory, so the tests have to start in the folder that
 * holds webapp.
 */
const examples: Record<'blocks' | 'python', ExampleRecord[]> = JSON.parse(
  readFileSync('webapp/public/static/sample_files/sampleFilesDataPello.json', 'utf8'),
);

/**
 * Loaded once and shared: the Python runs through runPython use it inside their local worker, and
 * the last tests call it directly.
 */
let runtime: PythonRuntime;
beforeAll(async () => {
  createPelloBlocks();
  blockEditorCoreBehaviors();
  runtime = await loadPythonRuntime();
});
// Closing comes first, while the test's clock is still in place. The extra second then lets timers
// left over from closing run out before real time returns. Tests that never installed fake timers
// skip that wait.
afterEach(async () => {
  // A robot that stayed connected would go on reporting when the page is gone.
  await (await getInterface())?.closeConnection();
  if (vi.isFakeTimers()) await pass(1000);
  vi.useRealTimers();
});

/** Somebody presses the bumper after a second. */
async function watch(robot: DemoPello, isOver: () => boolean) {
  // The limit is 60 seconds on the test's clock. A program that never ends leaves the loop and
  // fails at the expectation below it.
  for (let ms = 0; ms < 60_000 && !isOver(); ms += 10) {
    // Pressed at 1000 ms and released at 1200 ms, counted from the start of watching. A program
    // that ends earlier sees no press.
    if (ms === 1000 || ms === 1200) robot.pressBumper(ms === 1000);
    await pass(10);
    // Gives Node's event loop a turn between the steps, for work that moving the clock alone
    // doesn't carry out.
    await new Promise(setImmediate);
  }
  expect(isOver()).toBe(true);
  return { moves: [...robot.log], printed: PRINTCONSOLECONTROLLER.consoleToString() };
}

/**
 * The console is shared by all runs and watch reads its whole text, so it has to be emptied before
 * each one.
 */
async function fresh(build: Build) {
  PRINTCONSOLECONTROLLER.clearConsole();
  return (await readyPello(build)).robot;
}

/**
 * The program counts as over once the driver's store has no scripts left. Stopping the driver
 * comes after the result is taken.
 */
async function runBlocks(build: Build, xml: string) {
  const robot = await fresh(build);
  const driver = new VMDriver({ line: pelloLive, highlighter, loadProgram: openProgram });
  await driver.setVMCode(xml);
  driver.startVM();
  const seen = await watch(robot, () => !driver.store.get().hasScripts);
  driver.stopVM();
  await pass(500);
  return seen;
}

/**
 * Takes the code as a function because it is called only after the robot is connected. Code
 * generated from blocks is thus written while this build is the one in place.
 */
async function runPython(build: Build, code: () => string) {
  const robot = await fresh(build);
  const python = new VMPythonInterpreterController(pelloRobot, {
    useStandbyWorker: false,
    createWorker: () => createLocalWorker(runtime),
  });
  // Stays undefined until the run reports its end, which is what watch polls for. It tells whether
  // the program finished or failed.
  let end: HostRunEnd | undefined;
  python.runEnded.registerCallback((ended) => {
    end = ended;
  });
  // Not awaited, because the program can only get on while watch moves the clock.
  void python.runProgram({ code: code() });
  const seen = await watch(robot, () => !!end);
  python.stopWorker();
  await pass(500);
  return { ...seen, end, robot };
}

/**
 * genPelloCode gets no workspace passed in, so the program has to be opened first, in the same
 * call.
 */
const generated = (xml: string) => () => {
  openProgram(xml);
  return genPelloCode(true);
};

// The block run sets the standard. The Python generated from the same workspace and the Python
// stored under the same name must both match its moves and its printed text, and must finish.
// Asking for more than two moves keeps two idle runs from passing as equal.
test.each(examples.blocks)('$name makes the same moves as blocks and as Python', async ({ name, file }) => {
  // Searches the whole configuration as text, so 'Arm' anywhere in it selects the arm build.
  const build = JSON.stringify(file.rerozIonfig).includes('Arm') ? arm : trundle;
  const written = String(examples.python.find((each) => each.name === name)?.file.textContent);
  const ofBlocks = await runBlocks(build, String(file.workspace));
  expect(ofBlocks.moves.length).toBeGreaterThan(2);
  expect(ofBlocks.moves.join()).not.toContain('refused');
  for (const code of [generated(String(file.workspace)), () => written]) {
    expect(await runPython(build, code)).toMatchObject({ ...ofBlocks, end: { reason: 'finished' } });
  }
  expect(written).toContain(genPelloHeaders('python', true));
});

// Each typed text is printed four times: from a variable, as it stands, and joined with itself,
// after being stored by a set block. What counts is that both sides agree, so no expected text is
// written down here.
test('typed numbers are printed alike as blocks and as Python, in each run', async () => {
  const { block, get, join, math, print, scalar, set, started } = blocks;
  const x = scalar('x');
  const printing = ['2.5', '5', '007', '+49 170 123', 'Hello'].flatMap((typed) => [
    ...[set(x, typed), print(get(x)), print(typed), print(join(get(x), typed))],
  ]);
  // Blocks passed as first go ahead of the printing, so a precision set there holds for every
  // print. The helpers build types that start with dibbit_, which are renamed here to the pello_
  // types.
  const xml = (...first: blocks.Xml[]) =>
    blocks
      .program([x], [started, ...first, ...printing, print(math('2.5', '+', 0))])
      .replaceAll('dibbit_', 'pello_');
  const rounded = xml(block('console_set_print_precision', {}, { PRECISION: '1' }));
  // The plain program runs again after the rounded one. If the precision of 1 lived on into the
  // next run on one side only, the third pair would differ.
  for (const each of [xml(), rounded, xml()]) {
    const { printed } = await runPython(trundle, generated(each));
    expect((await runBlocks(trundle, each)).printed).toBe(printed);
  }
});

// The space after 90 makes the pattern match the whole angle: neither TURN_FOR 900 nor TURN_FOR
// -90 would do.
test('what stops the robot is near enough for its colour: Green means right turns right', async () => {
  const { file } = examples.blocks.find(({ name }) => name === 'Green means right')!;
  expect((await runBlocks(trundle, String(file.workspace))).moves.join()).toMatch(/TURN_FOR 90 /);
});

describe('a block and its Python send the same line', () => {
  // Ports count from 1 here but from 0 in the commands. The motor on port 2 appears as SPIN 1, the
  // bumper on port 1 as SET_SWITCH_LED 0, and the drivetrain on 4 and 3 as brakes 3 and 2.
  const kit: Build = [
    ['Drivetrain', [4, 3]],
    ['Motor', [2], 'lift'],
    ['LEDBumper', [1], 'bumper'],
    ['Eye', []],
  ];
  // The type of a value decides its place: strings become fields, numbers become number blocks
  // plugged into an input. The following block is nested inside this one, as Blockly's XML wants
  // it.
  const block = (type: string, contents: Record<string, string | number>, next = '') =>
    `<block type="pello_${type}">${Object.entries(contents)
      .map(([name, value]) =>
        typeof value === 'string'
          ? `<field name="${name}">${value}</field>`
          : `<value name="${name}"><shadow type="math_number"><field name="NUM">${value}</field></shadow></value>`,
      )
      .join('')}${next && `<next>${next}</next>`}</block>`;
  const MOTOR = 'lift';
  // The rows form one program, so their order matters: a velocity holds for the rows after it.
  // Turn velocity -150 is limited to -100 and sent as -50; a left turn then flips it to TURN 50,
  // while TURN_FOR takes the sign from the direction only and the speed as 50. Distances are
  // rounded after scaling: 1 inch gives 57, but 4 inches give 229, not 228. Turning to heading 0
  // is sent as 360.
  const rows: [string, Record<string, string | number>, ...string[]][] = [
    ['drivetrain_drive_for', { DIRECTION: 'rev', AMOUNT: 4, UNITS: 'in' }, 'DRIVE_FOR -229 25'],
    ['drivetrain_set_drive_rotation', { ROTATION: 370 }, 'SET_HEADING 370'],
    ['drivetrain_turn_to_heading', { HEADING: 350 }, 'TURN_TO 350 25'],
    ['drivetrain_set_drive_heading', { HEADING: -90 }, 'SET_HEADING 270'],
    ['drivetrain_set_turn_velocity', { VELOCITY: -150 }, 'SET_TURNRATE -50'],
    [
      'drivetrain_turn_for',
      { TURNDIRECTION: 'left', AMOUNT: 90.5, anddontwait_mutator: 'true' },
      'TURN_FOR -90 50',
    ],
    ['drivetrain_turn', { TURNDIRECTION: 'left' }, 'TURN 50'],
    ['drivetrain_set_drive_stopping', { MODE: 'hold' }, 'SET_MOTOR_BRAKE 3 3', 'SET_MOTOR_BRAKE 2 3'],
    [
      'drivetrain_drive_until',
      { DIRECTION: 'rev', OBSTACLES: 'crash', anddontwait_mutator: 'true' },
      'DRIVE_UNTIL 1 -25',
    ],
    ['drivetrain_stop_driving', {}, 'DRIVE_STOP 3'],
    ['drivetrain_set_drive_velocity', { VELOCITY: -40 }, 'SET_VELOCITY -20'],
    [
      'drivetrain_drive_until',
      { DIRECTION: 'fwd', OBSTACLES: 'crash', anddontwait_mutator: 'true' },
      'DRIVE_UNTIL 1 -20',
    ],
    // At speed 0 it never gets there. The program must not wait for that.
    ['drivetrain_set_drive_velocity', { VELOCITY: 0 }, 'SET_VELOCITY 0'],
    ['drivetrain_drive_for', { DIRECTION: 'fwd', AMOUNT: 1, UNITS: 'in' }, 'DRIVE_FOR 57 0'],
    ['drivetrain_set_turn_velocity', { VELOCITY: 0 }, 'SET_TURNRATE 0'],
    ['drivetrain_turn_for', { TURNDIRECTION: 'left', AMOUNT: 90 }, 'TURN_FOR -90 0'],
    ['drivetrain_turn_to_heading', { HEADING: 0 }, 'TURN_TO 360 0'],
    ['drivetrain_set_drive_timeout', { TIMEOUT: 1.5 }, 'SET_TIMEOUT 1500'],
    ['motion_spin_for', { MOTOR, DIRECTION: 'rev', AMOUNT: 0.5, UNITS: 'rev' }, 'SPIN_FOR 1 -180'],
    ['motion_set_motor_position', { MOTOR, DEGS: 2, UNITS: 'rev' }, 'SET_MOTOR_POS 1 720'],
    ['motion_set_motor_velocity', { MOTOR, VELOCITY: 60 }, 'SET_MOTOR_VEL 1 20'],
    ['motion_spin', { MOTOR, DIRECTION: 'rev' }, 'SPIN 1 -20'],
    ['motion_set_motor_velocity', { MOTOR, VELOCITY: 0 }, 'SET_MOTOR_VEL 1 0'],
    ['motion_spin', { MOTOR, DIRECTION: 'fwd' }, 'SPIN 1 0'],
    ['motion_spin_for', { MOTOR, DIRECTION: 'fwd', AMOUNT: 90, UNITS: 'deg' }, 'SPIN_FOR 1 90'],
    ['motion_spin_to_position', { MOTOR, AMOUNT: 5, UNITS: 'deg' }, 'SPIN_TO 1 5'],
    ['motion_stop_motor', { MOTOR }, 'STOP_MOTOR 1 0'],
    ['motion_set_motor_timeout', { MOTOR, TIMEOUT: -2 }, 'SET_MOTOR_TIMEOUT 1 0'],
    ['motion_set_motor_torque', { MOTOR, TORQUE: 250 }, 'SET_ILIMIT 1 100'],
    ['looks_set_bumper_color', { BUMPER: 'bumper', COLOR: 'red' }, 'SET_SWITCH_LED 0 -100'],
    ['looks_set_bumper_brightness', { BUMPER: 'bumper', AMOUNT: 0 }, 'SET_SWITCH_LED 0 0'],
    ['sensing_set_gyro_heading', { VALUE: 450 }, 'SET_HEADING 450'],
    ['sensing_eye_set_range', { MODE: 'far' }, 'SET_SENSOR_PROX 2'],
    ['sensing_eye_set_light_power', { POWER: -5 }, 'SET_SENSOR_LED 0'],
  ];
  // Goes from the last row to the first, since each block has to contain the finished text of the
  // one after it.
  const stack = rows.reduceRight((next, [type, contents]) => block(type, contents, next), '');
  const xml = `<xml>${block('events_when_started', {}, stack)}</xml>`;
  // A row may expect several lines: setting the drive's stopping mode sends one for each of its
  // two motors.
  const lines = rows.flatMap(([, , ...sent]) => sent);

  // Compares the complete log, so a missing, extra or swapped line fails as well as a wrong
  // number.
  test('on the block machine', async () => expect((await runBlocks(kit, xml)).moves).toEqual(lines));
  test('as Python', async () => expect((await runPython(kit, generated(xml))).moves).toEqual(lines));
});

describe('a Python program', () => {
  // Returns a function because runPython expects one. The headers come first, so line numbers in
  // errors count them too.
  const program =
    (...lines: string[]) =>
    () =>
      `${genPelloHeaders()}${lines.join('\n')}`;

  // The first print follows a turn that isn't waited for, so is_moving must already know of that
  // command. A left turn of 90 from heading 0 reads as 270. Asking for the crash clears it, hence
  // True and then False within one print.
  test('reads what its last command has changed, and each crash once', async () => {
    const { printed } = await runPython(
      trundle,
      program(
        'drivetrain.turn_for(LEFT, 90, wait=False)',
        'print(drivetrain.is_moving())',
        'while drivetrain.is_moving(): wait(5, MSEC)',
        'drivetrain.drive_until(CRASH)',
        'print(drivetrain.get_heading(), inertial.get_crashed(), inertial.get_crashed(), bumper.is_pressed())',
        'print(Motor("Motor", 7).is_stopped())',
      ),
    );
    expect(printed).toBe('True\n270 True False False\nFalse\n');
  });

  // At most three decimals are allowed in the seconds, so a float tail such as 0.30000000000000004
  // would fail. The milliseconds must end in .0.
  test('tells its time in whole milliseconds', async () => {
    const { printed } = await runPython(
      trundle,
      program('for _ in range(5):', '    wait(70, MSEC)', '    print(timer.time(), timer.time(MSEC))'),
    );
    expect(printed).toMatch(/^(\d+\.\d{1,3} \d+\.0\n){5}$/);
  });

  test.each([
    ['Motor("Motor", "0 1\\nDRIVE").spin(FORWARD)', 'RobotError'],
    ['drivetrain.drive(LEFT)', 'ValueError'],
    ['drivetrain.drive_for(FORWARD, "far")', 'TypeError'],
  ])('that fails at %s names that line, and the robot stops', async (line, name) => {
    // The turn gets the robot moving first; otherwise its standing still at the end would prove
    // nothing.
    const code = program('drivetrain.turn(LEFT)', line);
    const { end, robot } = await runPython(trundle, code);
    // The failing line is the last one, so its number equals the count of lines, headers included.
    // The doubled backslash in the first case stays an escape inside the Python string and adds no
    // line.
    expect(end).toMatchObject({ error: { name, line: code().split('\n').length } });
    expect(robot.isMoving).toBe(false);
  });

  test('goes on without what the robot refuses, as blocks do', async () => {
    const missed = vi.fn();
    const stopListening = GlobalEventSystem.subscribe('HWInterface.CommandRefused', missed);
    const { end, moves } = await runPython(
      trundle,
      program('Motor("Motor", 1).spin(FORWARD)', 'drivetrain.turn(LEFT)'),
    );
    // Unsubscribed before the expectations, so a failing one can't leave the listener behind for
    // later tests.
    stopListening();
    expect([end, moves, missed.mock.calls.length]).toEqual([
      { reason: 'finished' },
      ['(refused) SPIN 1 17', 'TURN -25'],
      1,
    ]);
  });

  // The finally clause still tries to drive after stop_program. That command must not reach the
  // robot, so the log may not contain DRIVE 25.
  test('leaves the robot driving when it runs out, but not when it stops itself', async () => {
    expect((await runPython(trundle, program('drivetrain.turn(LEFT)'))).robot.isMoving).toBe(true);
    const stopping = program(
      'drivetrain.turn(LEFT)',
      'try: stop_program()',
      'finally: drivetrain.drive(FORWARD)',
    );
    const { robot } = await runPython(trundle, stopping);
    expect([robot.isMoving, robot.log.includes('DRIVE 25')]).toEqual([false, false]);
  });
});

test('every block, with every choice, becomes Python that the module takes', async () => {
  await configureRobot('Pello');
  const own = registeredTypes('pello').filter((type) =>
    /^pello_(drivetrain|motion|magnet|looks|sensing|console)/.test(type),
  );
  buildEveryBlock(openProgram(), own, {
    startHat: 'pello_events_when_started',
    print: 'pello_console_print',
  });
  const code = genPelloCode();
  expect(ruffErrors(code, pelloApi)).toEqual([]);
  const status = pelloRobot.takeStatus(true);
  // No robot is connected here. The callback answers each message with a status and reports each
  // command that has an identifier as completed, so blocks that wait for a result go on at once.
  const { end } = await runtime.run({ code, modules: pelloRobot.modules }, ({ uuid }, run) => {
    run.receive({ command: 'StatusUpdate', status });
    if (uuid) run.receive({ command: 'CommandResult', uuid, completed: true, error_name: '' });
  });
  expect(end).toEqual({ reason: 'finished' });
});

test('completion and help name just what the Python module has', async () => {
  const names = (rows: { name: { python?: string } }[]) => rows.map(({ name }) => name.python ?? '');
  // Both lists are compared sorted and in full, so a name missing on either side fails. RobotError
  // is added by hand, and the Python below lists exceptions without their members to match.
  const described = [
    ...topLevelNames(pelloApi, 'python'),
    ...pelloApi.classes.flatMap(({ name, members }) =>
      names(members).map((member) => `${name.python}.${member}`),
    ),
    'RobotError',
  ].filter((name) => !name.endsWith('()'));
  const code = `import pello
for name, thing in vars(pello).items():
    if name[0] != "_":
        print(name)
        if isinstance(thing, type) and not issubclass(thing, Exception):
            for member in dir(thing):
                if member[0] != "_": print(f"{name}.{member}")`;
  const { output } = await runtime.run({ code, modules: pelloRobot.modules });
  expect(output.trim().split('\n').sort()).toEqual(described.sort());
});

// Needs no connection: the devices are only entered in an empty configuration. The pattern is
// anchored and runs on into console and logic, so one category too many fails too. The hint to add
// devices belongs to the empty build alone.
test.each<[Build, string]>([
  [[], 'gyro'],
  [[['Zipster', [4, 1]]], 'drivetrain gyro'],
  [trundle, 'drivetrain gyro magnet bumper eye'],
  [arm, 'motion magnet gyro eye'],
])('the palette of %j offers %s', async (build, categories) => {
  await emptyRobot('Pello');
  for (const [type, ports] of build) addDevice(type, ports);
  const offered = [...pelloToolbox().matchAll(/<category [^>]*id="(\w+)"/g)].map(([, id]) => id);
  expect(offered.join(' ')).toMatch(new RegExp(`^${categories} console logic`));
  expect(pelloToolbox().includes('Add motors and sensors under “Devices”.')).toBe(build.length === 0);
});
