/*
 * Runs the real worker module within the test's own process: commands go in through
 * self.onmessage, and hear takes what the worker posts. The y of the latest sensors message is
 * kept and handed to onMoment, which each test replaces to play a program that is quick, slow or
 * silent. All tests share one world, so each drives off after a reset and stops its program at the
 * end.
 */
import { waitms } from '@pelmora/basics';
import { beforeAll, expect, test, vi } from 'vitest';
import { pass, until } from '../../../tests/clock';
import type { FromWorld, ToWorld } from '../scene';
import { scenes } from '../scenes';

const devices = [
  { type: 'drivetrain', name: 'Drivetrain', port: 1 },
  { type: 'location', name: 'Location', port: 2 },
];

const send = (data: ToWorld) => self.onmessage?.(new MessageEvent('message', { data }));

/** Where the program was last told that the robot is. */
let y = 0;
let isReady = false;
let onMoment = (_id: number, _seen: number): void => {};
let onFrame = (): void => send({ wantsFrame: true });
function hear(told: FromWorld): void {
  if ('frame' in told) onFrame();
  if (!('message' in told)) return;
  const { message } = told;
  if (message.kind === 'ready') isReady = message.isReady;
  // The list is indexed by port, and the location sensor has port 2.
  if (message.kind === 'sensors') y = Number(Reflect.get(message.data.devices[2] ?? {}, 'y'));
  if (message.kind === 'moment') onMoment(message.id, y);
}

const order = (device: string, command: string, param = {}): void =>
  send({ command: { device, command, param } });

beforeAll(async () => {
  // What a worker's scope has, and Node has not.
  Object.assign(globalThis, { self: globalThis, postMessage: hear, reportError: console.error });
  vi.useFakeTimers();
  // Imported only now, because the module assigns self.onmessage while it loads; a static import
  // would run before self is set.
  await import('./worker');
  send({ scene: scenes.OpenGrid!, devices });
  await until(() => isReady);
});

function driveOff(): void {
  order('program', 'reset');
  order('program', 'start');
  order('drivetrain', 'driveSpeed', { speed: 100 });
  order('drivetrain', 'drive', { direction: 'forward' });
}

test.each([0, 60])('a robot stops where its program says, also when that takes %i ms', async (delay) => {
  let line = 0;
  onMoment = (id, seen) =>
    void setTimeout(() => {
      // Keeps the first y beyond 60. Later moments send Stop again but leave the line as it is, so
      // any rolling on would show as a difference.
      if (seen > 60) line ||= seen;
      if (line) order('drivetrain', 'stop');
      order('program', 'momentOver', { id, rest: 0 });
    }, delay);
  driveOff();
  await until(() => line > 0);
  await pass(300);
  expect(y).toBe(line);
  order('program', 'stop');
  // Its last words come after the stop, and before the next program.
  await pass(delay + 50);
});

test('the world waits for a program that says nothing, and goes on after Stop', async () => {
  // With no momentOver the world keeps awaiting the program and takes no further steps, however
  // much time passes.
  onMoment = () => {};
  driveOff();
  await pass(300);
  expect(y).toBe(0);
  order('program', 'stop');
  onMoment = (id) => order('program', 'momentOver', { id, rest: 0 });
  driveOff();
  await until(() => y > 50);
  order('program', 'stop');
});

test('where drawing is slow, the robot comes first', async () => {
  let isDrawnAt = 0;
  let [frames, moments] = [0, 0];
  onFrame = () => {
    frames += 1;
    isDrawnAt = performance.now() + 200;
    // Asks for the next picture at once, although drawing takes 200 ms, so that only the worker's
    // own restraint limits the frames.
    send({ wantsFrame: true });
  };
  // What the program and the world say to each other passes through the page, and waits while that draws.
  const throughPage = () => waitms(Math.max(1, isDrawnAt - performance.now()));
  onMoment = async (id) => {
    moments += 1;
    await throughPage();
    await throughPage();
    order('program', 'momentOver', { id, rest: 0 });
  };
  driveOff();
  await until(() => frames > 30);
  order('program', 'stop');
  // The worker lets up to 12 steps pass between pictures while it is late; a picture for every
  // moment or two would fail here.
  expect(moments / frames).toBeGreaterThan(5);
});
