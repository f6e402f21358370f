/*
 * Checks how the host moves runs between an active and a standby worker when programs are stopped,
 * hang or lose Python. The workers are fakes: a test speaks for them with say and finds in got
 * what the host has posted. States, program messages and run ends all go into the one list seen,
 * so that their order can be compared. Each test has a fresh host, whose first start makes
 * worker(0) active and worker(1) its standby. Fake timers let the tests pass the host's time
 * limits, or stay just short of them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type HostRunEnd, InterpreterState, type PythonWorker, PythonWorkerHost, type RobotMessage } from '.';

const { running, stopped } = InterpreterState;

/** Says only what a test makes it say. */
class SilentWorker implements PythonWorker {
  onmessage: PythonWorker['onmessage'] = null;
  onerror: PythonWorker['onerror'] = null;
  readonly got: string[] = [];
  isEnded = false;
  postMessage({ command }: { command: string }) {
    this.got.push(command);
  }
  terminate() {
    this.isEnded = true;
  }
  /**
   * Goes through the handler that the host has attached, so a worker that is still a standby is
   * not heard.
   */
  say(command: string, fields = {}) {
    this.onmessage?.({ data: { command, ...fields } } as MessageEvent);
  }
}

class Host extends PythonWorkerHost {
  readonly seen: string[] = [];
  protected publishStatus(status: InterpreterState) {
    // A numeric enum also maps back from value to name, which keeps the expected lists readable.
    this.seen.push(InterpreterState[status]);
  }
  protected onProgramMessage({ command }: RobotMessage) {
    this.seen.push(command);
  }
  protected onRunEnded({ reason }: HostRunEnd) {
    this.seen.push(`end: ${reason}`);
  }
}

let workers: SilentWorker[];
let host: Host;
const worker = (index: number) => workers[index]!;

beforeEach(() => {
  vi.useFakeTimers();
  workers = [];
  // push answers the new length, so one less is the index of the worker just made.
  const createWorker = () => worker(workers.push(new SilentWorker()) - 1);
  host = new Host({ useStandbyWorker: true, maxWatchdogTime: 1000, createWorker });
});
afterEach(() => void vi.useRealTimers());

async function run() {
  // Not awaited yet: runProgram waits for PythonReady, which only the next line sends.
  const sent = host.runProgram({ code: '' });
  worker(0).say('PythonReady', { isReady: true });
  expect(await sent).toBe(true);
  worker(0).say('InterpreterStatus', { status: running });
  // Drops the states of the start, so that a test sees only what comes after its run has begun.
  host.seen.length = 0;
}

it('ends a run at Stop without waiting for the worker, and hears nothing more of it', async () => {
  await run();
  void host.stopInterpreter();
  worker(0).say('Move');
  // Move is missing because the run ended within stopInterpreter, before the worker answered.
  // StopDone then clears the 500 ms timer, so the worker is kept.
  expect(host.seen).toEqual(['end: stopped', 'stopped']);
  worker(0).say('StopDone');
  await vi.advanceTimersByTimeAsync(5000);
  expect([worker(0).isEnded, workers.length]).toEqual([false, 2]);
});

it('gives the next program to the standby when the worker does not answer Stop', async () => {
  await run();
  void host.stopInterpreter();
  const sent = host.runProgram({ code: '' });
  await vi.advanceTimersByTimeAsync(500);
  // The standby got Setup when the first program began running, and Promote when it took over. The
  // third worker is the new standby.
  expect([worker(0).isEnded, worker(1).got, workers.length]).toEqual([true, ['Setup', 'Promote'], 3]);
  worker(1).say('PythonReady', { isReady: true });
  expect(await sent).toBe(true);
  expect(worker(1).got).toContain('RunProgram');
  // The waiting run is carried over to the new worker and not ended, so only the stopped one has
  // reported an end.
  expect(host.seen.filter((what) => what.startsWith('end'))).toEqual(['end: stopped']);
});

it('keeps a worker that is stopped before it has got to the program', async () => {
  await run();
  void host.stopInterpreter();
  await vi.advanceTimersByTimeAsync(400);
  // It had to forget a large program first.
  worker(0).say('InterpreterStatus', { status: running });
  // The state message started the 500 ms anew. 400 ms later the worker is still there, though 800
  // have passed since Stop; another 200 exceed the limit.
  await vi.advanceTimersByTimeAsync(400);
  expect(worker(0).isEnded).toBe(false);
  await vi.advanceTimersByTimeAsync(200);
  expect(worker(0).isEnded).toBe(true);
});

it('has no second Python load beside the one that the first program waits for', async () => {
  host.startWorker();
  worker(0).say('PythonReady', { isReady: true });
  // The standby is not told to load when the active worker's Python is ready, but only when a
  // program reports running.
  expect(worker(1).got).toEqual([]);
  await run();
  await vi.advanceTimersByTimeAsync(0);
  expect(worker(1).got).toEqual(['Setup']);
});

it('lets a worker run that sends keep-alives, and replaces one that falls silent', async () => {
  await run();
  for (let beat = 0; beat < 10; beat += 1) {
    // Just under the limit of 1000 ms, which each message starts again.
    await vi.advanceTimersByTimeAsync(900);
    worker(0).say('WatchdogUpdate');
  }
  expect(host.seen).toEqual([]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(host.seen.filter((what) => what.startsWith('end'))).toEqual(['end: watchdog']);
  // The watchdog's stop also goes unanswered here, so the silent worker is replaced by the
  // standby.
  expect([worker(0).isEnded, worker(1).isEnded]).toEqual([true, false]);
});

it('never sends a program that was stopped while Python loaded', async () => {
  const sent = host.runProgram({ code: '' });
  void host.stopInterpreter();
  await vi.advanceTimersByTimeAsync(5000);
  worker(0).say('PythonReady', { isReady: true });
  // Promote is posted at once, while Setup waits for promises to settle and so comes second. There
  // is no StopInterpreter either, as no program had been sent, and the worker is kept.
  expect([await sent, worker(0).isEnded, worker(0).got]).toEqual([false, false, ['Promote', 'Setup']]);
});

it('gives up a worker that has its files and never starts', async () => {
  const sent = host.runProgram({ code: '' });
  await vi.advanceTimersByTimeAsync(200_000);
  // The limit for starting is 120 seconds after Setup. The end is third from last because the
  // states "stopped" and "notRunning" follow it.
  expect([await sent, worker(0).isEnded, host.seen.at(-3)]).toEqual([false, true, 'end: pythonFailed']);
});

it('tries fresh workers after Python could not be loaded', async () => {
  const sent = host.runProgram({ code: '' });
  worker(0).say('PythonFailed', { reason: 'offline' });
  expect(await sent).toBe(false);
  expect(host.seen.slice(-3)).toEqual(['end: pythonFailed', InterpreterState[stopped], 'notRunning']);
  host.startWorker();
  // A failure before Python was ever ready ends the active worker and the standby too. The next
  // start then makes a new pair.
  expect(workers.map(({ isEnded }) => isEnded)).toEqual([true, true, false, false]);
});

it('takes another worker after a program has used up Python, and blames only the program', async () => {
  await run();
  const error = { name: 'MemoryError', message: '', line: 3, traceback: '' };
  worker(0).say('ProgramEnded', { end: { reason: 'error', error } });
  // The run is already over at this point, so the failure reports no second end. As Python had
  // been ready, the worker is replaced at once.
  worker(0).say('PythonFailed', { reason: 'the program has used it up' });
  await vi.advanceTimersByTimeAsync(0);
  // Setup appears once: the load that began when the program ran is remembered for this worker and
  // not repeated on its promotion.
  expect([worker(0).isEnded, worker(1).got]).toEqual([true, ['Promote', 'Setup']]);
  worker(1).say('PythonReady', { isReady: true });
  expect(await host.runProgram({ code: '' })).toBe(true);
  expect(worker(1).got).toContain('RunProgram');
  expect(host.seen.filter((what) => what.startsWith('end'))).toEqual(['end: error']);
});

it('ends readiness waits with the worker, or with their cancel', async () => {
  const [canceled, cancel] = host.pauseForInterpreterReadyWithCancel();
  const waits = [host.pauseForInterpreterReady(), host.pauseForPython()];
  cancel?.();
  await expect(canceled).rejects.toThrow('canceled');
  // stopWorker does nothing without an active worker, so one has to be started before it can end
  // the waits.
  host.startWorker();
  host.stopWorker();
  expect(await Promise.all(waits)).toEqual([false, false]);
});
