/**
 * The bridge to the phone and tablet apps: `nativeInterface` asks them, and they call the page's functions in
 * `pageEntries` to answer and to tell of their own accord. On every other host each operation fails at once.
 */
import { getLogger } from '../logger';
import { PlatformIsAndroid, PlatformIsIOS } from '../platformInfo';
import { appBecameActive, appSuspended } from './lifecycle';
import { notices } from './notices';
import { type Complaint, type HostApp, type HostOperation, operations } from './operations';
import { type CallOptions, callHost, reportNativeProgress, resolveNativePromise } from './pendingCalls';

export { onAppBecomeActiveEvent, onAppSuspendedEvent } from './lifecycle';
export { type DeviceNotices, type NoticeOf, receiveNotices } from './notices';
export {
  HostSilentError,
  /** @public */ progressCallbacks,
  /** @public */ promises,
  resolveNativePromise,
} from './pendingCalls';

const log = getLogger('nativeInterface');

interface HostObjects {
  AndroidNativeInterface?: Record<string, (...args: unknown[]) => void>;
  webkit?: { messageHandlers?: Record<string, { postMessage(message: unknown): void }> };
}
const page = globalThis as HostObjects;

const hostApp: HostApp | undefined = PlatformIsAndroid ? 'Android' : PlatformIsIOS ? 'iOS' : undefined;

/** A missing method or handler throws here: the app is older than the page. */
const callAndroid = (method: string, args: unknown[]) => page.AndroidNativeInterface![method]!(...args);
const postToIOS = (handler: string, message: object) =>
  page.webkit!.messageHandlers![handler]!.postMessage(message);

/** A request of any kind to the iOS app: the handler gets the fields of `payload` beside the request's id. */
export const callNativePromise = (
  handlerName: string,
  payload: Record<string, unknown>,
  options: CallOptions = { limit: 30_000 },
): Promise<unknown> =>
  callHost(handlerName, (promiseID) => postToIOS(handlerName, { promiseID, ...payload }), options);

const complaints: Record<Complaint, (handler: string, error: unknown) => void> = {
  alert: (_, error) => globalThis.alert?.(String(error)),
  log: (handler, error) => log.error(`Exception calling native handler ${handler}:`, error),
  nothing: () => {},
};

/** What the request fails with, without the host being asked. */
function refusalOf({ android, ios, isBlind, refusal, objection }: HostOperation, args: unknown[]): unknown {
  const isCarried = isBlind || (hostApp === 'Android' && android) || (hostApp === 'iOS' && ios);
  if (!isCarried) return typeof refusal === 'string' ? refusal : refusal(hostApp);
  return hostApp && objection?.(hostApp, ...args);
}

async function ask(operation: HostOperation, given: unknown[]): Promise<unknown> {
  const { android = '', ios = '', fields, defaults = [], read, limit, complaint = 'alert' } = operation;
  const args = Array.from(
    { length: Math.max(given.length, defaults.length) },
    (_, index) => given[index] ?? defaults[index],
  );
  const refusal = refusalOf(operation, args);
  if (refusal !== undefined) {
    log.debug(refusal);
    throw refusal;
  }
  const options = { limit, complain: (error: unknown) => complaints[complaint](ios || android, error) };
  let reply: unknown;
  if (hostApp === 'iOS' && ios) {
    const named = () => Object.fromEntries(fields.map((field, index) => [field, args[index]]));
    reply = await callNativePromise(ios, operation.toIOS?.(...args) ?? named(), options);
  } else {
    const values = operation.toAndroid?.(...args) ?? args;
    reply = await callHost(android, (id) => callAndroid(android, [id, ...values]), options);
  }
  return read ? read(reply) : reply;
}

type Call<Operation> =
  Operation extends HostOperation<infer Args, infer Answer> ? (...args: Args) => Promise<Answer> : never;
type HostCalls = { [Name in keyof typeof operations]: Call<(typeof operations)[Name]> };

/** Each row of the table as a function. */
export const nativeInterface = Object.fromEntries(
  Object.entries(operations).map(([name, operation]) => [
    name,
    (...args: unknown[]) => ask(operation as unknown as HostOperation, args),
  ]),
) as unknown as HostCalls;

/** What the host app finds in the page. */
export const pageEntries = {
  resolveNativePromise,
  reportNativeProgress,
  onAppSuspended: appSuspended,
  onAppBecomeActive: appBecameActive,
  ...notices,
};
if (hostApp) Object.assign(globalThis, pageEntries);
