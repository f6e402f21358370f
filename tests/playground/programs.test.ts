// @vitest-environment jsdom
import { existsSync, readFileSync } from 'node:fs';
import { loadPythonRuntime, type PythonRuntime } from '@pelmora/python-runtime';
import { findEnum, membersOf, topLevelNames } from '@pelmora/robot-api';
import { playgroundApi } from '@pelmora/robot-api/playground';
import { VirtualRCManager, virtualDevices, virtualModels, virtualModule } from '@pelmora/robot-config';
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { appState } from '../../src/AppInfo';
import type { Blockly } from '../../src/BlockEditor/BlockEditorAccess';
import { blockSet } from '../../src/BlockEditor/Blocks/PG';
import { missingNames } from '../../src/BlockEditor/Core/namesInUse';
import { disableMisfits } from '../../src/BlockEditor/Core/playgroundBlocks';
import { genPGCode, genPGConstructors, genPGHeaders } from '../../src/codeGen/playground';
import { PRINTCONSOLECONTROLLER } from '../../src/controls/console';
import type { ExampleRecord } from '../../src/data/ExamplesData';
import { blocksOnly, getDefaultProjectData } from '../../src/FileSys/DefaultProjects';
import { GlobalEventSystem } from '../../src/GlobalEventSystem';
import { getAllSensorValues, playgroundSensorLookup } from '../../src/MonitorSystem/playground';
import { getSceneRobot, getScenes } from '../../src/Playgrounds/LumoraPlaygroundData';
import { showError } from '../../src/PyWorkerVM/programOutput';
import { textProgram } from '../../src/SimWindow/textProgram';
import { buildEveryBlock, everyVariant, paletteEntries, paletteTypes } from '../blocks/everyBlock';
import { block, myBlock, program, started } from '../judges/blocks';
import { openProgram } from '../judges/openProgram';
import { runPython } from '../judges/python';
import { stack } from '../roads/programs';
import { type Played, play } from './play';

// The product line must be set before the imports below are evaluated, hence the hoisting.
vi.hoisted(() => vi.stubEnv('VITE_PRODUCT_LINE', 'lumora'));

let python: PythonRuntime;
beforeAll(async () => {
  python = await loadPythonRuntime();
});

/**
 * Makes the scene's robot the current one and then creates the blocks for it. Palettes, generated
 * code and device lookups in the tests follow that robot, so this comes before a program is opened
 * or generated.
 */
function enter(scene: string): void {
  const robotModel = getSceneRobot(scene);
  void appState.setAppState({ robotModel, targetMode: 'Virtual' });
  VirtualRCManager.setCurrentModel(robotModel);
  blockSet.create();
}

/**
 * The headers and constructors are generated after `enter`, because they belong to the robot that
 * it has chosen. Without `seconds` the limit of `play` applies.
 */
function playText(scene: string, source: string, seconds?: number): Promise<Played> {
  enter(scene);
  return play(python, scene, textProgram(genPGHeaders() + genPGConstructors(), source).code, seconds);
}

describe('the examples', () => {
  // The sample file maps kinds to lists of examples. Lists whose kind does not end in "skills"
  // become empty and vanish in the flattening. The path counts from the directory in which the
  // tests are started.
  const examplesOf = (line: string): ExampleRecord[] =>
    Object.entries<ExampleRecord[]>(
      JSON.parse(readFileSync(`webapp/public/static/sample_files/sampleFilesData${line}.json`, 'utf8')),
    ).flatMap(([kind, list]) => (kind.endsWith('skills') ? list : []));
  // An example names its playground or else just a year. For a year the last two digits are joined
  // to the name of the line's field: 2026 gives "MINSTER26" for Mibo and "RENDAL26" for the
  // others.
  const sceneOf = (line: string, { playground, tallyrunYear }: ExampleRecord['file']) =>
    String(playground ?? `${line === 'Mibo' ? 'MINSTER' : 'RENDAL'}${String(tallyrunYear).slice(2)}`);
  const all = ['PG', 'Kelda', 'Mibo'].flatMap((line) =>
    examplesOf(line).map((example) => ({
      ...example,
      line,
      scene: sceneOf(line, example.file),
      mode: example.file.mode,
    })),
  );

  // This and `scores` return a check, so that they can stand as values in the table of outcomes.
  const shows = (title: string) => (played: Played) => expect(played.world.round.outcome?.title).toBe(title);
  const figure = ({ world }: Played, label: string) =>
    world.round.outcome?.stats.find(([key]) => key === label)?.[1];
  // The score is looked up among the messages that `play` kept. It need not be the last one,
  // because any message with this score satisfies the check.
  const scores = (score: number) => (played: Played) =>
    expect(played.messages).toContainEqual({
      kind: 'skillsScore',
      score: expect.objectContaining({ score }),
    });
  const colorAt = ({ world }: Played, x: number, y: number) => world.round.floor.colorAt({ x, y });

  // The keys are the names of the examples. An example that is added to the sample files needs an
  // entry here, or its test fails when the missing check is called.
  const outcomes: Record<string, (played: Played) => void> = {
    'Drawing Squares'(played) {
      const { x, y } = played.world.round.robot;
      // The robot must be back within 4 units of the origin, 1% of the side of 400. An end at (3,
      // 2) is about 3.6 away and passes, while (3, 3) is about 4.2 away and fails.
      expect(Math.hypot(x, y)).toBeLessThan(400 * 0.01);
      expect(colorAt(played, 400, 200)).toEqual([40, 100, 235]);
    },
    'Bring the disks home': shows('engine.allDelivered'),
    'A golden star'(played) {
      expect(colorAt(played, 0, 0)).toEqual([255, 210, 63]);
      expect(colorAt(played, 0, 600)).toEqual([255, 148, 41]);
      expect(colorAt(played, 900, 900)).toEqual([255, 255, 255]);
    },
    'Follow the wall': shows('engine.leftMaze'),
    'Sweep the island': shows('engine.islandCleared'),
    'Minerals for the base': (played) => expect(figure(played, 'engine.experience')).toBe(10),
    'Visit every station'(played) {
      shows('engine.allCollected')(played);
      // Three lines of two digits are expected, and the first digits fix the order: "31", "12",
      // "23" would pass, the same lines in another order would not.
      expect(played.output).toMatch(/^3\d\n1\d\n2\d\n$/);
    },
    'Ring the doorbell': ({ world }) => expect(world.frame().sounds).toEqual(['doorbell']),
    'Samples for the lab': shows('engine.allDelivered'),
    'Into the high goal': scores(5),
    'Drawing Circles': (played) => expect(colorAt(played, 0, 70)).not.toEqual([255, 255, 255]),
    'Find a blue block': scores(2),
  };

  test.each(all)('$line: $name ($mode) solves $scene', async ({ name, scene, file, image }) => {
    enter(scene);
    if (file.workspace) openProgram(String(file.workspace));
    // A block program is generated from the workspace opened above. A text program goes through
    // `playText`, which adds what the robot's own declarations need and enters the scene once
    // more.
    const played = file.workspace
      ? await play(python, scene, genPGCode(true, 'python'))
      : await playText(scene, String(file.textContent));
    // A game that is won ends the program.
    expect(played.end.reason).toBe(name === 'Sweep the island' ? 'stopped' : 'finished');
    // The general end was checked first. What this example in particular must achieve is checked
    // here, so an example that runs but misses its goal still fails.
    outcomes[name]!(played);
    expect(played.world.frame().outcome?.title).not.toBe('engine.stuck');
    expect(existsSync(`webapp/public/${image}`)).toBe(true);
  });

  /** What comes of a program when somebody does what its note says. */
  const changed: Record<string, (played: Played) => void> = {
    'Follow the wall': shows('engine.leftMaze'),
    'Minerals for the base': (played) => expect(figure(played, 'engine.experience')).toBe(10),
    'Visit every station'(played) {
      shows('engine.allCollected')(played);
      // After the changes of the note the first and the last station have changed places, compared
      // with 3, 1, 2 for the example as it is delivered.
      expect(played.output).toMatch(/^2\d\n1\d\n3\d\n$/);
    },
  };

  // Taken are the examples whose workspace has a note in double braces with a change such as "3 to
  // 2". A text example has no workspace, and the word "undefined" that stands for it does not
  // match.
  test.each(all.filter(({ file }) => / to \w+.*}}/.test(String(file.workspace))))(
    '$name: its note can be followed',
    async ({ name, scene, file }) => {
      enter(scene);
      const program = String(file.workspace);
      const [note = ''] = /(?<={{)Change .*?(?=}})/.exec(program) ?? [];
      // Each "from to to" pair of the note becomes an entry: "Change 3 to 2 and 2 to 3" gives 3 →
      // 2 and 2 → 3. The first element of a match is the whole text and is skipped.
      const changes = new Map([...note.matchAll(/(\w+) to (\w+)/g)].map(([, from, to]) => [from, to]));
      // All fields are replaced in a single pass, so two values can be swapped. Replacing one
      // after the other would turn 3 into 2 and then back into 3. Only a value that fills its
      // field as one word is looked up, and one without an entry stays.
      openProgram(program.replace(/(?<=>)\w+(?=<\/field>)/g, (value) => changes.get(value) ?? value));
      const played = await play(python, scene, genPGCode(true, 'python'));
      expect(played.end.reason).toBe('finished');
      changed[name]!(played);
    },
  );
});

test.each(virtualModels)(
  'a new project for %s watches what its robot has, and its Python runs',
  async (model) => {
    const scene = getScenes(model)[0]!;
    enter(scene);
    const watched = (await getDefaultProjectData('Blocks', null, 'brain', model))?.monitorList?.sensorList;
    expect(watched).not.toEqual([]);
    // A watched sensor must be a row that the monitor really has, otherwise a new project would
    // list something that can never show a value.
    expect(Object.keys(getAllSensorValues(undefined))).toEqual(expect.arrayContaining(watched!));
    // For these models there is no Python project to run, so the test ends with the monitor.
    if (blocksOnly.includes(model)) return;
    const { textContent = '' } = (await getDefaultProjectData('Text', 'python', 'brain', model)) ?? {};
    // The empty program is the measure for the other one. Robots start in different places, so a
    // changed position can be told only against a run in which the program does nothing.
    const [still, { end, world }] = [await playText(scene, ''), await playText(scene, textContent)];
    expect(end).toEqual({ reason: 'finished' });
    expect(world.round.robot.y).not.toBe(still.world.round.robot.y);
  },
);

/** These robots take over each other's programs. */
const classmates = ['OpenGrid', 'DrawfieldPlus', 'BrickwindPlus'];

// Both directions are tried, since a robot can lack what the other has: three robots give six
// ordered pairs.
test.each(classmates.flatMap((from) => classmates.filter((to) => to !== from).map((to) => [from, to])))(
  'a program of %s loses in %s just the blocks that its palette lacks',
  (from = '', to = '') => {
    // Blocks of two workspaces can't be compared as objects, so a block is reduced to its type and
    // its choice of device. A field that it doesn't have is null and joins as nothing: a block
    // without any of the three reads "type,,,".
    const use = (block: Blockly.Block) =>
      [block.type, ...['OPTICAL', 'DISTANCE', 'BUMPER'].map((device) => block.getFieldValue(device))].join();
    const everyBlock = (scene: string) => {
      enter(scene);
      const workspace = openProgram();
      return paletteTypes(blockSet.toolbox()).flatMap((type) => everyVariant(workspace, type));
    };
    // The order of the two calls counts. `everyBlock` opens a new workspace and makes its scene's
    // robot current, so the program of `from` has to be built last to be the one that
    // `disableMisfits` works on.
    const offered = new Set(everyBlock(to).map(use));
    const blocks = everyBlock(from);
    disableMisfits(getSceneRobot(to));
    // Mistakes of both kinds are left over here: a block that is disabled although the other
    // palette offers it, and one that stays enabled although it is lacking there.
    expect(blocks.filter((block) => block.isEnabled() !== offered.has(use(block))).map(use)).toEqual([]);
  },
);

/** The seasons of a competition differ only in their camera. */
const models = virtualModels.filter((model) => !/(22|23|r24|d24|r25)$/.test(model) || model === 'rir24');

describe.each(models)('the palette of %s', (model) => {
  const scene = getScenes(model)[0]!;
  beforeAll(() => enter(scene));

  test('runs on its robot, with every choice of every block', async () => {
    // The lookahead leaves out control and operator blocks and the hats for start and broadcasts:
    // "pg_sensing_x" passes, "pg_events_when_started" does not, because `buildEveryBlock` is given
    // that hat itself.
    const own = /^(pg|kelda|mibo|dibbit)_(?!control|operator|events_(when_started|when_broad|broadcast))/;
    // These end only when something is in the way, when the battery is down, or fail before anything is collected.
    const types = paletteTypes(blockSet.toolbox()).filter(
      (type) => own.test(type) && !/until|standby|data_point|comment/.test(type),
    );
    const workspace = openProgram();
    const blocks = buildEveryBlock(workspace, types, {
      startHat: 'pg_events_when_started',
      print: 'kelda_looks_print_virtual',
    });
    // As nothing else ends the program for certain, the stop block is hung below the stack that
    // holds the last stackable block.
    const last = blocks
      .findLast((block) => block.previousConnection)
      ?.getRootBlock()
      .lastConnectionInStack(false);
    last?.connect(workspace.newBlock('pg_control_stop_project').previousConnection!);
    expect(missingNames()).toEqual([]);
    const code = genPGCode(true, 'python');
    const { end, undone, world } = await play(python, scene, code);
    expect(end).toEqual({ reason: 'finished' });
    // The rest is for the clock, or for the game that is played there.
    const silent = undone.filter(
      (command) => !['program', 'timer'].includes(command.device) && !world.round.rules?.obey?.(command),
    );
    expect(silent).toEqual([]);
    // Programs for the Halvard robots use a few names that their interface leaves out.
    if (virtualModule(model) === 'pelmora_halvard') return;
    // The same code runs a second time against the description of the interface instead of a
    // world. A command that works on the robot but is missing from that description is found here.
    const { error } = await runPython(code, playgroundApi(virtualModule(model), virtualDevices(model)));
    expect(error, 'completion and help lack a command').toBeUndefined();
  });

  test('takes every value that completion offers', async () => {
    const api = playgroundApi(virtualModule(model), virtualDevices(model));
    // Gives the Python spellings of an enum's values, the bare name where there is one and
    // otherwise "Type.NAME". A type that is no enum has no values and so adds no calls.
    const valuesOf = (type: string) =>
      (findEnum(api, type)?.values ?? []).map(({ name, bare }) => bare?.python ?? `${type}.${name.python}`);
    const calls = api.classes.flatMap(({ instance, members }) =>
      members.flatMap((member) => {
        // Standing by takes days.
        if (member.kind === 'field' || member.name.python === 'standby') return [];
        // Required parameters get their example, or 1 where none is given, and optional ones are
        // left out. `wait` is set to False even when it is optional, so that a move does not hold
        // up the calls after it.
        const given: Record<string, string> = {};
        for (const { name, isOptional, isRest, example = '1' } of member.parameters) {
          if (name === 'wait') given[name] = 'False';
          else if (!isOptional && !isRest) given[name] = example;
        }
        // One argument varies at a time while the others keep their given value: two parameters
        // with three and two values make five calls, not six.
        return member.parameters.flatMap(({ name, types }) =>
          types.flatMap(valuesOf).map((value) => {
            // The value under test comes after the spread and so replaces the given one. Arguments
            // are passed by name, which makes their order unimportant.
            const list = Object.entries({ ...given, [name]: value }).map((each) => each.join('='));
            return `${instance?.python}.${member.name.python}(${list.join(', ')})`;
          }),
        );
      }),
    );
    // Each call has its own `try`, so a refused value prints the call with its error and the next
    // one still runs. An empty output then means that nothing was refused.
    const tries = calls.map(
      (call) => `try:\n    ${call}\nexcept Exception as error:\n    print("${call}", error)\n`,
    );
    const { end, output } = await playText(scene, `${tries.join('')}stop_project()`);
    expect({ end, output }).toEqual({ end: { reason: 'finished' }, output: '' });
  });

  test('has words for every block, and a row of the monitor behind every check box', () => {
    const workspace = openProgram();
    const rows = getAllSensorValues(undefined);
    for (const entry of paletteEntries(blockSet.toolbox())) {
      for (const block of everyVariant(workspace, entry.getAttribute('type') ?? '')) {
        // Two lower-case letters around an underscore are the mark of a message key or type name
        // that was shown in place of words.
        expect(block.toString()).not.toMatch(/[a-z]_[a-z]/);
        if (!block.checkboxInFlyout) continue;
        // The field values go along as text because one type of block can stand for several rows,
        // depending on what is chosen in it.
        const fields = Object.fromEntries(
          [...block.getFields()].map((field) => [field.name, String(field.getValue())]),
        );
        expect(Object.keys(rows), block.type).toContain(playgroundSensorLookup(block.type, fields));
      }
    }
    // The label has to begin with a capital, and neither part may still be a key: a unit left as
    // "unit.mm" is caught by the lookahead.
    for (const { label, unit = '' } of Object.values(rows))
      expect(label + unit).toMatch(/^[A-Z](?!.*(monitor|unit)\.)/);
  });
});

test('the Python modules have all that the library table names', async () => {
  const api = playgroundApi();
  // Members of these classes are reached through an object and not through the class name, so
  // `Timer` is tried as `brain.timer`. Other classes stand under their own name.
  const instances: Record<string, string> = {
    Screen: 'brain.screen',
    Timer: 'brain.timer',
    Brain: 'brain',
    AiObject: 'AiVision.NO_OBJECTS[0]',
  };
  const members = api.classes.flatMap((each) => {
    const owner = instances[each.name.python ?? ''] ?? each.name.python;
    // A member called "()" is no attribute that could be named after a dot.
    return membersOf(api, each, 'python').flatMap(({ name }) =>
      name.python === '()' ? [] : `${owner}.${name.python}`,
    );
  });
  const values = api.enums.flatMap(({ name, values }) =>
    // What only stands alone has no type before it.
    values.map((value) => (name.python ? `${name.python}.${value.name.python}` : value.bare?.python)),
  );
  const names = [
    ...topLevelNames(api, 'python').filter((name) => !Object.hasOwn(instances, name)),
    ...members,
    ...values,
  ];
  // Each line of this program is a bare name. Python looks it up and does nothing with it, so a
  // missing one raises an error and the end is not "finished".
  expect((await playText('OpenGrid', names.join('\n'))).end).toEqual({ reason: 'finished' });
  // The opposite case: the interface made for one robot's devices must leave out a class that this
  // robot has no use for.
  expect(
    playgroundApi(virtualModule('dustrun'), virtualDevices('dustrun')).classes.map(({ name }) => name.python),
  ).not.toContain('Pen');
});

describe('a program', () => {
  // Each row holds a title, a program and its exact output. In the first, a left turn of 90
  // degrees from 0 gives heading 270, which wraps around, and rotation -90, which keeps its sign.
  test.each([
    [
      'reads what its last command has done',
      'drivetrain.turn_for(LEFT, 90, DEGREES)\nprint(drivetrain.heading(), drivetrain.rotation())',
      '270 -90\n',
    ],
    [
      'goes on at once when it does not wait',
      'drivetrain.drive_for(FORWARD, 100, MM, wait=False)\nprint(drivetrain.is_done())\nwait(1, SECONDS)\nprint(location.position(Y, MM))',
      'False\n100\n',
    ],
    [
      'waits in full after a move',
      'drivetrain.drive_for(FORWARD, 100, MM)\nmoved = brain.timer.time(SECONDS)\nwait(0.3, SECONDS)\nprint(round(brain.timer.time(SECONDS) - moved, 1))',
      '0.3\n',
    ],
    [
      'gives up a move at its time limit',
      'drivetrain.set_timeout(1, SECONDS)\ndrivetrain.drive_for(FORWARD, 900, MM)\nprint(round(location.position(Y, MM), -2) < 500)',
      'True\n',
    ],
    [
      'goes on where speed 0 would never get it there',
      'drivetrain.set_drive_velocity(0, PERCENT)\ndrivetrain.drive_for(FORWARD, 100, MM)\nprint(drivetrain.is_done())',
      'True\n',
    ],
    [
      'hears the bumper at the wall',
      'def hit():\n    print(front_distance.get_distance(MM) < 3, front_eye.near_object())\n    stop_project()\nleft_bumper.on_pressed(hit)\ndrivetrain.drive(FORWARD)',
      'True True\n',
    ],
    [
      'sees a disk below it',
      'drivetrain.drive_for(FORWARD, 750, MM)\nprint(down_eye.detect(BLUE), down_eye.near_object())',
      'True True\n',
    ],
    [
      'counts the time anew',
      'wait(2, SECONDS)\nbrain.timer.clear()\nbrain.timer_event(lambda: print(round(brain.timer.time(SECONDS))), 1000)',
      '1\n',
    ],
  ])('%s', async (_what, source, printed) => {
    const { end, output } = await playText('OpenGrid', source);
    expect({ end, output }).toEqual({ end: { reason: 'finished' }, output: printed });
  });

  // The output shows what was waited for: the battery has come down to 90, or one reading was
  // taken whose first value lies from 10 to 19, as `// 10` gives 1.
  test.each([
    [
      'PelloMars',
      'drivetrain.drive_until(REVERSE, CRASH)\nprint(round(location.position(Y, MM), -2))',
      '-900\n',
    ],
    ['Dustrun', 'dustrun.standby(90)\nprint(dustrun.battery())', '90\n'],
    [
      'Stationfield',
      'drivetrain.drive_until(FORWARD, OBJECT)\ndata_sensor.collect_data()\nprint(data_sensor.data_count(), data_sensor.data_point[0] // 10)',
      '1 1\n',
    ],
  ])('in %s goes on when what it waits for has come', async (scene, source, printed) => {
    const { end, output } = await playText(scene, source);
    expect({ end, output }).toEqual({ end: { reason: 'finished' }, output: printed });
  });

  test('that competes ends with its last command, and the clock with it', async () => {
    const source = 'drivetrain.drive_for(FORWARD, 100, MM)\nprint(brain.timer.time(SECONDS))';
    const { output, world } = await playText('RENDAL26', source);
    // The time printed after the last command must agree with the round's clock to about 0.005
    // seconds. If the clock ran on after the program, the two would drift apart. `Number` ignores
    // the line break.
    expect(world.round.time).toBeCloseTo(Number(output));
  });

  test('that drives can live with others that only look', async () => {
    const look = 'def look():\n    while True:\n        location.position(X, MM)\n';
    const go =
      'def go():\n    while True:\n        drivetrain.drive(FORWARD)\n        drivetrain.turn(RIGHT)\n';
    // Runs four threads that only look and a fifth of the given kind for one second of the world's
    // time. The result is the processor time that this process spent on it, not the time that
    // passed.
    const effort = async (last: string) => {
      const before = process.cpuUsage();
      await playText('OpenGrid', `${look}${go}${'Thread(look)\n'.repeat(4)}Thread(${last})`, 1);
      return process.cpuUsage(before).user;
    };
    // What the world answers to the one that drives gives the others no further turns: that took seven times as long. The first
    // run is slow in any case.
    await effort('look');
    const looking = await effort('look');
    // Both runs have five threads and the same limit, so the comparison does not depend on how
    // fast the machine is. The factor of 3 leaves room for the work of driving itself.
    expect(await effort('go')).toBeLessThan(3 * looking);
  });

  test('whose last line is "drive" drives on until it is stopped', async () => {
    const { end, world } = await playText('OpenGrid', 'drivetrain.drive(FORWARD)', 1);
    // The last line returns at once, yet the run goes on to its limit of one second. "finished"
    // here would mean that the robot was stopped together with the script.
    expect(end.reason).toBe('timeLimit');
    expect(world.round.robot.y).toBeGreaterThan(300);
  });

  test("for a real robot runs without its declarations, and its error is at the editor's line", async () => {
    const region =
      '#region Pelmora Generated Robot Configuration\nleft = Motor(Ports.PORT1)\n#endregion Pelmora Generated Robot Configuration';
    const source = `from orvane import *\n${region}\nprint(urandom.randint(3, 3))\ndrivetrain.drive_for(LEFT, 100, MM)\n`;
    const { end, output } = await playText('RENDAL26', source);
    expect(output).toMatch(/^3\n/);
    // The program that runs has generated lines before the source, and `ownLines` counts the error
    // back to the source. Without an error the value is false and the match below fails.
    const error =
      end.reason === 'error' && textProgram(genPGHeaders() + genPGConstructors(), source).ownLines(end.error);
    expect(error).toMatchObject({
      line: 6,
      message: "Use FORWARD or REVERSE here, not 'LEFT'.",
      traceback: expect.stringContaining('line 6'),
    });
  });

  test('keeps the words that people type into its variables and lists', async () => {
    enter('OpenGrid');
    // The typed text sits in a shadow block of the kind that also takes numbers, so it is the
    // generator that must make a string of it.
    const typed = (name: string, text: string) =>
      `<value name="${name}"><shadow type="math_number_string"><field name="NUM">${text}</field></shadow></value>`;
    const print = (what: string) =>
      `<block type="kelda_looks_print_virtual"><value name="DATA">${what}</value></block>`;
    const name = '<field name="VARIABLE" id="name">name</field>';
    const list = '<field name="LIST" id="list" variabletype="list">list</field>';
    const program = stack(
      '<block type="pg_events_when_started"></block>',
      `<block type="pg_variables_set_variable">${name}${typed('VALUE', 'Ada')}</block>`,
      `<block type="pg_variables_set_item_of_array">${list}${typed('INDEX', '2')}${typed('ITEM', 'Bo')}</block>`,
      print(`<block type="pg_variables_variable">${name}</block>`),
      print(`<block type="pg_variables_item_of_array">${list}${typed('INDEX', '2')}</block>`),
    );
    openProgram(
      `<xml><variables><variable id="name">name</variable><variable type="list" arraylength="3" id="list">list</variable></variables>${program}</xml>`,
    );
    // As bare Python names, Ada and Bo would raise an error. The second item is set and read with
    // the same index, and the two print blocks put no line break between the words.
    expect((await play(python, 'OpenGrid', genPGCode(true, 'python'))).output).toBe('AdaBo');
  });

  test("whose My Block calls itself has ended there, also when that is the definition's first block", async () => {
    enter('OpenGrid');
    const [endless, other] = [myBlock('again'), myBlock('other')];
    // The start script calls the endless block, whose definition begins with a call of itself. The
    // other definition stands in between and is never called, so the error has to be traced to the
    // right one.
    const scripts = [
      [started, endless.call()],
      [other.hat, block('control_wait', { DURATION: 1 })],
      [endless.hat, endless.call()],
    ];
    // The helpers write types with another prefix, which is replaced here by the one of the blocks
    // that `enter` has created.
    const workspace = openProgram(program([], ...scripts).replaceAll('dibbit_', 'pg_'));
    const code = genPGCode(true, 'python')!;
    // Two calls are in the workspace, one below the start hat and one inside the definition. The
    // root tells them apart. The id has to be read now, since another program is opened further
    // down.
    const inside = workspace
      .getBlocksByType('procedures_call')
      .find((each) => each.getRootBlock().type === 'procedures_definition')?.id;
    const { end } = await play(python, 'OpenGrid', code);
    // A workspace without a view has no place for marks.
    openProgram();
    const report = vi.fn();
    // The listener is registered before `showError` runs, because an event that was sent earlier
    // would not reach it.
    GlobalEventSystem.on('Editor.ErrorReport', report);
    if (end.reason === 'error') await showError(end.error, code, true);
    expect(PRINTCONSOLECONTROLLER.consoleToString()).toMatch(/^Your block calls itself/);
    // The report must point at the call inside the definition and not at the one that started it.
    expect(report).toHaveBeenCalledWith([
      expect.objectContaining({ blockId: inside, blockMessage: expect.stringContaining('calls itself') }),
    ]);
  });

  test('is checked for devices only in the scripts that can run', () => {
    enter('MINSTER24');
    const spin = (id: string) =>
      `<block type="mibo_motion_spin" id="${id}"><field name="MOTOR">claw</field></block>`;
    // Both blocks name the same motor, which this robot lacks, but just the first hangs below a
    // hat. The loose one can't run, so it must not be reported.
    openProgram(
      `<xml><block type="pg_events_when_started"><next>${spin('used')}</next></block>${spin('loose')}</xml>`,
    );
    expect(missingNames().map(({ block }) => block.id)).toEqual(['used']);
  });
});
