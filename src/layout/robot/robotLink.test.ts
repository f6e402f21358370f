/*
 * Checks two things: which text key robotWords picks for a link state and run phase, and what
 * showConnection keeps or forgets between states. Every test but the last, which calls isThere
 * directly, drives the one robotStore of the module, so the order of the showConnection and set
 * calls inside a test is what is being tested. That store outlives a test, so it is put back after
 * each one.
 */
import { afterEach, expect, test } from 'vitest';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { robotWords } from '../toolbar/robotWords';
import type { RunPhase } from '../toolbar/runControl';
import { isThere, robotStore, showConnection } from './robotLink';

const { Disconnected, Connecting, Connected, Scanning, UpdatingFirmware } = DeviceConnectionState;
const words = (phase: RunPhase = 'idle') => robotWords(robotStore.get(), phase).key;

// The second argument matters: it clears hadRobot. A plain Disconnected would keep it after a test
// that connected, and the next test would begin with a lost robot.
afterEach(() => showConnection(Disconnected, true));

test.each<[string, DeviceConnectionState, RunPhase?]>([
  ['robot.find', Disconnected],
  ['robot.searching', Scanning],
  ['robot.connecting', Connecting],
  ['robot.updating', UpdatingFirmware],
  ['robot.ready', Connected],
  ['robot.running', Connected, 'stepping'],
  ['robot.paused', Connected, 'paused'],
])('the bar says %s', (key, connection, phase) => {
  showConnection(connection);
  expect(words(phase)).toBe(key);
});

// The limit lies between 20 and 21 percent, and a running program outranks the low battery.
test('a robot with an empty battery asks to be charged, but not while it runs', () => {
  showConnection(Connected);
  robotStore.set({ battery: 20 });
  expect([words(), words('running')]).toEqual(['robot.hungry', 'robot.running']);
  robotStore.set({ battery: 21 });
  expect(words()).toBe('robot.ready');
});

test('a robot that drives on neither waits for the next step nor has finished', () => {
  showConnection(Connected);
  robotStore.set({ isMoving: true });
  expect([words('paused'), words('finished')]).toEqual(['robot.stillMoving', 'robot.stillMoving']);
  robotStore.set({ isMoving: false });
  expect([words('paused'), words('finished')]).toEqual(['robot.paused', 'robot.finished']);
});

test('a robot that goes away by itself is missed, one that was sent away is not', () => {
  showConnection(Connected);
  robotStore.set({ battery: 60 });
  // The link first tries to get it back.
  showConnection(Connecting);
  // Connecting does not count as usable, so the facts fall back to those of noRobot, battery -1
  // included, while hadRobot stays true.
  expect(words()).toBe('robot.returning');
  showConnection(Disconnected);
  expect(words()).toBe('robot.lost');
  expect(robotStore.get().battery).toBe(-1);
  // A search that was called off does not bring it back.
  showConnection(Scanning);
  showConnection(Disconnected);
  expect(words()).toBe('robot.lost');

  showConnection(Connected);
  showConnection(Disconnected, true);
  expect(words()).toBe('robot.find');
});

// hadRobot turns true only in the state Connected, which this sequence never reaches.
test('a search that finds nothing loses no robot', () => {
  for (const state of [Scanning, Connecting, Disconnected]) showConnection(state);
  expect(words()).toBe('robot.find');
});

test('a robot that is updated is there; one that is looked for is not', () => {
  expect([UpdatingFirmware, Connecting, Scanning, Disconnected, undefined].map(isThere)).toEqual([
    ...[true, true, false, false, false],
  ]);
});
