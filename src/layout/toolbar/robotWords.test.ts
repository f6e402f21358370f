/*
 * Checks which text is chosen for a controller that keeps its programs: each row lays a few facts
 * over a resting controller, and only the key of the answer is compared, not its icon or tone.
 */
import { expect, test } from 'vitest';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { type ControllerFacts, robotWords } from './robotWords';
import type { RunPhase } from './runControl';

const { Connected, Disconnected } = DeviceConnectionState;
const resting: ControllerFacts = { device: 'brain', isUpdating: false, runs: 'no' };

// The order of the checks in robotWords decides the last two rows: both are Disconnected, yet the
// pulled cable and the update are answered before the connection is looked at. A slot counts only
// in idle or preparing, so finished wins over download.sent.
test.each<[string, RunPhase, Partial<ControllerFacts>, DeviceConnectionState, string]>([
  ['a program that was just sent', 'idle', { slot: 0 }, Connected, 'download.sent'],
  ['the same one, running', 'running', { slot: 0, runs: 'yes' }, Connected, 'robot.running'],
  [
    'the same one, where the link cannot ask',
    'idle',
    { slot: 0, runs: 'unknown' },
    Connected,
    'controller.mayRun',
  ],
  ['one that has not answered Stop yet', 'idle', { slot: 0, runs: 'yes' }, Connected, 'robot.running'],
  ['blocks that ran live over it', 'finished', { slot: 0 }, Connected, 'robot.finished'],
  ['another program than the open one', 'idle', {}, Connected, 'robot.ready'],
  ['a handheld controller alone', 'idle', { device: 'noBrain' }, Connected, 'controller.noBrain'],
  [
    'a cable pulled in a run',
    'idle',
    { device: 'unknown', runs: 'unknown' },
    Disconnected,
    'controller.gone',
  ],
  [
    'an update, which restarts it',
    'idle',
    { device: 'unknown', isUpdating: true },
    Disconnected,
    'robot.updating',
  ],
])('a controller with %s', (_, phase, facts, connection, key) => {
  expect(robotWords({ connection }, phase, { ...resting, ...facts }).key).toBe(key);
});
