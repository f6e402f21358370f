/** The few operations that the application and several packages need alike. */
export { startComposing } from './composing';
export { crc32 } from './crc32';
export { DispatcherEvent } from './dispatcher';
export { EventTable } from './events';
export { fetchBytes } from './fetchBytes';
export { fetchFile, lostParts, MissingFileError, type Obstacle, whyMissing } from './fetchFile';
export { fingerSlip, isAtEdge, isFirstFinger, isMoving } from './fingers';
export { isStopped } from './latestPresses';
export { createPackageLog } from './log';
export {
  beginsAtRight,
  latinDigits,
  numberOf,
  plainNumber,
  plainValue,
  setNumberLanguage,
  withNumbersApart,
} from './numbers';
export { startPresses } from './presses';
export { createStore, type Store } from './store';

export const MM_PER_INCH = 25.4;

/** A list of words on few lines. In a long array the formatter would give each word a line of its own. */
export const words = (text: string): string[] => text.split(/\s+/);

export const capitalised = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

export const clamp = (value: number, least: number, most: number): number =>
  Math.min(Math.max(value, least), most);

export const waitms = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

/** Settles as the work does. When that takes longer than `ms`, what `whenLate` answers or throws stands in for it. */
export function within<Result>(
  ms: number,
  work: Result | Promise<Result>,
  whenLate: () => Result,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise((resolve) => {
    timer = setTimeout(resolve, ms);
  });
  return Promise.race([work, late.then(whenLate)]).finally(() => clearTimeout(timer));
}

/** Settles as the work does, or fails with that error when it takes longer than `ms`. */
export const failAfter = <Result>(ms: number, work: Promise<Result>, error: () => Error): Promise<Result> =>
  within(ms, work, () => {
    throw error();
  });

/** In answer to `beforeunload`: the browser asks in its own words whether to leave. */
export function askToStay(event: Event): void {
  event.preventDefault();
  // Chrome asks for this one only, up to 118. Node's events refuse it.
  Reflect.set(event, 'returnValue', 'unsaved');
}

/** The browser asks before a page goes that holds something unsaved. Answers the end. */
export function askBeforeLeaving(isUnsaved: () => boolean): () => void {
  const ask = (event: Event) => isUnsaved() && askToStay(event);
  globalThis.addEventListener?.('beforeunload', ask);
  return () => globalThis.removeEventListener?.('beforeunload', ask);
}
