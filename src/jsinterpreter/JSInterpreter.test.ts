// @vitest-environment jsdom
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { pass } from '../../tests/clock';
import * as xml from '../../tests/judges/blocks';
import { finish, listenToConsole, startAsJavaScript } from '../../tests/judges/livePrograms';
import { openProgram } from '../../tests/judges/openProgram';
import { connectRobot } from '../../tests/robots/connected';
import { createDibbitBlocks } from '../BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { genDibbitConstructors } from '../codeGen/dibbit';
import { javaScriptProgram } from '../codeGen/javaScript';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { pelloController } from '../HardwareInterface/controllers/OrvanePelloController';
import { highlightManager } from '../HighlightManager';
import { monitorDataManager } from '../MonitorSystem';
import { loadDibbitRunner, loadPelloRunner } from '.';
import { JSInterpreter as runner, type VariableReport } from './JSInterpreter';
import { timeoutWrapper } from './orvanepelloapis';

const { block, print, program, started } = xml;
let printed: () => string;

beforeAll(() => createDibbitBlocks());
// The runner is one object shared by the tests. A robot left over from an earlier test would still
// add its functions to the next program, since setProgram asks it to.
beforeEach(() => {
  vi.useFakeTimers();
  runner.robot = undefined;
  openProgram();
  printed = listenToConsole();
});
// The stop is not awaited, because what it waits for may need the fake clock to move. Real timers
// return only after that.
afterEach(async () => {
  void runner.stop();
  await pass(500);
  vi.useRealTimers();
});

/**
 * Returns after `ms` of fake time, whether or not the program has ended, so endless programs can
 * be tested too. A run still going is ended by the runner itself, as its load number is no longer
 * the current one.
 */
async function run(code: string, ms = 100): Promise<void> {
  runner.setProgram(code);
  runner.run();
  await pass(ms);
}

test('a program reaches nothing of the page', async () => {
  const reach = [
    'window.document',
    'fetch',
    'localStorage',
    'Function("return this")().document',
    'print.asyncFunc',
  ];
  await run(reach.map((each) => `print(typeof ${each});`).join(''));
  expect(printed()).toBe('undefined'.repeat(reach.length));
  expect(runner.isRunning).toBe(false);
});

// Only an error named RangeError has its message written to the console, after a line break, and
// sets stoppedAfterError. After another error the runner takes one more step a millisecond later,
// finds nothing left to do and ends silently.
test.each([
  ['throw new RangeError("no such place");', '\nno such place', true],
  ['function again() { again(); } again();', '\nMaximum call stack size exceeded', true],
  ['nobody.knows();', '', false],
])('%s ends the run', async (code, output, isTold) => {
  await run(`${code} print("on");`, 2000);
  expect([printed(), runner.stoppedAfterError, runner.isRunning]).toEqual([output, isTold, false]);
});

test('a program that is loaded and run during another run is the only one that runs, at the usual pace', async () => {
  const count = 'for (var i = 0; ; i++) print("x");';
  await run(count, 10);
  const alone = printed().length;
  await run(count.replace('x', 'y'), 10);
  // An x after the first y would mean that the earlier program still runs.
  expect(printed()).toMatch(/^x+y+$/);
  // With 0 digits the ratio may be off by less than 0.5: after 40 x, 21 to 59 y pass. A second
  // slice loop left running would bring it to about 2.
  expect((printed().length - alone) / alone).toBeCloseTo(1, 0);
});

// The first wait would end at about 1000 ms, in the middle of the second run, which lasts from 600
// to 1300 ms. Its own wait ends only at about 1600 ms, so any "late" comes from the stopped run.
// The second 1 shows that the variables are new.
test('a stopped program begins anew, and an answer that comes late wakes nothing', async () => {
  await run('var count = (count || 0) + 1; print(count, 0); wait(1); print("late");');
  void runner.stop();
  expect(runner.isRunning).toBe(false);
  await pass(500);
  runner.run();
  await pass(700);
  expect(printed()).toBe('11');
});

test('events run one after the other, also after one that fails', async () => {
  await run('wait(5);');
  // The first event waits a second, so "b" would come before "a" if events overlapped. The second
  // never reaches the call that ends an event; without onFailure the third would stay in the
  // queue.
  for (const code of ['wait(1); print("a");', 'nobody();', 'print("b");']) runner.addEventToQueue(code);
  // The text is parsed when it is added, so a faulty one throws here and never enters the queue.
  expect(() => runner.addEventToQueue('(')).toThrow();
  await pass(1500);
  expect(printed()).toBe('ab');
});

// The receiver prints at once and then waits a second, which holds back "back" until after the
// other script's half second.
test('scripts, messages and timers take turns', async () => {
  const BROADCAST_OPTION = { name: 'go', type: 'broadcast' };
  const wait = (DURATION: number) => block('control_wait', { DURATION });
  const blocks = program(
    [BROADCAST_OPTION],
    [started, block('events_broadcast_and_wait', {}, { BROADCAST_OPTION }), print('back')],
    [started, wait(0.5), print('beside')],
    [block('events_when_broadcasted', {}, { BROADCAST_OPTION }), print('got it'), wait(1)],
  );
  await finish(await startAsJavaScript(blocks));
  // At 1900 ms the script itself is long done, but the timer still to come keeps the run open. It
  // ends once the timer has rung.
  await run('function ring() { print("ring"); } whenTimer(ring, 2000);', 1900);
  expect([printed(), runner.isRunning]).toEqual(['got it\nbeside\nback\n', true]);
  await pass(200);
  expect([printed().endsWith('ring'), runner.isRunning]).toEqual([true, false]);
});

// A step runs until the next block is marked, and the pause comes before that block's own code. So
// after three steps "a" is printed, while "b" is marked but not yet printed.
test('each step goes to the next block, and the timer stands still in between', async () => {
  const marked = vi.spyOn(highlightManager, 'activeHighlight').mockImplementation(() => {});
  vi.spyOn(highlightManager, 'unhighlight').mockImplementation(() => {});
  const say = (id: string) => block('console_print', { DATA: id }, {}, { id });
  openProgram(program([], [started, say('a'), say('b'), say('c')]));
  runner.setProgram(javaScriptProgram(true));
  for (let step = 0; step < 3; step += 1) {
    runner.step();
    await pass(1000);
  }
  expect([printed(), runner.isPaused, marked.mock.lastCall]).toEqual(['a', true, ['b']]);
  // Three seconds have passed on the clock, but the timer only counts from the start of a step to
  // the next mark.
  expect(runner.brainTimer.getTime()).toBeLessThan(100);
  runner.run();
  await pass(100);
  expect([printed(), runner.isRunning]).toEqual(['abc', false]);
});

test('variables, lists and tables are reported while the program runs', async () => {
  const reports: VariableReport[][] = [];
  const hear = (report: VariableReport[]) => void reports.push(report);
  runner.on('onVarValuesUpdate', hear);
  runner.setProgram('var a = "x", none = [], table = [[1], [2]], thing = {}; wait(9);');
  // Set after setProgram, which replaces the names with those of the workspace if there is one.
  runner.varNames = ['a', 'none', 'table', 'thing', 'unset'];
  runner.run();
  // Reports come every 100 ms, so 250 ms bring two.
  await pass(250);
  runner.off('onVarValuesUpdate', hear);
  const values = reports.map((report) => report.map(({ name, value, type }) => [name, value, type]));
  const known = [
    ['a', 'x', ''],
    ['none', [], 'list'],
    ['table', [[1], [2]], 'list'],
  ];
  // A name the program does not define is missing from the first report, which then sets it to 0
  // for the second. `thing` is defined but yields no value to report, so it is left out of both
  // and not overwritten.
  expect(values).toEqual([known, [...known, ['unset', 0, '']]]);
});

test('the monitor hears of a variable under the name on its block, and resets the timer', async () => {
  const heard = vi.fn();
  const end = GlobalEventSystem.subscribe('LumoraWindow.VariableValueUpdates', heard);
  const VARIABLE = { name: 'my score', type: '' };
  const set = block('data_setvariableto', { VALUE: 7 }, { VARIABLE });
  await startAsJavaScript(program([VARIABLE], [started, set, block('control_wait', { DURATION: 9 })]));
  await pass(1000);
  end();
  expect(heard.mock.lastCall?.[0]).toMatchObject([{ name: 'my score', value: 7 }]);
  monitorDataManager.onReset();
  // No fake time passes between the reset and this reading, so exactly 0 can be expected.
  expect(runner.brainTimer.getTime()).toBe(0);
});

test('Dibbit goes on without waiting, goes on after a failed move, and stops when the app is put away', async () => {
  const { robot, controller } = await connectRobot();
  // Must come before the program is set, because the robot's functions are added while it loads.
  await loadDibbitRunner();
  const code = `${genDibbitConstructors()} var d = robotDrivetrain; d.setDriveTimeout(9); d.driveFor(900, 50); print("at once");`;
  // driveFor lets the program go on, whereas turnFor with `true` holds it until the move is
  // answered. The last wait keeps the run open, so that only the suspend can end it.
  await run(`${code} d.turnFor(9000, 50, true); print(" on"); d.drive(50); wait(60);`, 500);
  expect([printed(), robot.log]).toEqual([
    'at once',
    ['SET_TIMEOUT 9000', 'DRIVE_FOR 900 50', 'TURN_FOR 9000 50'],
  ]);
  // The open move fails here, which releases the program to print and to drive on without an end.
  controller.clearMessageQueue();
  await pass(300);
  expect([printed(), robot.log.at(-1)]).toEqual(['at once on', 'DRIVE 50']);
  GlobalEventSystem.fireEvent('NATIVE.appSuspend');
  await pass(300);
  expect([runner.isRunning, robot.body.motion]).toEqual([false, null]);
});

test('Pello gets its modes from 1 and its times in milliseconds, and a press is told once', async () => {
  await loadPelloRunner();
  const sent: unknown[][] = [];
  for (const name of [
    'stopMotor',
    'setMotorTimeout',
    'driveUntil',
    'spinFor',
    'setSwitchLED',
    'stopPello',
  ] as const) {
    vi.spyOn(pelloController, name).mockImplementation(
      async (...values: unknown[]) => void sent.push([name, ...values]),
    );
  }
  // The real port is fetched before getPort is replaced. It stays pressed throughout, so the
  // second answer, FALSE, comes from the press having been told already.
  const port = Object.assign(pelloController.sensorValues.getPort(2), { bumperPressed: true });
  vi.spyOn(pelloController.sensorValues, 'getPort').mockReturnValue(port);
  await run(`
    var motor = orvanepelloapiMotor;
    motor.stop(1, 0); motor.setMotorTimeout(1, 2); motor.spinFor(1, 90);
    orvanepelloapiDrivetrain.driveUntil(50, 2, true);
    orvanepelloapiBumperLooks.setBumperState(3, 100);
    print(orvanepelloapiBumper.pressed(2)); print(orvanepelloapiBumper.pressed(2));`);
  expect(printed()).toBe('TRUEFALSE');
  // Mode 0 goes out as 1, 2 seconds as 2000, and driveUntil's first two values change places. The
  // list is complete: setBumperState(3, 100) calls none of the replaced methods, and a run that
  // ends by itself does not stop the robot.
  expect(sent).toEqual([
    ['stopMotor', 1, 1],
    ['setMotorTimeout', 1, 2000],
    ['spinFor', 1, 90, false],
    ['driveUntil', 2, 50, true],
  ]);
  // Not awaited at once, since the fake clock must move first for the time limit to be reached.
  const late = timeoutWrapper(new Promise(() => {}), 100);
  await pass(100);
  expect([await late, await timeoutWrapper(Promise.resolve(), 0)]).toEqual([false, true]);
});
