/*
 * Drives the console under fake timers and checks what the listener receives: text added after
 * following began, held back until printing pauses, and an empty string once the console is
 * cleared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PRINTCONSOLECONTROLLER as output } from '../../controls/console';
import { followNewText } from './spokenText';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('screen readers say what was printed, once, when the program pauses', () => {
  output.clearConsoleNow();
  output.addText('old ');
  const said: string[] = [];
  const stop = followNewText((text) => said.push(text));
  const print = (text: string) => {
    output.addText(text);
    output.addNewLine();
  };

  print('Hello');
  vi.advanceTimersByTime(5000);
  expect(said).toEqual(['Hello']);

  // A line comes every 100 ms while the follower looks every 1000 ms, so each look finds a new
  // version and waits.
  for (let count = 1; count <= 100; count++) {
    print(`step ${count}`);
    vi.advanceTimersByTime(100);
  }
  expect(said).toHaveLength(1);
  vi.advanceTimersByTime(5000);
  expect(said.slice(1)).toEqual(['step 96\nstep 97\nstep 98\nstep 99\nstep 100']);

  output.clearConsoleNow();
  vi.advanceTimersByTime(5000);
  expect(said.slice(2)).toEqual(['']);

  stop();
  expect(vi.getTimerCount()).toBe(0);
});
