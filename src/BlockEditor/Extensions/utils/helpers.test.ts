import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { WorldDeviceCommand } from '../../../SimWindow/SimMessageHelper';
import { drivetrainTimeoutWrapper, motorTimeoutWrapper, setWrapper, timeoutWrapper } from './helpers';

const command: WorldDeviceCommand = {
  command: { device: 'drivetrain', command: 'driveFor', param: {} },
  wait: true,
  preventDuplicate: false,
};
const never = () => new Promise<void>(() => {});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('ends a wait with an error of its own, unless there is no limit', async () => {
  // The expectation is attached before the clock moves; otherwise the promise would reject with no
  // handler in place.
  const late = expect(timeoutWrapper(never(), 100)).rejects.toMatchObject({ name: 'Promise Timeout Error' });
  await vi.advanceTimersByTimeAsync(100);
  await late;
  const promise = never();
  // `toBe` demands the same promise object: without a limit nothing is wrapped.
  expect(timeoutWrapper(promise, 0)).toBe(promise);
});

it('stops a device that does not come to its end, once, and lets the program go on', async () => {
  const sent: string[] = [];
  const sender = ({ command: { device, port, command: name } }: WorldDeviceCommand) => {
    sent.push([device, port, name].join(' '));
    return name === 'stop' ? Promise.resolve() : never();
  };
  const waits = Promise.all([
    drivetrainTimeoutWrapper(command, true, 100, sender),
    motorTimeoutWrapper(3, command, true, 100, sender),
  ]);
  await vi.advanceTimersByTimeAsync(100);
  await waits;
  // Both commands go out before either limit expires, hence the order. The double space is the
  // drivetrain's missing port, which `join` renders as empty text.
  expect(sent).toEqual(['drivetrain  driveFor', 'drivetrain  driveFor', 'drivetrain  stop', 'motor 3 stop']);
});

it('passes on the failure of a command that nobody waits for, and of a setting', async () => {
  const refuse = () => Promise.reject(new Error('refused'));
  await expect(drivetrainTimeoutWrapper(command, false, 100, refuse)).rejects.toThrow('refused');
  await expect(drivetrainTimeoutWrapper(command, true, 100, refuse)).resolves.toBeUndefined();
  await expect(setWrapper(command, refuse)).rejects.toThrow('refused');
});
