import { OrvaneBrainUpdateStates } from '@pelmora/device-vocabulary';
import { deviceLoggerName, getLog } from '../log';

const log = getLog(deviceLoggerName);

/** A step of an update, a fraction, and what is going on. */
export type UpdateProgress<State extends number = number> = (
  state: State,
  fraction: number,
  message: string,
) => void;

/**
 * Asks the person to choose the device again, and ends within the click that answers: true goes on, false gives up.
 * `isDfu` says that the device to choose is a handheld controller in its update mode.
 */
export type ReconnectCallback = (isFirstConnect: boolean, isDfu: boolean) => Promise<boolean>;

/** Takes fractions of a step and passes on fractions of the whole update, at most once for each whole percent. */
export function progressReporter<State extends number>(
  stateNames: Record<number, string>,
  overall: (state: State, fraction: number) => number,
  callback?: UpdateProgress<State>,
): UpdateProgress<State> {
  let last = '';
  return (state, fraction, message) => {
    const report = `${state} ${Math.round(fraction * 100)} ${message}`;
    if (report === last) return;
    last = report;
    const total = overall(state, fraction);
    log.debug(stateNames[state], fraction, total, message);
    callback?.(state, total, message);
  };
}

/** For steps of unequal length. One that has no row counts 1 from the start. */
export const weightedSteps =
  (steps: Record<number, [offset: number, weight: number]>, totalSteps: number) =>
  (state: number, fraction: number) => {
    const [offset, weight] = steps[state] ?? [0, 1];
    return (offset + fraction * weight) / totalSteps;
  };

/** Whether the golden firmware is due is known only later, so its two steps always have their room. */
export const brainSteps = (state: OrvaneBrainUpdateStates, fraction: number): number =>
  (state - 1 + fraction) / OrvaneBrainUpdateStates.Reboot;
