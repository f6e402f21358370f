/** What a text project begins with, all that the toolbox and completion insert into it, and the programs of its help, are judged by the compilers. */

import { expect, test, vi } from 'vitest';
import type { AppStateRecord } from '../src/AppInfo';
import type { LineId, TextLanguage } from '../src/lines/types';
import type { PythonRobot } from '../src/PyWorkerVM/PyWorkerVMController';
import { cppErrors } from './judges/cpp';
import { type ModuleUnderTest, microPythonErrors, refused, ruffErrors, runPython } from './judges/python';
import { recordingModules } from './libraries/recordingModules';
import { switchLine } from './switchLine';

/**
 * The lines whose robots are put together from devices, with the name that configureRobot and
 * emptyRobot take. A line that is absent here gets no configuration in openRobot.
 */
const configurable = { kelda: 'Kelda', mibo: 'Mibo', torra: 'Torra', pello: 'Pello' } as const;

/** The drone's project gives its pictures and sounds their names. */
async function namePicture(name: string): Promise<void> {
  // Imported here and not at the top, since switchLine resets the modules: an import at the top
  // would reach another instance of the stores than the one that the opened line uses.
  const { projectImageSlotSystem } = await import('../src/ProjectMedia/projectSlots');
  const { customEnumStore } = await import('../src/texteditor/autocomplete/IntellisenseDB');
  projectImageSlotSystem.updateSlotCache('image1', undefined, name);
  (await import('../src/layout/control/followSlotNames')).followSlotNames();
  // Completion reads its values from this store, so nothing may ask for them before the names have
  // arrived there.
  await vi.waitFor(() => expect(customEnumStore.get().values.size).toBe(2));
}

/** Each member that completion offers for a device, as it comes, and once more for each value offered for one of its arguments. */
async function completions(header: string, lang: TextLanguage): Promise<string[]> {
  // Builds the completion of the line that was switched to. The header is parsed as if it stood in
  // the program, so the devices declared in it become the instances whose members are listed.
  const { OrvaneContextBuilder } = await import('../src/texteditor/autocomplete/OrvaneContextBuilder');
  const { buildCodeContext } = await import('../src/texteditor/autocomplete/codeContext');
  const { IntellisenseDB } = await import('../src/texteditor/autocomplete/IntellisenseDB');
  // A function of the user's own, so that completion has one to offer. The tests put the same
  // definition into the code that they compile, or the offers that name it would be unknown there.
  const own = lang === 'python' ? 'def my_function():' : 'void myFunction() {}';
  const context = buildCodeContext([own], new IntellisenseDB(lang), header.split('\n'));
  const builder = new OrvaneContextBuilder(lang);
  // Asks what is offered with the cursor right behind `typed`, while `rest` stands after the
  // cursor. Columns count from 1, hence the `+ 1`.
  const offers = (typed: string, rest = '') =>
    builder.getCompletionItems([typed + rest], { lineNumber: 1, column: typed.length + 1 }, context);
  // Walks down from a path. An entry that is no snippet is taken for an object with members of its
  // own and followed further; a snippet is a call, and the walk ends with it.
  const membersOf = (path: string): string[] =>
    offers(`${path}.`).flatMap(({ label, insertText, isSnippet }) => {
      if (!isSnippet) return [`${path}.${label}`, ...membersOf(`${path}.${label}`)];
      // Takes the preset arguments out of the snippet: `spin(${1:forward}, ${2:90})` gives
      // `forward` and `90`. An escaped character such as `\}` does not end the argument, and loses
      // its backslash afterwards.
      const places = [...insertText.matchAll(/\$\{\d+:((?:\\.|[^}])*)}/g)].map(([, text = '']) =>
        text.replace(/\\(.)/g, '$1'),
      );
      const call = (given: string[]) => `${path}.${label}(${given.join(', ')})`;
      // Asks for the values of one argument at a time. With `forward, 90, degrees` and at = 1, the
      // cursor stands behind `spinFor(forward, ` and `, )` follows it. Each value offered there
      // takes the place of `90`, while the other arguments keep their presets, so that the whole
      // call can be compiled.
      const others = places.flatMap((_, at) =>
        offers(call([...places.slice(0, at), '']).slice(0, -1), at < places.length - 1 ? ', )' : ')')
          .filter(({ kind }) => kind !== 'Field')
          .map(({ label }) => call(places.with(at, label))),
      );
      return [call(places), ...others];
    });
  // A value offered for an argument is often the preset one as well, which gives the same call
  // twice. The Set keeps one of them.
  return [...new Set([...context.instances.keys()].flatMap(membersOf))];
}

/**
 * Brings a line into the state in which its text editor would stand, and gathers what the tests
 * judge. It also checks that the gathered lists are long enough, since an empty list would pass
 * all later checks unseen.
 */
async function openRobot(line: LineId, lang: TextLanguage, state: Partial<AppStateRecord>) {
  // Has to come before the imports below, which would otherwise load the modules of the line
  // before.
  switchLine(line);
  await (await import('../src/AppInfo')).appState.setAppState({ mode: 'Text', lang, ...state });
  const devices = configurable[line as keyof typeof configurable];
  const { configureRobot, emptyRobot } = await import('./robots/configured');
  if (devices)
    await (state.hardwareTarget ? emptyRobot : configureRobot)(devices, {
      lang,
      generation: state.targetGen,
    });
  if (state.robotModel)
    (await import('@pelmora/robot-config')).VirtualRCManager.setCurrentModel(state.robotModel);
  if (line === 'flenn') await namePicture('CAT');
  const robot = await import('../src/texteditor/robotText');
  await robot.loadRobotText();
  const { getCommandObject, getFilteredHelpCommandList } = await import(
    '../src/texteditor/components/help/helpSystemData'
  );
  const { tryItProgram } = await import('../src/texteditor/components/help/tryIt');
  const { withRegion } = await import('../src/FileSys/ProjectData/generatedRegion');
  const { defaultProjects } = await import('../src/FileSys/DefaultProjects');
  // The default projects are found by the beginning of their key: `arm_python` for the hardware
  // target `arm`, `brain_cpp` where neither a model nor a target is given.
  const owner = state.robotModel ?? state.hardwareTarget ?? 'brain';
  const defaults = Object.entries(defaultProjects).filter(([key]) => key.startsWith(`${owner}_${lang}`));
  const starts = await Promise.all(
    defaults.map(async ([, each]) => (await each.getData()).textContent ?? ''),
  );
  // Adds the generated header for the current robot to a source. Without it the devices that the
  // source names would not be declared.
  const whole = (source: string) => withRegion(source, robot.currentHeader(lang), lang);
  const { groupCommands, groupName } = await import(
    '../src/texteditor/components/toolbox/helpers/categoryUtils'
  );
  // Categories and subcategories go through the same groupName, so both kinds of heading are
  // checked for a missing text.
  const headings = groupCommands(getFilteredHelpCommandList()).flatMap(({ key, subCategories }) =>
    [key, ...subCategories.map((each) => each.key)].map(groupName),
  );
  // A missing text shows its key.
  expect(headings.filter((text) => text.startsWith('text.'))).toEqual([]);
  const commands = getFilteredHelpCommandList().filter(({ key }) => key !== 'function');
  // A command without a program to try gives undefined, which becomes an empty list and so
  // vanishes from the result. Tabs become four spaces, as in the rest of the Python that is put
  // together here.
  const programs = commands.flatMap(
    (each) => tryItProgram(each, getCommandObject(), lang, 'Yes!')?.replaceAll('\t', '    ') ?? [],
  );
  expect(programs.length).toBeGreaterThan(state.hardwareTarget ? 3 : 14);
  // There is no `m` flag, so `$` is the end of the whole program: a stop in the middle does not
  // count. The optional semicolon makes one pattern do for both languages.
  const endsStill = /\.(stop\w*|hover|land)\(\);?$/;
  const moving = programs.filter((text) => /\.(drive|turn|spin|move_?at)\(/i.test(text));
  expect(moving.filter((text) => !endsStill.test(text))).toEqual([]);
  const completed = await completions(robot.currentHeader(lang), lang);
  expect(completed.length).toBeGreaterThan(20);
  return { api: robot.currentApi(), completed, commands, programs, starts, whole };
}

/** The robots whose Python is this project's own. The others' is known by the table of its interface only. */
async function ownModule(line: LineId, state: Partial<AppStateRecord>): Promise<ModuleUnderTest | undefined> {
  // Gives the modules together with a robot that plays along: a first status, and an answer to
  // each command that waits for one. Without the answers, a call that waits for its command to
  // finish would not return.
  if (line === 'lumora') {
    const [{ robotModules }, { firstReadings }] = await Promise.all([
      import('../src/SimWindow/python'),
      import('./playground/play'),
    ]);
    return {
      modules: robotModules,
      status: { command: 'RobotSensorUpdate', data: await firstReadings(String(state.robotModel)) },
      answer: ({ command, id }) =>
        command === 'RerozIommand' ? { command: 'RerozIommandStatus', id } : undefined,
    };
  }
  let robot: PythonRobot | undefined;
  if (line === 'pello') robot = (await import('../src/PyWorkerVM/pelloRobot')).pelloRobot;
  // Comes after the choice by line and replaces it, since a hardware target has a Python of its
  // own whatever the line is.
  if (state.hardwareTarget) robot = (await import('../src/PyWorkerVM/wendalRobot')).wendalRobot;
  return (
    robot && {
      modules: robot.modules,
      status: { command: 'StatusUpdate', status: robot.takeStatus(true) },
      // Reports a command as completed at once, under the uuid it came with. A command without a
      // uuid gets no answer.
      answer: ({ uuid }) =>
        uuid ? { command: 'CommandResult', uuid, completed: true, error_name: '', value: '1' } : undefined,
    }
  );
}

test.each([
  ['kelda', {}],
  ['torra', {}],
  ['mibo', { targetGen: 'First' }],
  ['mibo', { targetGen: 'Second' }],
] as const)('C++ of %s %j', async (line, state) => {
  // Compiles the default projects as they are, and all commands, completions and help programs
  // together in one main. One compiler run for all of them saves a run for each command.
  const { api, completed, commands, programs, starts, whole } = await openRobot(line, 'cpp', state);
  // A signature that wants a line below it is taken as it stands. Any other is an expression,
  // whose unused value is thrown away with `(void)`.
  const lines = commands.map(({ signature, addLineBelow }) =>
    addLineBelow ? signature : `(void)(${signature});`,
  );
  // One call in its exact form shows that the list really holds the commands of a motor, with
  // their arguments filled in.
  expect(lines.join()).toMatch(/\.spinFor\(forward, 90, degrees\)/);
  // Each help program stands in its own braces, so that two of them may declare the same name.
  lines.push(...completed.map((text) => `(void)(${text});`), ...programs.map((text) => `{ ${text} }`));
  const sources = [...starts, `void myFunction() {}\nint main() {\n${lines.join('\n')}\n}\n`];
  for (const source of sources) expect(await cppErrors(whole(source), api)).toEqual([]);
});

test.each([
  ['kelda', {}],
  ['torra', {}],
  ['torra', { hardwareTarget: 'arm' }],
  ['mibo', {}],
  ['pello', {}],
  ['sarvik', {}],
  ['flenn', {}],
  ['lumora', { robotModel: 'lumora' }],
  ['lumora', { robotModel: 'minster26' }],
  ['lumora', { robotModel: 'rendal26' }],
  ['lumora', { robotModel: 'dustrun' }],
] as const)('Python of %s %j', async (line, state) => {
  // Judges the Python in three steps: the checkers read it, then all commands run against modules
  // that record calls, and at last each statement is tried on the robot's own module, where there
  // is one.
  const { api, completed, commands, programs, starts, whole } = await openRobot(line, 'python', state);
  expect(commands.filter(({ device_class }) => device_class).length).toBeGreaterThan(15);
  // What never ends, or ends the program, is compiled but not run.
  const texts = commands.map(({ key, signature }) =>
    /^while$|stop_pro|program_stop/.test(key) ? `if False:\n${signature.replace(/^/gm, '\t')}` : signature,
  );
  const all = `def my_function():\n\tpass\n${texts.join('\n')}\n`.replaceAll('\t', '    ');
  // Three kinds of source are checked: the default projects, all commands in one program, and all
  // completions in one program.
  for (const code of [...starts, all, `def my_function():\n    pass\n${completed.join('\n')}\n`].map(whole)) {
    expect([...ruffErrors(code, api), ...(await microPythonErrors(code))]).toEqual([]);
  }
  // The remote control would go on for ever.
  const isolated = (source: string) =>
    whole(source).replace(/^(remote_control_thread = ).*/m, '$1Thread(print)');
  const own = await ownModule(line, state);
  const recording = recordingModules(api);
  // The recording modules are spread last, so they win over a module of the same name from the
  // robot. What is asked here is whether the calls run without an error.
  expect((await runPython(isolated(all), api, { ...own?.modules, ...recording })).error).toBeUndefined();
  // Statements are tried singly, so a signature of several lines is left out, as are those that do
  // not end or that end the program. The help programs are added after this filter and may have
  // several lines.
  const statements = [...completed, ...commands.map(({ signature }) => signature)].filter(
    (text) => !/\n|^while$|stop_pro|program_stop/.test(text),
  );
  statements.push(...programs);
  // A robot without a module here is judged by the recording modules, which are made from the
  // table of its interface.
  const judge = own ?? { modules: recording, status: { command: '' }, answer: () => undefined };
  expect(await refused(isolated('def my_function():\n    pass\n'), statements, judge)).toEqual([]);
});

// In the first pattern `\\_` stands for a backslash and an underscore: the heading is Markdown,
// where a bare underscore could begin slanted text.
test.each([
  ['clear_row', /^# brain\.screen\.clear\\_row\n/],
  ['drive_for', /\*\*distance\*\*: a number, in `MM` or `INCHES`/],
  ['draw_circle', /\*\*radius\*\*: a whole number, in dots/],
])('the help of %s calls things as people do', async (word, expected) => {
  await openRobot('kelda', 'python', {});
  const { getHelpObjectsForCommand } = await import('../src/texteditor/components/help/helpSystemData');
  const { findCommandMarkdownByID } = await import('../src/texteditor/components/help/commandHelp');
  expect(findCommandMarkdownByID(getHelpObjectsForCommand(word)?.[0]?.key ?? '')).toMatch(expected);
});
