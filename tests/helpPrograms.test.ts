// @vitest-environment jsdom
/** The "Try it" of every block's help is run: something is seen or heard, and nothing moves when it is over. */
import { loadPythonRuntime, printedText, type RobotMessage } from '@pelmora/python-runtime';
import { expect, test, vi } from 'vitest';
import type { AppStateRecord } from '../src/AppInfo';
import type { LineId } from '../src/lines/types';
import { RECORDED_CALL, recordingModules } from './libraries/recordingModules';
import { switchLine } from './switchLine';

const configurable = { kelda: 'Kelda', mibo: 'Mibo', torra: 'Torra', pello: 'Pello' } as const;

/** Calls in the spelling that Python and C++ share: small letters, and nothing between them. */
const goesOn = /^(?!pen)\w+\.(drive|turn|spin|move|moveat|movewith\w+|climb|pumpon)$/;
const ends = /\.(stop|stopallmovement|turnto|hover|land|programstop)$|^stopproject$/;
const isSeen =
  /\.((print|draw|show|play|drive|turn|spin|move|climb)\w*|rumble|act|kick|place|takeoff|grabpayload|setposition|extend|pumpon|on|setcolor|setlight|clearscreen)$/;

/** Without this in its program, a block answers something else than its page says, or nothing. */
const needs: [block: RegExp, code: RegExp][] = [
  [/apriltag_(is|id)$/, /(take_snapshot|get_data)\(.*ALL_TAGS/],
  [/^(kelda|torra|mibo)_.*game_element_is$/, /take_snapshot\(.*ALL_AIOBJS/],
  [/gesture/, /gesture_enable/],
  [/operator_round$|set_print_precision/, /_precision = 2/],
  [/sounds_stop(_sound)?$/, /wait=False/],
];

const runtime = loadPythonRuntime();

/** The first Mibo has the blocks of the second, but no Python. */
const robots: [LineId, Partial<AppStateRecord>][] = [
  ['kelda', {}],
  ['kelda', { targetMode: 'Virtual', robotModel: 'rendal26' }],
  ['torra', {}],
  ['torra', { hardwareTarget: 'arm' }],
  ['mibo', {}],
  ['mibo', { targetMode: 'Virtual', robotModel: 'minster26' }],
  ['pello', {}],
  ['sarvik', {}],
  ['flenn', {}],
  ['lumora', { robotModel: 'lumora' }],
];

async function liveBlocks(line: LineId, { hardwareTarget }: Partial<AppStateRecord>) {
  if (line === 'pello') return (await import('../src/BlockVM/pelloLive')).pelloLive;
  return hardwareTarget === 'arm' ? (await import('../src/BlockVM/wendalLive')).wendalLive : undefined;
}

test.each(robots)('%s %j', async (line, state) => {
  switchLine(line);
  const { appState } = await import('../src/AppInfo');
  await appState.setAppState(state);
  const { RerozIonfigManager, VirtualRCManager } = await import('@pelmora/robot-config');
  const devices = configurable[line as keyof typeof configurable];
  if (devices) await (await import('./robots/configured')).configureRobot(devices);
  if (state.hardwareTarget === 'arm') RerozIonfigManager.loadDevices([]);
  if (state.robotModel) VirtualRCManager.setCurrentModel(state.robotModel);
  const { BlockEditor } = await import('../src/BlockEditor/BlockEditorAccess');
  const { currentPalette, toProgram } = await import('../src/HelpSystem/programs');
  const { robotModules } = await import('../src/SimWindow/python');
  const { openProgram } = await import('./judges/openProgram');
  const robot = (await import('../src/lines')).robotFor(appState.getAppState());
  (await robot.blocks!()).create();
  const text = await robot.text!();
  text.setUp();
  const [help, palette, api] = [await robot.help(), await currentPalette(), text.api()];
  const modules = { ...(state.robotModel && robotModules), ...recordingModules(api) };
  // The remote control would go on for ever.
  const header = text.header('python').replace(/^(remote_control_thread = ).*/m, '$1Thread(print)');

  async function runPython(code: string) {
    let output = '';
    const calls: string[] = [];
    const hear = ({ command, actions, call }: RobotMessage) => {
      if (command === 'PrintUpdate') output = printedText(actions as never, output);
      if (command === RECORDED_CALL) calls.push(String(call));
    };
    const program = { code: header + code, modules, virtualTime: true, timeLimit: 20 };
    const end = await (await runtime).start(program, hear).ended;
    const error = end.reason === 'error' ? end.error.message : '';
    return { output, calls, error, isOver: end.reason === 'finished' };
  }

  /** Children run the blocks themselves where a robot takes them live. */
  const live = await liveBlocks(line, state);
  async function printedLive(program: string): Promise<string> {
    const { finish, listenToConsole, startInVM } = await import('./judges/livePrograms');
    vi.useFakeTimers();
    const printed = listenToConsole();
    await finish(await startInVM(program, live));
    vi.useRealTimers();
    return printed();
  }

  async function faultOf(type: string, program: string): Promise<string | undefined> {
    let seen = false;
    let calls: string[];
    if (/^kelda_(sensing_)?arm_/.test(type)) {
      // That arm has no Python. Its programs are a few lines of C++, one after the other: to read them is enough.
      const code = text.blocks('cpp');
      seen = code.includes('printf(');
      calls = code.match(/\w+\.\w+(?=\()/g) ?? [];
    } else {
      const code = text.blocks('python');
      const missing = needs.find(([block, needed]) => block.test(type) && !needed.test(code));
      if (missing) return `lacks ${missing[1]}`;
      // The recording camera sees the tag 1.
      const run = await runPython(code.replace('.id == 0', '.id == 1'));
      if (run.error) return run.error;
      seen = run.output !== idle.output;
      calls = run.calls.slice(idle.calls.length);
      // Colours and dice differ, and blocks with Python in them run as Python.
      if (live && run.isOver && calls.length === 0 && !type.includes('mixed') && !/\\033|random/.test(code)) {
        const printed = await printedLive(program);
        if (printed !== run.output) return `prints ${printed} live, and ${run.output} in Python`;
      }
    }
    const names = calls.map((call) => call.replace(/\(.*/s, '').replaceAll('_', '').toLowerCase());
    if (!seen && !names.some((name) => isSeen.test(name)))
      return 'shows nothing: a command that moves or sounds belongs into `isSeen` of this test, another block needs company in HelpSystem/composed/company.ts';
    const isMoving =
      names.findLastIndex((name) => goesOn.test(name)) > names.findLastIndex((name) => ends.test(name));
    return isMoving ? 'goes on moving' : undefined;
  }

  const idle = await runPython('');
  const faults: string[] = [];
  let programs = 0;
  for (const type of palette.entries.keys()) {
    const scripts = help.example(type, palette);
    // The eyes of these virtual robots tell colours in another way than the recorder.
    if (scripts.length === 0 || (state.targetMode === 'Virtual' && /optical_detect$/.test(type))) continue;
    const program = BlockEditor.Xml.domToText(toProgram(scripts, palette));
    openProgram(program);
    const fault = await faultOf(type, program);
    if (fault) faults.push(`${type}: ${fault}`);
    programs++;
  }
  expect(faults).toEqual([]);
  // Only a few blocks have nothing to try.
  expect(programs / palette.entries.size).toBeGreaterThan(0.9);
});
