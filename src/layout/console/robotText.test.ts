/*
 * Feeds robot text to a `RobotTextReader` and compares the console's lines, written as coloured
 * pieces, with what should be shown. The readers print to one shared console, so it is emptied and
 * set back to the plain colour before each test. Fake timers hold back the reader's 250 ms wait,
 * so a test decides when unfinished text is given up and printed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { consoleLines, PRINTCONSOLECONTROLLER as output } from '../../controls/console';
import { SYSTEM_MESSAGE_COLOR as system, USER_INPUT_COLOR as typed } from './colors';
import { RobotTextReader } from './robotText';

const ESC = '\u001b';
let reader: RobotTextReader;
beforeEach(() => {
  vi.useFakeTimers();
  output.clearConsoleNow();
  // A case can end with a colour still set, as the one that prints "hot" in red does.
  output.setConsoleTextColor(null);
  reader = new RobotTextReader();
});
afterEach(() => void vi.useRealTimers());

/** Each line as its pieces: "red:text". Plain black text has no colour before it. */
const shown = () =>
  consoleLines().map(({ text }) =>
    text.map((piece) => (piece.color === 'black' ? piece.text : `${piece.color}:${piece.text}`)).join('|'),
  );

const report = 'Traceback (most recent call last):';
test.each<[name: string, received: string, lines: string[]]>([
  ['line ends of every kind', 'a\r\nb\nc\rd', ['a', 'b', 'c', 'd']],
  ['a colour in the middle of a line', `cold${ESC}[31mhot`, ['cold|red:hot']],
  ['a colour of the large palette', `${ESC}[38;5;063mx${ESC}[38;5;63my`, ['blue_violet:xy']],
  ['the end of all colours', `${ESC}[31ma${ESC}[0mb`, ['red:a|b']],
  ['clear', `abc${ESC}[2Jdef`, ['def']],
  ['clear twice', `a${ESC}[2Jb${ESC}[2Jc`, ['c']],
  ['a command that we lack', `a${ESC}[5Ab`, ['ab']],
  ['prompts', '>>> \r\nout>>> \r\nin', ['', 'out', '', 'in']],
  ['arrows that a program prints', '>>> Welcome >>> \n>>> >>', ['>>> Welcome ', '', '>>> >>']],
  [
    'an error report in the middle of a line',
    `a${report}\nline 3\n... `,
    [`a|red:${report}`, 'red:line 3', `${system}:... `],
  ],
  ['the notice that the console is there', 'Console connected!', [`${system}:Console connected|!`]],
])('%s', (_name, received, lines) => {
  reader.receive(received);
  // In ">>> >>" the last two signs may begin a prompt, so they are printed only when the timer
  // runs out.
  vi.runAllTimers();
  expect(shown()).toEqual(lines);

  // The link cuts the text wherever it likes.
  output.clearConsoleNow();
  output.setConsoleTextColor(null);
  // No time passes between the characters, so a command or prompt that arrives in parts is never
  // given up halfway.
  for (const character of received) reader.receive(character);
  vi.runAllTimers();
  expect(shown()).toEqual(lines);
});

test('the echo of what was typed is marked once, sign for sign', () => {
  reader.setLastInputText('f(1+2)[0].x');
  reader.receive('>>> f(1+2)[0].x\r\nf(1+2)[0].x');
  expect(shown()).toEqual([`${system}:>>> |${typed}:f(1+2)[0].x`, 'f(1+2)[0].x']);
});

test('an answer that begins with what was typed is no echo', () => {
  reader.setLastInputText('1');
  // The first "1" waits, and "0 points" shows that it was no echo. In "21" the match stands right
  // behind the "2", so it is printed plain and the typed text stays remembered. Only the "1" on a
  // line of its own is marked.
  for (const piece of ['1', '0 points\r\n21\r\n', '1\r\n']) reader.receive(piece);
  expect(shown()).toEqual(['10 points', '21', `${system}:>>> |${typed}:1`, '']);
});

test('an answer stands behind its question', () => {
  reader.setLastInputText('Ada');
  reader.receive('What is your name? ');
  vi.runAllTimers();
  reader.receive('Ada\r\n>>> ');
  vi.runAllTimers();
  expect(shown()).toEqual([`What is your name? |${typed}:Ada`, '']);
});

test('typed text after a continued prompt stands on a line of its own', () => {
  // "... " stays on its line, and "pass" waits for its line end until the timer runs.
  reader.setLastInputText('pass');
  reader.receive('... pass');
  vi.runAllTimers();
  expect(shown()).toEqual([`${system}:... `, `${typed}:pass`]);
});

test('text that only looks like the beginning of a prompt is shown after a moment', () => {
  reader.receive('wait..');
  expect(shown()).toEqual(['wait']);
  vi.runAllTimers();
  expect(shown()).toEqual(['wait..']);
});

test.each([
  ['3.', '>>> 3.\r\nok'],
  ['mm', `${ESC}[31mred`],
  ['print(1)>', `print(1)>${ESC}[32m>>> C`],
])('after typing %j, %j reads the same wherever it is cut', (input, received) => {
  const read = (...chunks: string[]) => {
    output.clearConsoleNow();
    output.setConsoleTextColor(null);
    reader.setLastInputText(input);
    for (const chunk of chunks) reader.receive(chunk);
    reader.receive('\n');
    return shown();
  };
  // Here each line arrives with its end. `read` adds one more line end, and the empty line that
  // comes of it is cut off.
  const whole = read(`${received}\n`).slice(0, -1);
  for (let cut = 0; cut <= received.length; cut++)
    expect(read(received.slice(0, cut), received.slice(cut)), `cut at ${cut}`).toEqual(whole);
});
