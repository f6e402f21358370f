/** Carries feedback reports to the feedback service, and gathers what the host tells about the machine. */
import { getLogger } from '../logger';
import { settings } from '../settings';

const log = getLogger('FeedbackHelper');

export interface SystemInfo {
  arch: string;
  cpus: number;
  cputype: string;
  platform: string;
  memory: number;
  appVersion: string;
}

/** The browser-app runtime's system queries, each answered through a callback. */
interface SystemQueries {
  cpu?: {
    getInfo(
      answer: (info?: { archName?: string; numOfProcessors?: number; modelName?: string }) => void,
    ): void;
  };
  memory?: { getInfo(answer: (info?: { capacity?: number }) => void): void };
}
interface AppRuntime {
  chrome?: {
    system?: SystemQueries;
    runtime?: { getPlatformInfo?(answer: (info?: { os?: string }) => void): void };
  };
}

/** A query that gives no reply must not keep the report from being sent. */
const queryTimeLimitMs = 2000;

const ask = <T>(query: (answer: (info?: T) => void) => void): Promise<T | undefined> =>
  new Promise((resolve) => {
    const limit = setTimeout(() => resolve(undefined), queryTimeLimitMs);
    query((info) => {
      clearTimeout(limit);
      resolve(info);
    });
  });

export async function getSystemInfo(): Promise<SystemInfo> {
  const facts: SystemInfo = { arch: '', cpus: 0, cputype: '', platform: '', memory: 0, appVersion: '' };
  const { system, runtime } = (globalThis as AppRuntime).chrome ?? {};
  const { cpu, memory } = system ?? {};
  const getPlatformInfo = runtime?.getPlatformInfo;
  if (!cpu || !memory || !getPlatformInfo) return facts;
  const processor = await ask<{ archName?: string; numOfProcessors?: number; modelName?: string }>((answer) =>
    cpu.getInfo(answer),
  );
  facts.arch = processor?.archName ?? '';
  facts.cpus = processor?.numOfProcessors ?? 0;
  facts.cputype = processor?.modelName ?? '';
  facts.platform = (await ask<{ os?: string }>((answer) => getPlatformInfo.call(runtime, answer)))?.os ?? '';
  facts.memory = (await ask<{ capacity?: number }>((answer) => memory.getInfo(answer)))?.capacity ?? 0;
  facts.appVersion = navigator.appVersion ?? '';
  return facts;
}
/** @public */
export { getSystemInfo as getOsName };

/** Milliseconds. A report may carry a picture over a slow school network. */
const sendingLimit = 60_000;

export const isFeedbackAvailable = (): boolean => settings.feedbackService !== '';

/** Posts one report. Exactly one of the callbacks is called, and the promise itself never fails. */
export async function sendToSlack(
  payload: unknown,
  success: (reply: unknown) => void,
  error: (failure: unknown) => void,
): Promise<void> {
  try {
    if (!isFeedbackAvailable()) throw new Error('no feedback service is set');
    const response = await fetch(`${settings.feedbackService}/slack`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(payload),
      signal: AbortSignal.timeout(sendingLimit),
    });
    if (!response.ok) throw response;
    success(await response.json());
  } catch (failure) {
    log.error('There was an error sending to slack:', failure);
    error(failure);
  }
}

/** A report from someone who wrote a message but chose no face. */
export const sendNoReaction = (
  payload: Record<string, unknown>,
  success: (reply: unknown) => void,
  error: (failure: unknown) => void,
): Promise<void> => sendToSlack({ ...payload, reaction: 'none' }, success, error);
