/*
 * Drives a Pendant against a simulated arm and checks both ends: where the arm stands or what it
 * was sent, and the status words that people read. Two tables test the wording alone, without an
 * arm. The other tests begin with startedPendant, because jogs, typed moves and tool changes are
 * refused until the arm has gone to its safe position. The end of the pendant's subscriptions is
 * handed to the clean-up after each test through a shared variable.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import { connectedArm } from '../../../tests/controllers/connectedArm';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import * as errors from '../../HardwareInterface/Wendal/errors';
import { ConnectionState } from '../../HardwareInterface/Wendal/genericComs/WendalGenericComs';
import { Pendant } from './pendant';
import {
  convertErrorIntoMessage,
  getStatusMessage,
  INITIAL_STATE_VALUE,
  type PendantState,
} from './pendantState';

/**
 * Does nothing at first, so that the clean-up also works after tests that show no pendant.
 */
let hide = () => {};
afterEach(() => {
  hide();
  vi.useRealTimers();
});

async function startedPendant() {
  const { arm, driver } = await connectedArm();
  const pendant = new Pendant(driver);
  hide = pendant.show(false);
  // This jog comes before the safe position, so it returns at the lock and the arm gets no
  // command.
  await pendant.startJog('X+');
  expect(arm.commands).toEqual([]);
  await outcome(pendant.moveToSafePosition());
  return { arm, driver, pendant, status: () => getStatusMessage(pendant.store.get()) };
}

// Rows with two conditions fix which one wins: a tour hides an error, and an error hides the
// advice to move to the safe position.
test.each<[Partial<PendantState>, string]>([
  [{ isTourModeEnabled: true, errorMessage: 'Oops' }, 'Ready'],
  [{ errorMessage: 'Oops', userInitiated: false }, 'Oops'],
  [{ userInitiated: false }, 'Move to Safe Position to continue'],
  [{ isArmConnected: false }, 'Not connected'],
  [{ isDone: false, needsZero: true }, '6-Axis Arm requires zeroing'],
  [{ isDone: false, isManualMovementEnabled: true }, 'Manual Mode Enabled'],
])('%o reads "%s"', (state, words) => {
  expect(
    getStatusMessage({ ...INITIAL_STATE_VALUE, userInitiated: true, isArmConnected: true, ...state }),
  ).toBe(words);
});

test.each([
  [new errors.CommandFailedToStartError(''), 'Command execution failed due to: unknown'],
  [new errors.InvalidPathError('<x>'), 'An unexpected error occurred: InvalidPathError: <x>'],
])('%s is told', (error, words) => expect(convertErrorIntoMessage(error).errorMessage).toBe(words));

test('a link that tells its state once more locks nothing; one that was lost does', async () => {
  const { driver, status } = await startedPendant();
  // The arm is as connected as the store already says, so nothing is reset. Closing the link makes
  // the two differ, and the reset takes back userInitiated, which locks the controls again.
  driver.fireEvent('connectionStateChange', ConnectionState.connected);
  expect(status()).toBe('Ready');
  await driver._genericComm.close();
  expect(status()).toBe('Move to Safe Position to continue');
});

test('a short press jogs one increment, also in inches, and typed places keep their length', async () => {
  const { arm, pendant } = await startedPendant();
  pendant.chooseUnits('in');
  pendant.chooseIncrement('Four');
  const jog = pendant.startJog('Y-');
  // Let go before the repeat delay is over, the jog is not halted and runs its full inch, 25.4 mm.
  pendant.endJog();
  await outcome(jog);
  expect(arm.pose[1]).toBe(-25.4);
  expect(pendant.store.get()).toMatchObject({ X: '4.72', Y: '-1.00', moveToX: '4.72' });
  // Other digits and a decimal comma count as numbers: 10, 0.5 and 2 inches make 254, 12.7 and
  // 50.8 mm.
  pendant.store.set({ moveToX: '١٠', moveToY: '0,5', moveToZ: '2' });
  await outcome(pendant.moveToPosition());
  expect(arm.pose.slice(0, 3)).toEqual([254, 12.7, 50.8]);
  pendant.chooseUnits('mm');
  pendant.store.set({ moveToZ: '52.5' });
  pendant.chooseUnits('in');
  // Y gets its typed text back instead of a rounded one. Z shows 2.07, which would be 52.58 mm,
  // but the move below still uses the remembered 52.5 mm.
  expect(pendant.store.get()).toMatchObject({ moveToY: '0,5', moveToZ: '2.07' });
  await outcome(pendant.moveToPosition());
  expect(arm.pose.slice(0, 3)).toEqual([254, 12.7, 52.5]);
  pendant.chooseUnits('mm');
  expect(pendant.store.get()).toMatchObject({ moveToX: '254', moveToZ: '52.5' });
});

test('a pen offset that is no number moves nothing and says nothing', async () => {
  const { arm, pendant, status } = await startedPendant();
  const before = arm.commands.length;
  pendant.store.set({ penOffset: '' });
  // A length that is NaN ends the call before attempt, so no command goes out and no error is set.
  await outcome(pendant.setPenOffset());
  expect([arm.commands.length, status()]).toEqual([before, 'Ready']);
});

test.each([
  ['letting go', 1000, (pendant: Pendant) => pendant.endJog()],
  ['Stop between two increments', 300, (_: Pendant, driver: { halt(): unknown }) => driver.halt()],
  ['a run', 1000, () => GlobalEventSystem.fireEvent('TeachPendant.ProjectRunning', true)],
])('a held jog ends with %s', async (_, after, end) => {
  const { arm, driver, pendant } = await startedPendant();
  void pendant.startJog('X+');
  await pass(after);
  const [x = 0] = arm.place;
  end(pendant, driver);
  await pass(2000);
  // The jog starts at X 120. Past 150 it must have repeated; after the early stop one increment is
  // enough. The next line allows 10 mm more, since a run lets the increment under way finish.
  expect(x).toBeGreaterThan(after < 400 ? 120 : 150);
  expect(arm.place[0]! - x).toBeLessThanOrEqual(10);
  expect(pendant.store.get().errorMessage).toBe('');
});

test('the end of the reach switches that jog off until the arm has moved away', async () => {
  const { arm, pendant, status } = await startedPendant();
  // Nobody lets go here: the jog repeats until the arm refuses a position, and that failure puts
  // the button on the list.
  await outcome(pendant.startJog('Z-'));
  expect([arm.place[2], status(), pendant.store.get().disableJoggingBtnList]).toEqual([
    0,
    'Invalid Position Requested',
    ['Z-'],
  ]);
  // The opposite button is still free. Its first increment that succeeds empties the list, and the
  // new request clears the error.
  const jog = pendant.startJog('Z+');
  pendant.endJog();
  await outcome(jog);
  expect([status(), pendant.store.get().disableJoggingBtnList]).toEqual(['Ready', []]);
});

test('joints with errors are named; after a crash the magnet keeps its part until the arm is started anew', async () => {
  const { arm, pendant, status } = await startedPendant();
  arm.jointErrors = [0, 3, 0, 1, 0];
  await pass(100);
  // Joint errors are looked up at the end of a request, even one that succeeds, so some request is
  // needed before they show. Indexes 1 and 3 read as J2 and J4.
  await outcome(pendant.setMagnetEnabled(true));
  expect(status()).toBe('Arm reported errors in the following joints: J2J4');
  arm.jointErrors.fill(0);
  arm.crash();
  await pass(100);
  // During the controlled stop this returns before any command, so the magnet stays on.
  await outcome(pendant.setMagnetEnabled(false));
  expect([arm.state.magnet, status()]).toEqual([true, 'Command execution failed: controlled stop enabled']);
  await outcome(pendant.moveToSafePosition());
  expect(status()).toBe('Ready');
});

test('after a run the arm can be moved by hand, and what was typed is still there', async () => {
  const { arm, pendant } = await startedPendant();
  pendant.store.set({ moveToX: '77' });
  GlobalEventSystem.fireEvent('TeachPendant.ProjectRunning', true);
  await pass(100);
  // While a program runs, the pendant shows 0 instead of the live place.
  expect(pendant.store.get().X).toBe('0');
  GlobalEventSystem.fireEvent('TeachPendant.ProjectRunning', false);
  await pass(100);
  // The end of the run let the arm go, so a push moves it and X follows. The reset keeps the typed
  // 77 but asks for the safe position again.
  arm.push(99, 0, 9);
  await pass(100);
  expect(pendant.store.get()).toMatchObject({ X: '99', moveToX: '77', userInitiated: false });
});
