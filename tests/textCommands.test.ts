/** What a text project begins with, and all that the toolbox inserts into it, is judged by the compilers. */
import { expect, test } from 'vitest';
import type { AppStateRecord } from '../src/AppInfo';
import type { LineId, TextLanguage } from '../src/lines/types';
import { cppErrors } from './judges/cpp';
import { microPythonErrors, ruffErrors, runPython } from './judges/python';
import { switchLine } from './switchLine';

const configurable = { kelda: 'Kelda', mibo: 'Mibo', torra: 'Torra', pello: 'Pello' } as const;

async function openRobot(line: LineId, lang: TextLanguage, state: Partial<AppStateRecord>) {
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
  const robot = await import('../src/texteditor/robotText');
  await robot.loadRobotText();
  const { getFilteredHelpCommandList } = await import('../src/texteditor/components/help/helpSystemData');
  const { withRegion } = await import('../src/FileSys/ProjectData/generatedRegion');
  const { defaultProjects } = await import('../src/FileSys/DefaultProjects');
  const owner = state.robotModel ?? state.hardwareTarget ?? 'brain';
  const defaults = Object.entries(defaultProjects).filter(([key]) => key.startsWith(`${owner}_${lang}`));
  const starts = await Promise.all(
    defaults.map(async ([, each]) => (await each.getData()).textContent ?? ''),
  );
  const whole = (source: string) => withRegion(source, robot.currentHeader(lang), lang);
  const commands = getFilteredHelpCommandList().filter(({ key }) => key !== 'function');
  return { api: robot.currentApi(), commands, starts, whole };
}

test.each([
  ['kelda', {}],
  ['torra', {}],
  ['mibo', { targetGen: 'First' }],
  ['mibo', { targetGen: 'Second' }],
] as const)('C++ of %s %j', async (line, state) => {
  const { api, commands, starts, whole } = await openRobot(line, 'cpp', state);
  const lines = commands.map(({ signature, addLineBelow }) =>
    addLineBelow ? signature : `(void)(${signature});`,
  );
  expect(lines.join()).toMatch(/\.spinFor\(forward, 90, degrees\)/);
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
] as const)('Python of %s %j', async (line, state) => {
  const { api, commands, starts, whole } = await openRobot(line, 'python', state);
  expect(commands.filter(({ device_class }) => device_class).length).toBeGreaterThan(15);
  // What never ends, or ends the program, is compiled but not run.
  const texts = commands.map(({ key, signature }) =>
    /^while$|stop_pro|program_stop/.test(key) ? `if False:\n${signature.replace(/^/gm, '\t')}` : signature,
  );
  const all = `def my_function():\n\tpass\n${texts.join('\n')}\n`.replaceAll('\t', '    ');
  for (const code of [...starts, all].map(whole)) {
    expect([...ruffErrors(code, api), ...(await microPythonErrors(code))]).toEqual([]);
  }
  // The remote control's thread would run for ever.
  expect(
    (await runPython(whole(all).replace(/^remote_control_thread = .*/m, ''), api)).error,
  ).toBeUndefined();
});
