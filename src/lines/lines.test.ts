// @vitest-environment jsdom
/** What holds for every line: its loaders load, and each block that it offers is whole. */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import type { ConfigurableLine } from '@pelmora/robot-config';
import { expect, test } from 'vitest';
import { scenes } from '../../packages/playground-engine/scenes';
import { switchLine } from '../../tests/switchLine';
import type { AppStateRecord } from '../AppInfo';
import type { LiveLine } from '../BlockVM/liveLine';
import { lineNotices } from '../WhatsNewData/records';
import { allLines } from '.';
import type { LineId, Load } from './types';

const virtual = { targetMode: 'Virtual' } as const;
/**
 * States to check after a line's own starting state, which the first test covers with an empty
 * choice. Mibo, for example, is checked three times: as it starts, as 'First', and as 'Second' in
 * a playground.
 */
const otherPalettes: Partial<Record<LineId, Partial<AppStateRecord>[]>> = {
  kelda: [virtual],
  mibo: [{ targetGen: 'First' }, { targetGen: 'Second', ...virtual }],
  torra: [{ hardwareTarget: 'arm' }],
};

/**
 * Checked beside the palette's entries. They carry no entry, so the checks of what the palette
 * puts into a block pass them by.
 */
const myBlocks = [
  'procedures_definition',
  'procedures_call',
  'argument_reporter_string_number',
  'argument_reporter_boolean',
];

/** The robots whose whole palette runs live. */
const liveLines: Partial<Record<LineId | 'arm', Load<LiveLine>>> = {
  dibbit: async () => (await import('../BlockVM/dibbitLive')).dibbitLive,
  pello: async () => (await import('../BlockVM/pelloLive')).pelloLive,
  arm: async () => (await import('../BlockVM/wendalLive')).wendalLive,
};

/** Whether the block machine can run a type. */
async function liveBlocksOf(live: LiveLine): Promise<(type: string) => boolean> {
  // The machine is made anew for the given extension, and the answer keeps its runtime: a type is
  // first turned into an opcode with the extension's id, then looked up.
  const { VirtualMachine } = await import('@pelmora/blockvm');
  const { blockToOpcode } = await import('../BlockVM/opcodes');
  const { runtime, extensionManager } = new VirtualMachine();
  const id = live.extensionId;
  await extensionManager.loadExtension({ id, load: async () => (await live.load()).Extension });
  return (type) => {
    const opcode = blockToOpcode(type, id);
    // A hat may have no primitive to call, so being known as a hat counts too.
    return Boolean(runtime.getPrimitive(opcode)) || runtime.getIsHat(opcode);
  };
}

async function expectWholeDevices(): Promise<void> {
  const { i18n } = await import('../i18n');
  // Faults are gathered and compared with an empty list, so one failure names every device that
  // lacks something.
  const faults = (await import('../../tests/robots/configured'))
    .lineTypes()
    .flatMap(({ name, label, icon }) => [
      ...(i18n.exists(`device.${label}`) ? [] : [`${name} has no text "device.${label}"`]),
      ...(existsSync(`webapp/public/${icon}`) ? [] : [`${name} has no picture ${icon}`]),
    ]);
  expect(faults).toEqual([]);
}

async function expectWholeBlocks(
  line: LineId,
  choices: Partial<AppStateRecord>,
  seen?: Set<string>,
): Promise<void> {
  const { appState } = await import('../AppInfo');
  // The state comes first, because the robot and the languages to check are picked by it further
  // down.
  await appState.setAppState(choices);
  const state = appState.getAppState();
  const { currentLine, drivesRobot, robotFor, robotName } = await import('.');
  const devices = currentLine.robots.brain.devices && (robotName as ConfigurableLine);
  if (devices) {
    await (await import('../../tests/robots/configured')).configureRobot(devices, {
      generation: state.targetGen,
    });
    // The arm's programs have no devices.
    if (state.hardwareTarget === 'arm')
      (await import('@pelmora/robot-config')).RerozIonfigManager.loadDevices([]);
  }
  const { BlockEditor } = await import('../BlockEditor/BlockEditorAccess');
  const { i18n } = await import('../i18n');
  if (devices) await expectWholeDevices();
  const { playLabel } = await import('../layout/toolbar/playLabel');
  const { findMarkdownByID } = await import('../HelpSystem/helpSystemData');
  const { currentPalette, toProgram } = await import('../HelpSystem/programs');
  const robot = robotFor(state);
  (await import('../BlockEditor/Blocks/theme')).createThemes();
  // Block types are registered before their generators, and before the palette's entries and the
  // examples are turned into blocks.
  (await robot.blocks!()).create();
  (await robot.text?.())?.setUp();
  (await import('../BlockEditor/Generators/javascript')).defineBlocksToJavaScript();
  const [help, palette] = [await robot.help(), await currentPalette()];
  // Guards the loop below: with an empty palette it would look at nothing but `myBlocks` and could
  // pass.
  expect(palette.entries.size).toBeGreaterThan(50);

  const generators = { cpp: BlockEditor.CPP, python: BlockEditor.Python, js: BlockEditor.JavaScript };
  // Tells which generators have to know a type. For a robot with `text` and with 'cpp' among its
  // kinds, 'kelda_arm_...' needs C++, a type with 'mixed_' needs Python, and others need both; in
  // a playground C++ drops out for those.
  const languagesOf = (type: string): (keyof typeof generators)[] => {
    // The step-wise runner takes them.
    if (!robot.text) return robot.stepwiseRunner ? ['js'] : [];
    // The robotic arm has no Python.
    if (/^kelda_(sensing_)?arm_/.test(type)) return ['cpp'];
    const hasCpp = robot.kinds.includes('cpp') && state.targetMode !== 'Virtual' && !type.includes('mixed_');
    return hasCpp ? ['cpp', 'python'] : ['python'];
  };

  const live = await liveLines[state.hardwareTarget === 'arm' ? 'arm' : line]?.();
  // Fails at once if `drivesRobot` is set and no row was found; without this the live check below
  // would be skipped in silence.
  expect(live || !drivesRobot, `${line} has no row in liveLines`).toBeTruthy();
  const runsLive = live && (await liveBlocksOf(live));

  const faults: string[] = [];
  let commands = 0;
  for (const [type, entry] of [...palette.entries, ...myBlocks.map((each) => [each] as const)]) {
    if (seen?.has(type)) continue;
    seen?.add(type);
    // Notes a fault and goes on, so that the comparison at the end lists them for all types
    // together.
    const check = (holds: unknown, fault: string) => holds || faults.push(`${type} ${fault}`);
    const page = await findMarkdownByID(type);
    const example = help.example(type, palette);
    // The tooltip is one line of at least six characters that does not begin with a backtick, # or
    // -; an empty line and a `block` fence must follow it.
    check(/^[^`#-].{5,}\n\n```block\n/.test(page), 'has no tooltip, or no page in webapp/help');
    // `>` binds tighter than `===`: the page must have an example fence exactly when there is an
    // example program.
    check(page.includes('```example\n') === example.length > 0, 'has a "Try it" without a program');
    check(!/help\.\w|\{\{|undefined/.test(page), 'has a gap in its help');
    // "50: from 0 to 100 percent"; the smallest robot has three speeds.
    if (robot.text && /set_(\w+_)?velocity$/.test(type))
      check(/\*\*\d+\*\*: .*\b100\b/.test(page), 'has no range');
    if (type === robot.startHat) check(page.includes(`**${i18n.t(playLabel)}**`), 'names another button');
    if (page.includes('## In Python')) commands++;
    const workspace = new BlockEditor.Workspace();
    BlockEditor.Events.withoutEvents(() => {
      try {
        const offered = entry && BlockEditor.Xml.domToBlock(entry, workspace);
        // An input counts as open if it can take a block and has none, unless its name begins with
        // one of these words: 'SUBSTACK2' or 'OPERAND1' may be empty, 'VALUE' may not. Inputs
        // without a connection are passed over.
        const isOpen = offered?.inputList.some(
          ({ name, connection }) =>
            connection && !/^(SUBSTACK|CONDITION|OPERAND)/.test(name) && !connection.targetBlock(),
        );
        check(
          !isOpen,
          "comes from the palette with an empty socket: the controllers' blocks find values in Controllers/startValues.ts",
        );
        const nextRow = offered?.getField('andsetcursortonextrow_mutator');
        check(!nextRow || String(nextRow.getValue()) === 'true', 'prints a whole loop into one line');
      } catch (error) {
        // A block that throws becomes a fault like the others, and the types after it are still
        // checked.
        faults.push(`${type} does not take what the palette puts into it: ${error}`);
      }
      // Clears the palette's block away, or it could be taken for the one in the example and
      // counted among the loose blocks.
      workspace.clear();
      BlockEditor.Xml.domToWorkspace(toProgram(example, palette), workspace);
      const block = workspace.getAllBlocks(false).find((each) => each.type === type);
      check(block || example.length === 0, 'is not in its example');
      check(
        workspace.getTopBlocks(false).every((top) => top.isHatBlock()),
        'has loose blocks in its example',
      );
      // A text with a placeholder too many or too few makes way for the type's name.
      check(!block?.toStringCustom().includes(type), 'has no words');
      workspace.dispose();
    });
    // A program with a line of Python in it runs as Python.
    if (runsLive && !type.includes('mixed_')) check(runsLive(type), 'is no method of the extension');
    for (const language of languagesOf(type)) {
      check(generators[language].generatorFor(type), `cannot be written in ${language}`);
    }
  }
  expect(faults).toEqual([]);
  const { obstacleTo } = await import('../BlockEditor/Core/blockLanguages');
  // The count starts at zero in each call, so with a shared `seen` a palette of mostly known types
  // could fall short; it is therefore asked only where nothing was skipped.
  if (!seen && robot.text && !obstacleTo('python')) expect(commands).toBeGreaterThan(15);
}

async function expectLoadersToLoad(): Promise<void> {
  const { currentLine: line, robotsOf } = await import('.');
  const state = (await import('../AppInfo')).appState.getAppState();
  // A runner's choice may depend on the state, so it is asked for in three: as the state stands
  // now, as a Python text project, and as a playground project. Loaders that come out the same are
  // called once, thanks to the `Set` below.
  const states: AppStateRecord[] = [
    state,
    { ...state, mode: 'Text', lang: 'python' },
    { ...state, ...virtual },
  ];
  const giving: (Load<unknown> | undefined)[] = [
    ...robotsOf(line).flatMap((robot) => [
      ...[
        robot.devices,
        robot.blocks,
        robot.generate,
        robot.text,
        robot.help,
        robot.monitor,
        robot.stepwiseRunner,
      ],
      ...Object.values(robot.panels),
      ...new Set(states.map((each) => robot.runner?.(each).load)),
    ]),
    ...Object.values(line.platform),
    line.beside,
    line.tutorials,
    line.playgroundTutorials,
  ];
  // A loader that names an export which is gone gives nothing.
  for (const load of giving) if (load) expect(await load(), String(load)).toBeDefined();
  // Of these just the finishing counts, since a camera may give undefined and the others give
  // nothing. They run one after another, and a rejection fails the test.
  for (const load of [line.camera, ...(line.joins ?? []), ...(line.follows ?? [])]) await load?.();
}

test.each(Object.keys(allLines) as LineId[])(
  '%s: every loader loads, and every block has its words, its help and its code',
  async (line) => {
    // Comes before the import of '.', whose `currentLine` is then compared with the wanted id;
    // otherwise the checks could pass on another line.
    switchLine(line);
    expect((await import('.')).currentLine.robots.brain.id).toBe(line);
    for (const choices of [{}, ...(otherPalettes[line] ?? [])]) await expectWholeBlocks(line, choices);
    await expectLoadersToLoad();
  },
);

test("the blocks of every playground's robot are whole, too", async () => {
  switchLine('lumora');
  const { VirtualRCManager, virtualModels } = await import('@pelmora/robot-config');
  // Shared by the robots, so a type that several of them offer is checked with the first that has
  // it.
  const seen = new Set<string>();
  for (const robotModel of virtualModels) {
    VirtualRCManager.setCurrentModel(robotModel);
    await expectWholeBlocks('lumora', { robotModel }, seen);
  }
});

test('every example has its picture, and so have the playgrounds and the news of every line', () => {
  const folder = 'webapp/public/static/sample_files/';
  const records = readdirSync(folder).filter((name) => name.endsWith('.json'));
  // Searches the text instead of parsing it: the pattern wants one blank after the colon and reads
  // up to the last quote on the line, so each picture needs a line of its own.
  const pictures = records.flatMap((name) =>
    [...readFileSync(folder + name, 'utf8').matchAll(/"image": "(.+)"/g)].map(([, path]) => path),
  );
  // Guards against a changed spelling in the records, with which nothing would be found and so
  // nothing missed.
  expect(pictures.length).toBeGreaterThan(50);
  for (const { record } of Object.values(lineNotices))
    pictures.push(...Object.values(record.data.en ?? {}).map(({ img }) => img));
  pictures.push(...Object.keys(scenes).map((name) => `static/img/playgrounds/${name}.webp`));
  expect(pictures.filter((path) => !existsSync(`webapp/public/${path}`))).toEqual([]);
});

test('a line that sends programs to a controller has the texts of its updates too', () => {
  const lacking = Object.entries(allLines).filter(
    ([, { texts }]) => texts.includes('download') && !texts.includes('firmware'),
  );
  expect(lacking.map(([id]) => id)).toEqual([]);
});
