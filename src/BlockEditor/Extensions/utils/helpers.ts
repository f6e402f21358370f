import { after } from '@pelmora/blockvm';
import { getLogger } from '../../../logger';
import { Drivetrain, Motor, type WorldDeviceCommand } from '../../../SimWindow/SimMessageHelper';

const log = getLogger('ExtensionHelpers');

/** A command did not come to its end in time. */
export class PromiseTimeoutError extends Error {
  override name = 'Promise Timeout Error';
}

/** Sends one command. The promise settles when it has been sent or, if it waits, carried out. */
export type CommandSender<Rest extends unknown[] = []> = (
  command: WorldDeviceCommand,
  ...rest: Rest
) => Promise<unknown>;

/** After a setting the device needs this long until the next command finds it in force. */
const SETTLE_TIME = 40;

/** Also keeps time in a hidden tab, where the robot drives on. */
export const waitms = (ms: number): Promise<void> => new Promise((resolve) => void after(ms, resolve));

/** Fails when the promise takes longer than that. 0 or less is no limit. */
export function timeoutWrapper<Result>(promise: Promise<Result>, ms: number): Promise<Result> {
  if (ms <= 0) return promise;
  return new Promise((resolve, reject) => {
    const cancel = after(ms, () => reject(new PromiseTimeoutError(`nothing happened within ${ms} ms`)));
    promise.then(resolve, reject).finally(cancel);
  });
}

/** Waits for a command only so long, then stops the device and lets the program go on. */
async function sendWithin(
  ms: number,
  send: () => Promise<unknown>,
  stop: () => Promise<unknown>,
  onFailure: (error: unknown) => void,
): Promise<void> {
  try {
    await timeoutWrapper(send(), ms);
  } catch (error) {
    if (!(error instanceof PromiseTimeoutError)) return onFailure(error);
    log.debug('stopped after', ms, 'ms');
    await stop();
  }
}

/** A command that does not wait passes its failure on; one that waits ends its block whatever happens. @public */
export async function drivetrainTimeoutWrapper(
  command: WorldDeviceCommand,
  wait: boolean,
  ms: number,
  sender: CommandSender,
): Promise<void> {
  if (!wait) return void (await sender(command));
  const stop = () => sender(Drivetrain.stop());
  await sendWithin(
    ms,
    () => sender(command),
    stop,
    (error) => log.debug('drivetrain command failed', error),
  );
}

/** The same with a callback for the sender; a failure other than the time-out reaches the caller. @public */
export async function drivetrainTimeoutWrapperSendCallback<Callback>(
  command: WorldDeviceCommand,
  wait: boolean,
  ms: number,
  sender: CommandSender<[callback?: Callback]>,
  callback: Callback,
): Promise<void> {
  if (!wait) return void (await sender(command, callback));
  const stop = () => sender(Drivetrain.stop());
  await sendWithin(
    ms,
    () => sender(command, callback),
    stop,
    (error) => {
      log.debug('drivetrain command failed', error);
      throw error;
    },
  );
}

/** @public */
export async function motorTimeoutWrapper(
  port: number,
  command: WorldDeviceCommand,
  wait: boolean,
  ms: number,
  sender: CommandSender,
): Promise<void> {
  if (!wait) return void (await sender(command));
  const stop = () => sender(Motor.stop(port));
  await sendWithin(
    ms,
    () => sender(command),
    stop,
    (error) => log.warn('motor command failed', error),
  );
}

/** Sends a setting and waits until it is in force. @public */
export async function setWrapper(command: WorldDeviceCommand, sender: CommandSender): Promise<void> {
  await sender(command);
  await waitms(SETTLE_TIME);
}
