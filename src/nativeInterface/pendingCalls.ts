/** The requests that the host app has not answered yet. Each answer names its request, so they may come in any order. */
import { getLogger } from '../logger';
import { generateUUID } from '../utils/uuid';

const log = getLogger('nativeInterface');

/** The host app took a request and never answered it. */
export class HostSilentError extends Error {
  override readonly name = 'HostSilentError';
}

interface PendingCall {
  resolve(value: unknown): void;
  reject(reason: unknown): void;
  timer?: ReturnType<typeof setTimeout>;
}

export const promises = new Map<string, PendingCall>();
export const progressCallbacks = new Map<string, (progress: unknown) => void>();

/** The host calls this in the page, once for each request. Answers to requests that are over change nothing. */
export function resolveNativePromise(promiseId: string, data?: unknown, error?: unknown): void {
  const call = promises.get(promiseId);
  promises.delete(promiseId);
  progressCallbacks.delete(promiseId);
  if (!call) {
    log.debug('nobody waits for this answer of the host app:', promiseId);
    return;
  }
  clearTimeout(call.timer);
  if (error) call.reject(data);
  else call.resolve(data);
}

/** The host may call this in the page while a request is under way. */
export const reportNativeProgress = (promiseId: string, progress: unknown): void =>
  progressCallbacks.get(promiseId)?.(progress);

/** A timer that rings later than this, in milliseconds, slept with the app: the host did too, and gets its time anew. */
const oversleeping = 1000;

function startLimit(id: string, what: string, limit: number): void {
  const call = promises.get(id);
  if (!call || limit === Number.POSITIVE_INFINITY) return;
  const due = Date.now() + limit;
  call.timer = setTimeout(() => {
    if (Date.now() - due > oversleeping) startLimit(id, what, limit);
    else resolveNativePromise(id, new HostSilentError(`${what}: no answer after ${limit} ms`), true);
  }, limit);
}

export interface CallOptions {
  /** Milliseconds within which the host answers. */
  limit: number;
  onProgress?: (progress: unknown) => void;
  /** Hears why the host could not even be asked. */
  complain?: (error: unknown) => void;
}

/** Hands a request to the host under a fresh id. Fails with what `handOver` throws, if it does. */
export function callHost(
  what: string,
  handOver: (id: string) => void,
  { limit, onProgress, complain }: CallOptions,
): Promise<unknown> {
  const id = generateUUID();
  return new Promise((resolve, reject) => {
    promises.set(id, { resolve, reject });
    if (onProgress) progressCallbacks.set(id, onProgress);
    try {
      handOver(id);
      startLimit(id, what, limit);
    } catch (error) {
      complain?.(error);
      resolveNativePromise(id, error, true);
    }
  });
}
