// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { switchLine } from '../../tests/switchLine';

test.each(['lumora', 'kelda', 'mibo'] as const)(
  "%s: editor and console say an error of a playground's program in people's words, too",
  async (line) => {
    // The line is set before the modules under test are imported inside the test; static imports
    // at the top would load them first.
    switchLine(line);
    const { GlobalEventSystem } = await import('../GlobalEventSystem');
    const { PRINTCONSOLECONTROLLER } = await import('../controls/console');
    const { showError } = await import('./programOutput');
    const report = vi.fn();
    GlobalEventSystem.on('Editor.ErrorReport', report);
    const traceback = 'Traceback (most recent call last):\n  File "main.py", line 3, in go\nKeyError: 7';
    await showError({ name: 'KeyError', message: '7', line: 3, traceback }, '', false);
    // The pattern wants a line break before Python's own words, so an explanation has to stand
    // above them in the editor.
    expect(report).toHaveBeenCalledWith([
      expect.objectContaining({ line: 3, message: expect.stringMatching(/\nKeyError: 7$/) }),
    ]);
    // For a text program the console gets the traceback first and the explanation last, led by its
    // line number.
    expect(PRINTCONSOLECONTROLLER.consoleToString().trim()).toBe(
      `${traceback}\nLine 3: The dictionary has nothing under “7”.`,
    );
  },
);

test('where the cause stands in another line than Python names, the console says in which', async () => {
  switchLine('lumora');
  const { PRINTCONSOLECONTROLLER } = await import('../controls/console');
  const { showError } = await import('./programOutput');
  const message = 'expected an indented block after function definition on line 1';
  const traceback = `Traceback (most recent call last):\n  File "main.py", line 4\nIndentationError: ${message}`;
  const error = { name: 'IndentationError', message, line: 4, traceback };
  await showError(error, 'def go():\n  # later\n\ngo()', false);
  expect(PRINTCONSOLECONTROLLER.consoleToString()).toContain(
    '\nLine 1: A command is missing below this line',
  );
});
