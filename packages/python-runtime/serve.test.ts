/*
 * Runs two programs one after the other through `servePython`, with a stub for Python, and notes
 * the stub's calls and one kind of posted message in the same list, so that their order can be
 * compared.
 */
import { expect, it, vi } from 'vitest';
import { PythonRuntime } from './runtime';
import { servePython } from './serve';

const noting =
  (happened: string[], what: string, answer = '') =>
  () => {
    happened.push(what);
    return answer;
  };

// The robot goes on until the page has heard of the end, and a worker that does not answer Stop is replaced.
it.each([
  ['the end of a program is told', 'finished', 'ProgramEnded'],
  ['Stop is answered', null, 'StopDone'],
])('%s before the program is forgotten, and the next one begins after that', async (_, end, news) => {
  const happened: string[] = [];
  let turns = 0;
  const python = {
    prepare: vi.fn(),
    start: noting(happened, 'start'),
    receive: vi.fn(),
    step: vi.fn(),
    stop: vi.fn(),
    // When Stop is tested, the first turn tells of no end, and the second, which `stop` takes at
    // once, answers 'stopped'.
    turn: () =>
      JSON.stringify({ messages: [], delay: null, end: end ?? (turns++ ? 'stopped' : null), error: null }),
    forget: noting(happened, 'forget'),
    hear_now: vi.fn(),
  };
  const take = servePython(
    ({ command }) => command === news && happened.push(command),
    async () => new PythonRuntime(python, []),
  );
  take({ command: 'Setup', modules: {} });
  await vi.waitFor(() => expect(python.prepare).toHaveBeenCalled());
  await Promise.resolve();
  take({ command: 'RunProgram', program: { code: '' } });
  // Stop has to come after the first turn: otherwise its own turn would be the one that answers
  // null, and the program would go on.
  await vi.waitFor(() => expect(end ? happened.length : turns).toBeGreaterThan(0));
  if (!end) take({ command: 'StopInterpreter' });
  await vi.waitFor(() => expect(happened).toContain(news));
  take({ command: 'RunProgram', program: { code: '' } });
  expect(happened).toEqual(['start', news, 'forget', 'start']);
});
