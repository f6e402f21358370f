// @vitest-environment jsdom
/** Whatever a child takes from a palette, the demo robot of the line does it, or its card names what it lacks. */
import { loadPythonRuntime, type PythonRuntime } from '@pelmora/python-runtime';
import type { ConfigurableLine } from '@pelmora/robot-config';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { LineId } from '../../src/lines/types';
import { type Answer, type LibraryCall, Rover } from '../controllers/rover';
import roverModule from '../controllers/rover.py?raw';
import { builtInLights, perform, rowOf, unseen, wallTag } from '../controllers/roverCalls';
import { recordingModules } from '../libraries/recordingModules';
import { switchLine } from '../switchLine';

let python: PythonRuntime;
beforeAll(async () => {
  python = await loadPythonRuntime();
});
afterEach(() => void vi.useRealTimers());

const newRover = () => new Rover(1, { settings: { robotname: 'Sunny' }, battery: 87, print() {} });

/** These loops would keep the rest from running, and the robotic arm has no Python. */
const isLeftOut = /_(forever|wait_until|repeat_until|while|break|stop_project)$|^kelda_(sensing_)?arm_/;

/** What every block of the palette, with every choice, asks of the library. */
async function callsOf(line: LineId): Promise<LibraryCall[]> {
  switchLine(line);
  const { appState } = await import('../../src/AppInfo');
  const { robotFor, robotName } = await import('../../src/lines');
  const robot = robotFor(appState.getAppState());
  if (robot.devices)
    await (await import('../robots/configured')).configureRobot(robotName as ConfigurableLine);
  const [blocks, text, generate] = [await robot.blocks!(), await robot.text!(), await robot.generate!()];
  blocks.create();
  text.setUp();

  const { BlockEditor } = await import('../../src/BlockEditor/BlockEditorAccess');
  const { buildEveryBlock, paletteEntries, paletteTypes } = await import('../blocks/everyBlock');
  const { openProgram } = await import('../judges/openProgram');
  const workspace = openProgram();
  const palette = blocks.toolbox();
  const asked = paletteEntries(palette).filter((entry) =>
    /apriltag_i[ds]$/.test(entry.getAttribute('type')!),
  );
  expect(new Set(asked.map(({ textContent }) => Number(textContent)))).toEqual(new Set([wallTag.id]));
  const types = [...new Set(paletteTypes(palette))].filter((type) => !isLeftOut.test(type));
  expect(types.length).toBeGreaterThan(80);
  const print = types.find((type) => type.endsWith('_print'))!;
  buildEveryBlock(workspace, types, { startHat: robot.startHat, print });
  // Every function of the operators takes a 1.
  BlockEditor.Events.withoutEvents(() => {
    for (const number of workspace.getBlocksByType('math_number')) number.setFieldValue('1', 'NUM');
  });
  // Remote control would go on for ever. The last script to get through ends the program.
  const program = generate('python')!.replace(/^(remote_control_thread = ).*/m, '$1Thread(print)');
  const script = /^def when_started.*\n(?: .*\n)+/gm;
  const ending = '    scripts_left.pop()\n    if not scripts_left:\n        pelmora_runtime.stop_program()\n';
  const count = `import pelmora_runtime\nscripts_left = [0] * ${program.match(script)?.length}\n`;
  const code = `${count}${program.replace(script, `$&${ending}`)}`;

  const modules = recordingModules(text.api());
  modules[text.api().modules[0]!] += roverModule;
  const calls = new Map<string, LibraryCall>();
  const run = python.start({ code, modules, virtualTime: true, timeLimit: 600 }, (message) => {
    const { command, uuid, title, device, values, keywords } = message as typeof message & LibraryCall;
    if (command !== 'RecordedCall' || !uuid) return;
    const call = { title, device, values, keywords };
    calls.set(JSON.stringify(call), call);
    const given: Record<string, Answer> = {
      'Link.receive': 'Hello',
      // Whoever turns until it sees something does so at once.
      'Vision.get_data': newRover().sights.slice(0, 1),
    };
    const answer = given[title] ?? perform(newRover(), call);
    run.receive({ command, uuid, answer: answer instanceof Promise ? null : (answer ?? null) });
  });
  expect(await run.ended).toEqual({ reason: 'finished' });
  return [...calls.values()];
}

/** All that can be known of it. A timer is none of that. */
const stateOf = (rover: Rover) =>
  JSON.stringify(rover, (key, value) => {
    if (/^(watch|ballTimer)$/.test(key)) return undefined;
    return value instanceof Map || value instanceof Set ? [...value] : value;
  });

/** In the middle of everything, so that each command has something to change. */
function busyRover({ device }: LibraryCall): Rover {
  const rover = newRover();
  const { body } = rover;
  rover.height.stop(500);
  rover.climb(10);
  body.heading = 30;
  void rover.move({ drive: 30 });
  // The ball lies before its nose.
  Object.assign(body.mat.blocks[0]!, { x: body.x + 45, y: body.y - 78 });
  rover.motorOf(device).go(100);
  rover.motorOf(device).stopping = 'COAST';
  for (const name of [device, ...builtInLights]) rover.lightOf(name).shine('pink');
  rover.screen.print('Hello');
  rover.screen.pen.width = 5;
  rover.soundUntil = Date.now() + 1000;
  return rover;
}

/** What it looks for stands somewhere around it. */
const isFound = (rover: Rover, call: LibraryCall) =>
  [0, 90, 180, 270, 330].some((heading) => {
    rover.body.heading = heading;
    const found = perform(rover, call) as { exists: boolean }[];
    return found.some(({ exists }) => exists);
  });

/** It answers, takes its time, is another than before, or names what it lacks. */
function isNoticed(call: LibraryCall, others: LibraryCall[]): boolean {
  // Something may be as the command wants it already, until another choice has changed it.
  const other = others.find(({ title, values }) => title === call.title && `${values}` !== `${call.values}`);
  return [undefined, other].some((first) => {
    const rover = busyRover(call);
    if (first) perform(rover, first);
    rover.lacks.clear();
    const before = stateOf(rover);
    const answer = perform(rover, call);
    if (Array.isArray(answer)) return rover.lacks.size > 0 || isFound(rover, call);
    return answer !== undefined || stateOf(rover) !== before;
  });
}

/** The events that programs hear of when somebody does all that can be done to the robot. */
async function eventsOnDesk(): Promise<Set<string>> {
  const rover = newRover();
  const heard = new Set<string>();
  rover.begin();
  rover.onNews = ({ events }) => {
    for (const each of events) heard.add(each);
  };
  void rover.turnBy(30);
  rover.press();
  rover.bump();
  rover.body.holdBall();
  rover.setAlarm(100);
  await vi.advanceTimersByTimeAsync(5000);
  rover.rest();
  return heard;
}

test.each(['kelda', 'torra', 'mibo', 'sarvik', 'flenn'] as const)('%s', async (line) => {
  const calls = await callsOf(line);
  expect(calls.length).toBeGreaterThan(100);
  vi.useFakeTimers();
  const heard = await eventsOnDesk();
  const isListening = ({ values }: LibraryCall) => String(values[0]).startsWith('on_');
  const silent = calls.filter(
    (call) =>
      !(isListening(call) && heard.has(call.title)) &&
      rowOf(call.title) !== unseen &&
      !isNoticed(call, calls),
  );
  expect(
    silent.map(({ title, values, keywords }) => `${title}(${values}) ${JSON.stringify(keywords)}`),
  ).toEqual([]);
});
