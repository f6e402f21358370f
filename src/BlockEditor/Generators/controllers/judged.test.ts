// @vitest-environment jsdom
import { loadPythonRuntime } from '@pelmora/python-runtime';
import type { RobotApi } from '@pelmora/robot-api';
import { keldaApi } from '@pelmora/robot-api/kelda';
import { miboApi, miboFirstApi } from '@pelmora/robot-api/mibo';
import { playgroundApi } from '@pelmora/robot-api/playground';
import { torraApi } from '@pelmora/robot-api/torra';
import { wendalApi } from '@pelmora/robot-api/wendal';
import { VirtualRCManager } from '@pelmora/robot-config';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { buildEveryBlock, paletteTypes, registeredTypes } from '../../../../tests/blocks/everyBlock';
import {
  block,
  get,
  print,
  program,
  scalar,
  set,
  started,
  type Variable,
} from '../../../../tests/judges/blocks';
import { cppErrors, runCpp } from '../../../../tests/judges/cpp';
import { openProgram } from '../../../../tests/judges/openProgram';
import { microPythonErrors, ruffErrors, runPython } from '../../../../tests/judges/python';
import { play } from '../../../../tests/playground/play';
import { addDevice, configureRobot, emptyRobot, lineTypes } from '../../../../tests/robots/configured';
import { type AppStateRecord, appState, isForArm } from '../../../AppInfo';
import { genKeldaCode } from '../../../codeGen/kelda';
import { genMiboCode } from '../../../codeGen/mibo';
import { genTorraCode } from '../../../codeGen/torra';
import { getSceneRobot } from '../../../Playgrounds/LumoraPlaygroundData';
import { BlockEditor } from '../../BlockEditorAccess';
import { commonTypeOf } from '../../Blocks/aliases';
import { createDibbitBlocks } from '../../Blocks/Dibbit/Dibbit_Blocks';
import { blockSet as kelda } from '../../Blocks/Kelda';
import { blockSet as mibo } from '../../Blocks/Mibo';
import { armBlockSet, blockSet as torra } from '../../Blocks/Torra';

/** The only one of the three lines with an arm. */
vi.hoisted(() => vi.stubEnv('VITE_PRODUCT_LINE', 'torra'));

/**
 * Tests switch the state to an arm, a virtual robot or the first generation. Putting the first
 * state back after each test keeps that from reaching the next one.
 */
const usual = appState.getAppState();
afterEach(() => appState.setAppState(usual));

/**
 * The order of the prefixes matters: the first one names the start hat and the print block, so
 * `torra` has to stand before `wendal`.
 */
const lines = {
  Kelda: { set: kelda, api: keldaApi, generate: genKeldaCode, prefixes: ['kelda'] },
  Torra: { set: torra, api: torraApi, generate: genTorraCode, prefixes: ['torra', 'wendal'] },
  Mibo: { set: mibo, api: miboApi, generate: genMiboCode, prefixes: ['mibo'] },
};
type Line = keyof typeof lines;
type Language = 'cpp' | 'python';

/** Variable blocks come from the variables' own part of the palette; these loops would keep the rest from running. */
const isJudgedElsewhere = (type: string) =>
  /^(data_|control_(forever|wait_until|repeat_until|while)$)/.test(commonTypeOf(type));

/**
 * Fills a fresh workspace with the given blocks and generates its code. The caller must have set
 * the state, configured the robot and created the line's blocks before.
 */
function programOf(line: Line, language: Language, types: string[]): string {
  const [prefix] = lines[line].prefixes;
  const print = `${isForArm() ? 'wendal' : prefix}_console_print`;
  const workspace = openProgram();
  // The cameras come first, so that no cut between two scripts parts a snapshot from the blocks that read it.
  const isCamera = (type: string) => Number(/vision|snapshot|sensing_object_(count|exists)/.test(type));
  // `Number` turns the match into 1 or 0 so that the two can be subtracted; with `b` first,
  // cameras move to the front. The sort is stable, so the other blocks keep their order, and it
  // works on the filtered copy, not on the caller's list.
  const ordered = types.filter((type) => !isJudgedElsewhere(type)).sort((a, b) => isCamera(b) - isCamera(a));
  buildEveryBlock(workspace, ordered, { startHat: `${prefix}_events_when_started`, print });
  // A recording camera sees one object, and every function of the operators takes a 1.
  BlockEditor.Events.withoutEvents(() => {
    for (const number of workspace.getBlocksByType('math_number')) number.setFieldValue('1', 'NUM');
  });
  return lines[line].generate(false, language);
}

/** A program with remote control never ends. That it got through its scripts shows in the commands that it called. */
function neverRun(code: string, calls: string[], api: RobotApi): string[] {
  // Keeps the bare name of each call: `motor_1.spin(FORWARD)` leaves `spin`. The device is lost,
  // so one call of a name answers for every device that has it.
  const called = new Set(calls.map((call) => /(\w+)\(/.exec(call)?.[1]));
  // Takes the start scripts and the functions that begin with `on_`, each up to its first line
  // that is not indented.
  const scripts = code.match(/^def (when_started|on_).*\n( .*\n)+/gm)?.join('') ?? '';
  // Answers the names from the API that the scripts contain but the run never called. An empty
  // list means that no command was passed over.
  return api.classes
    .flatMap(({ members }) => members.flatMap(({ name }) => name.python ?? []))
    .filter((name) => scripts.includes(`.${name}(`) && !called.has(name));
}

/**
 * An empty list means no faults. C++ is checked here but not run; Python is run as well as
 * checked.
 */
async function faultsOf(code: string, language: Language, api: RobotApi): Promise<unknown[]> {
  if (language === 'cpp') return cppErrors(code, api);
  const { error, calls } = await runPython(code, api);
  // After an error the rest of the program has not run, so `neverRun` would only add every later
  // command to the list. The error alone is reported then.
  return [
    ...ruffErrors(code, api),
    ...(await microPythonErrors(code)),
    ...(error ? [error] : neverRun(code, calls, api)),
  ];
}

const first = { targetGen: 'First' } as const;

/** `lacks` names the registered blocks that such a program cannot hold. */
const robots: [name: string, Line, Language, RobotApi, Partial<AppStateRecord>, lacks?: RegExp][] = [
  ['Kelda', 'Kelda', 'cpp', keldaApi, {}],
  ['Kelda', 'Kelda', 'python', keldaApi, {}, /_arm_/],
  ['Torra', 'Torra', 'cpp', torraApi, {}],
  ['Torra', 'Torra', 'python', torraApi, {}],
  ['Mibo', 'Mibo', 'cpp', miboApi, {}],
  ['Mibo', 'Mibo', 'python', miboApi, {}],
  // It runs no Python.
  ['the first Mibo', 'Mibo', 'cpp', miboFirstApi, first, /_aivision_|_inertial_/],
];

describe.each(robots)('%s (%s) in %s', (_, line, language, api, state, lacks) => {
  // Undefined for every row but the last.
  const generation = state.targetGen;

  test('every block with every choice, on a robot with every device, passes the judges', async () => {
    // The order counts: the state says which generation is meant, the robot is configured for it,
    // and only blocks that have been created can be found as registered.
    await appState.setAppState(state);
    await configureRobot(line, { generation });
    lines[line].set.create();
    const types = registeredTypes(...lines[line].prefixes).filter((type) => !lacks?.test(type));
    // A list without blocks would pass the judges too. This makes sure that there was something to
    // judge.
    expect(types.length).toBeGreaterThan(150);
    expect(await faultsOf(programOf(line, language, types), language, api)).toEqual([]);
  });

  test('so do the drivetrains with each gyro, and devices on an expander', async () => {
    await appState.setAppState(state);
    await emptyRobot(line, { generation });
    lines[line].set.create();
    const drivetrains = lineTypes().filter((type) => type.class === 'smartdrive');
    for (const type of drivetrains) {
      // A drivetrain without kinds of gyro is passed over.
      for (const gyroType of type.gyroKinds ?? []) {
        // Emptied for each pair, so that the devices of the last round neither stay in the program
        // nor hold their ports.
        await emptyRobot(line, { generation });
        // Takes as many ports as the drivetrain needs, from the first one on: a requirement of 3
        // gives 1, 2 and 3.
        addDevice(type.label ?? type.name, [1, 2, 3, 4, 5].slice(0, type.portRequirement), {
          setting: { gyroType },
        });
        addDevice('Controller', [], { setting: { drive: 'tank' } });
        // The expander sits on port 9, beyond the five that a drivetrain may take. The bumper's
        // port 2 is counted on the expander, its `source`, and not on the brain.
        if (line !== 'Mibo') {
          addDevice('Expander', [9]);
          addDevice('Bumper', [2], { source: 9 });
        }
        // One block is enough, since what changes from round to round is the configuration.
        const code = programOf(line, language, [`${line.toLowerCase()}_drivetrain_drive`]);
        expect(await faultsOf(code, language, api), `${type.label} with ${gyroType}`).toEqual([]);
      }
    }
  });
});

test.each(['Kelda', 'Torra', 'Mibo'] as const)(
  '%s: a camera that sees nothing ends no program',
  async (line) => {
    await configureRobot(line);
    lines[line].set.create();
    const types = registeredTypes(lines[line].prefixes[0]!).filter((type) =>
      /vision_object$|aivision_(object|game_element_is|detected_apriltag_is)$/.test(type),
    );
    const code = programOf(line, 'python', types);
    const { output, error } = await runPython(code, lines[line].api);
    expect(error).toBeUndefined();
    // Every block has to print a plain zero or FALSE, at least ten in all. The anchors let nothing
    // else into the output, not even a line break.
    expect(output).toMatch(/^(0|FALSE){10,}$/);
  },
);

test('colours are kept by their names, and a list that holds words too begins with zeros', async () => {
  await configureRobot('Mibo');
  createDibbitBlocks();
  mibo.create();
  const color = scalar('color');
  const LIST = { name: 'list', type: 'list', size: [2] } satisfies Variable;
  const item = (INDEX: number) => block('data_itemoflist', { INDEX }, { LIST });
  // The colour must come back as `red`. Only the second item is replaced, so it prints `pea`,
  // while the first, never written, prints `0`.
  const steps = [
    set(color, block('mibo_sensing_color_value', {}, { COLOR: 'red' })),
    block('data_replaceitemoflist', { INDEX: 2, ITEM: 'pea' }, { LIST }),
    ...[get(color), item(2), item(1)].map(print),
  ];
  openProgram(program([color, LIST], [started, ...steps]));
  const outputs = [
    await runPython(genMiboCode(false, 'python'), miboApi),
    await runCpp(genMiboCode(false, 'cpp'), miboApi),
  ];
  // One expected text for both languages, so they must also agree with each other.
  expect(outputs.map(({ output }) => output)).toEqual(Array(2).fill('red\npea\n0\n'));
});

test.each([
  ['Kelda', /^kelda_motion_set_motor(kesh|_controller)_velocity$/],
  ['Torra', /^torra_motion_set_(quellor_motor_ve\w+|motor_controller_velocity)$/],
] as const)('%s: a speed may come from a variable that holds words elsewhere', async (line, types) => {
  await configureRobot(line);
  createDibbitBlocks();
  lines[line].set.create();
  const speed = scalar('speed');
  const blocks = registeredTypes(lines[line].prefixes[0]!)
    .filter((type) => types.test(type))
    .map((type) => block(type, { VELOCITY: get(speed) }));
  // The pattern must find exactly two types; if one were renamed, the test would otherwise go on
  // with fewer blocks.
  expect(blocks).toHaveLength(2);
  // The variable is given a word first and then used as a velocity, so the C++ has to cope with
  // one variable of both uses.
  openProgram(program([speed], [started, set(speed, 'fast'), ...blocks]));
  expect(await cppErrors(lines[line].generate(false, 'cpp'), lines[line].api)).toEqual([]);
});

test.each(['cpp', 'python'] as const)(
  'a program in %s itself asks the console for a sound',
  async (language) => {
    await emptyRobot('Kelda');
    kelda.create();
    const run = language === 'cpp' ? runCpp : runPython;
    const { output } = await run(programOf('Kelda', language, ['kelda_sounds_play_sound']), keldaApi);
    // The whole output is one line: the marker, a colon and the name of the sound.
    expect(output).toMatch(/^PelmoraPlaySound:[\w ]+\n$/);
  },
);

test('every block of a program for the arm itself passes the judges', async () => {
  // This comes before `programOf`, which asks `isForArm` to choose the print block.
  await appState.setAppState({ hardwareTarget: 'arm' });
  await emptyRobot('Torra');
  armBlockSet.create();
  const code = programOf('Torra', 'python', paletteTypes(armBlockSet.toolbox()));
  // `programOf` sets every number to 1, hence the three equal arguments.
  expect(code).toContain('arm.move_to(1 * 25.4, 1 * 25.4, 1 * 25.4)');
  expect(await faultsOf(code, 'python', wendalApi)).toEqual([]);
});

/** No playground has Torra's virtual robot. Its devices are stood in for by those of another. */
const virtualTorra = `
fork_motor_group = arm_motor
optical = front_optical
left_distance = right_distance = center_distance = front_distance
bumper = Bumper("Bumper", 9)
bumper.pressing = lambda: False
`;

describe('on a virtual robot', () => {
  // Loaded by the first test that needs it and then shared by the others.
  let python: ReturnType<typeof loadPythonRuntime> | undefined;

  test.each<[Line, scene: string, standIns?: string]>([
    ['Kelda', 'RENDAL26'],
    ['Mibo', 'MINSTER26'],
    ['Torra', 'RENDAL26', virtualTorra],
  ])('every block of the %s palette passes the judges and runs in %s', async (line, scene, standIns = '') => {
    // The scene decides the robot. The same model goes to the app's state and to the manager of
    // virtual robots.
    const robotModel = getSceneRobot(scene);
    await appState.setAppState({ targetMode: 'Virtual', robotModel });
    VirtualRCManager.setCurrentModel(robotModel);
    await emptyRobot(line);
    const { set } = lines[line];
    set.create();
    const program = programOf(line, 'python', paletteTypes(set.toolbox()));
    // An event keeps a program running, so the last start script to get through ends it.
    const startScript = /^def when_started.*\n(?: .*\n)+/gm;
    // Each start script drops one entry when it is through. With three scripts the list begins
    // with three zeros, and the third `pop` empties it and stops the project.
    const ending = '    scripts_left.pop()\n    if not scripts_left:\n        stop_project()\n';
    const count = `scripts_left = [0] * ${program.match(startScript)?.length}\n`;
    const code = program.replace('\ndef ', `\n${standIns}${count}$&`).replace(startScript, `$&${ending}`);
    expect([...ruffErrors(code, playgroundApi()), ...(await microPythonErrors(code))]).toEqual([]);
    python ??= loadPythonRuntime();
    // A script that hangs or fails never reaches its `pop`, so `finished` shows that all of them
    // got to their end.
    expect((await play(await python, scene, code)).end).toEqual({ reason: 'finished' });
  });
});
