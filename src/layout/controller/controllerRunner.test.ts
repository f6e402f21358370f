/*
 * Drives the Start and Stop of a slot controller against a simulated brain, and checks both the
 * runner's reports and the state in the program store. One desk, one connection and one runner
 * serve the whole file, so beforeEach has to bring them back to a known state between tests. The
 * tests act on the brain (pull the cable, cut the link, let it hang), let time pass on the test
 * clock, and then read what has arrived.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import { setUpDesk } from '../../../tests/controllers/connected';
import type { Answer } from '../../HardwareInterface/types/Answer';
import type { Runner } from '../../lines/types';

let desk: ReturnType<typeof setUpDesk>;
let runner: Runner;
let runs: Answer = 'no';
let page: Navigator;
/**
 * A flat list: each report adds two entries, the event and its message key, which is often
 * undefined. So at(-2) is the last event and at(-1) its message.
 */
const reports: (string | undefined)[] = [];

beforeAll(async () => {
  // The product line must be set before the modules that depend on it are loaded, hence the
  // import() calls below.
  vi.stubEnv('VITE_PRODUCT_LINE', 'kelda');
  desk = setUpDesk();
  page = navigator;
  const { programStore, followPrograms } = await import('./programWatch');
  followPrograms();
  programStore.subscribe(() => {
    ({ runs } = programStore.get());
  });
  runner = await (await import('./controllerRunner')).createControllerRunner();
  runner.onReport((what, messageKey) => reports.push(what, messageKey));
  const { controllerStore } = await import('./controllerLink');
  const { platform } = controllerStore.get();
  await outcome(platform!.openConnection());
  // Fills slot 0 without starting it, so that each test decides when the program runs.
  await outcome(platform!.downloadProject('print(1)', 0, 'Trip', 'python', undefined, { autoRun: false }));
});

beforeEach(async () => {
  vi.stubGlobal('navigator', page);
  desk.brain.isHung = false;
  desk.brain.runner = () => ({});
  // Pulling and plugging the cable makes a new connection, even after a test that left the old one
  // cut or silent. The hang and the start hook are reset first, or they would spoil it.
  desk.brain.unplug();
  await pass(100);
  desk.brain.plug();
  await pass(1000);
  runner.stop();
  await pass(1000);
  // Emptied last, because the new connection and the stop report things themselves.
  reports.length = 0;
  expect([runner.isReady(), desk.brain.running, runs]).toEqual([true, undefined, 'no']);
});

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

it('a program whose cable goes before its start is confirmed may still run, and Stop works when the cable is back', async () => {
  const { brain, browser } = desk;
  const { choosersShown } = browser;
  // The cable goes while the brain starts the program, so no confirmation can come back.
  brain.runner = () => {
    brain.unplug();
    return {};
  };
  runner.start();
  await pass(1000);
  // The program runs in slot 0, but that cannot be known here: the run is 'unknown', and no failed
  // start is reported.
  expect([brain.running?.slot, runner.isReady(), runs, reports.includes('download.notStarted')]).toEqual([
    0,
    false,
    'unknown',
    false,
  ]);
  brain.plug();
  await pass(1000);
  // The same number of choosers as before means that the robot came back without a question to the
  // person.
  expect([runner.canStop?.(), runs, browser.choosersShown]).toEqual([true, 'yes', choosersShown]);
  runner.stop();
  await pass(100);
  expect([brain.running, runs]).toEqual([undefined, 'no']);
});

it('a start whose answer is lost is no failure; one that is refused is', async () => {
  const { brain } = desk;
  brain.runner = () => {
    // The microtask runs after this hook has returned, so the program does start and only its
    // answer is lost.
    queueMicrotask(() => brain.admin.cut());
    return {};
  };
  runner.start();
  await pass(2500);
  expect([runs, reports.includes('download.notStarted')]).toEqual(['yes', false]);
  runner.stop();
  await pass(1000);
  brain.trouble('FILE_LOAD', 'refuse');
  runner.start();
  await pass(1000);
  expect([runs, reports.at(-1)]).toEqual(['no', 'download.notStarted']);
});

it('a program that is started and ended on the robot itself is one that runs here, too', async () => {
  desk.brain.start(0);
  await pass(2500);
  expect([runs, reports.includes('running')]).toEqual(['yes', true]);
  desk.brain.stop();
  await pass(1000);
  expect([runs, reports.at(-2)]).toEqual(['no', 'stopped']);
});

it('the console lists the mistakes of the newest build, until a program starts without another one', async () => {
  const { PRINTCONSOLECONTROLLER } = await import('../../controls/console');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { listMistakes } = await import('./programWatch');
  listMistakes(['Line 3: a mistake']);
  runner.start();
  await pass(1000);
  expect([runs, PRINTCONSOLECONTROLLER.consoleToString()]).toEqual([
    'yes',
    expect.stringContaining('mistake'),
  ]);
  // Takes the older program at once, as a person would in the dialog. No new build follows, so
  // prepare clears the list that the plain start above left alone.
  vi.spyOn(MODALCONTROL, 'showOlderProgram').mockImplementation((_, choose) => {
    choose('older');
    return 0;
  });
  expect(await outcome(runner.prepare(new AbortController().signal))).toBe(true);
  expect(PRINTCONSOLECONTROLLER.consoleToString()).not.toContain('mistake');
});

it('nobody asks a controller anything in the middle of a download', async () => {
  const { admin, log } = desk.brain;
  const { latency } = admin;
  const { platform } = (await import('./controllerLink')).controllerStore.get();
  // Slow answers and 27,000 characters (3,000 lines of 9) stretch the download, so that a question
  // asked at intervals would fall into it.
  admin.latency = 100;
  log.length = 0;
  const code = 'print(1)\n'.repeat(3000);
  await outcome(platform!.downloadProject(code, 1, 'Long trip', 'python', undefined, { autoRun: false }));
  admin.latency = latency;
  // Shows that the download did write; without it the next check could pass on an empty log.
  expect(log).toContain('FILE_WRITE');
  expect(log).not.toContain('SYS_FLAGS');
});

it('a controller that falls silent in a run is missed within five seconds', async () => {
  runner.start();
  await pass(1200);
  expect(runs).toBe('yes');
  // The cable stays in, so only the missing answers can give the brain away.
  desk.brain.isHung = true;
  await pass(5000);
  expect([runner.isReady(), runs]).toEqual([false, 'unknown']);
});

it('a known robot that is plugged in while the window asks for it is there, and does not set off by itself', async () => {
  const { controllerStore } = await import('./controllerLink');
  await outcome(controllerStore.get().platform!.openConnectionUserPort());
  desk.brain.unplug();
  await pass(100);
  const connecting = runner.connect();
  await pass(1000);
  const { store } = (await import('../../controls/dialogs')).MODALCONTROL;
  expect(store.get().dialog?.message).toContain('with its cable');
  desk.brain.plug();
  // connect answers false although the robot is ready and the window has closed: that answer keeps
  // the press from going on to a start.
  expect([await outcome(connecting), runner.isReady(), store.get().dialog]).toEqual([false, true, null]);
});

it('a battery that runs down while the cable is in is seen', async () => {
  const { controllerStore } = await import('./controllerLink');
  const shown = () => controllerStore.get().brainData?.battery;
  expect(shown()).toBe(87);
  // Nothing is plugged in again, so the new value cannot come from connecting.
  desk.brain.battery = 9;
  await pass(3000);
  expect(shown()).toBe(9);
});
