/*
 * Runs `RobotSlotSystem` against a robot made of plain functions, on fake timers, so that the
 * pauses before a command cost no real time. The first test makes a deletion fail in two ways and
 * checks that the slot, the busy flag and the screen stream recover. The second releases the
 * system before a write and checks that nothing reaches the robot.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RobotFiles, RobotSlotSystem } from './robotSlots';
import { createScreenStream } from './screenStream';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const robotWith = (changes: Partial<RobotFiles> = {}): RobotFiles => ({
  isScreenCaptureInProgress: false,
  // Only slot 10 counts as filled: `sound2.mp3` has size 0, and the dot in the prefix `sound1.`
  // keeps slot 1 from claiming `sound10.mp3`.
  listFiles: async () => [
    { name: 'sound10.mp3', size: 9 },
    { name: 'sound2.mp3', size: 0 },
  ],
  canReadFiles: () => true,
  readFile: async () => undefined,
  writeFile: async () => true,
  deleteFile: async () => true,
  playSoundFile: async () => true,
  ...changes,
});

test.each([
  ['a refusal', { deleteFile: async () => false }, 'not deleted'],
  ['a capture that never ends', { isScreenCaptureInProgress: true }, 'does not end'],
])('after %s the slot is as it was, and the screen streams again', async (_, changes, reason) => {
  const capture = vi.fn(async () => new Uint8Array());
  const stream = createScreenStream(capture);
  const end = stream.start();
  stream.setWatched(true);
  const system = new RobotSlotSystem('sound', robotWith(changes));
  await system.fetchMetadata();
  // Stays 100 ms short of the stream's first tick at 400 ms, so the 0 captures expected at the
  // failure show that the deletion held the stream.
  await vi.advanceTimersByTimeAsync(300);
  const failure = system.delete(10).catch((error: Error) => [error.message, capture.mock.calls.length]);
  // The endless capture is given up after 50 pauses of 200 ms, which is 10 seconds. The rest
  // leaves the stream time to tick again.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await failure).toEqual([expect.stringContaining(reason), 0]);
  expect([[...(system.store.get().slots?.keys() ?? [])], system.store.get().isBusy]).toEqual([[10], false]);
  expect(capture).toHaveBeenCalled();
  end();
});

test('what was picked for a robot that has gone meanwhile is not written to the next one', async () => {
  const writeFile = vi.fn(async () => true);
  const system = new RobotSlotSystem('image', robotWith({ writeFile }));
  await system.fetchMetadata();
  system.release();
  // The expectation is attached before the clock moves, so the rejection finds a handler when it
  // comes after the first pause.
  const refused = expect(system.write(3, new Uint8Array([1]))).rejects.toThrow('has gone');
  await vi.advanceTimersByTimeAsync(1000);
  await refused;
  expect(writeFile).not.toHaveBeenCalled();
});
