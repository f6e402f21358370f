/** The errors of programs that have left Python no room to tell them whole. */
import type { PythonError } from './messages';

const longestTraceback = 12;

type Named = Pick<PythonError, 'name' | 'message'>;

/** Calls inside of Python's own code, such as those of a `__str__` that needs itself, fill the browser's stack before Python's. */
export const breakdown = (thrown: unknown): Named =>
  /stack|recursion/i.test(String(thrown))
    ? { name: 'RecursionError', message: 'maximum recursion depth exceeded' }
    : { name: 'SystemError', message: String(thrown) };

/** `lastWords` have the calls that were under way, the innermost one first. */
export function lastError({ name, message }: Named, lastWords: readonly string[]): PythonError {
  const calls = lastWords.flatMap((words) => /^ {2}File "main\.py", line \d+ in .+/.exec(words) ?? []);
  const frames = calls.slice(0, longestTraceback).reverse();
  return {
    name,
    message,
    line: Number(/line (\d+)/.exec(calls[0] ?? '')?.[1]) || null,
    traceback: [
      'Traceback (most recent call last):',
      ...frames.map((frame) => frame.replace(/ in (?:__twin_(.+)__$)?/, ', in $1')),
      message ? `${name}: ${message}` : name,
    ].join('\n'),
  };
}
