/*
 * Feeds hand-written compiler, linter and traceback samples to the parsers, so neither a compiler
 * nor Python has to run. Single parsers and checks come first, then whole reports go through
 * PythonErrorProcessor, which gives one finding or null, and last TracebackReader cuts a report
 * out of running output. The traceback cases share one sample report, so a change to its lines
 * moves the numbers they expect.
 */
import { describe, expect, it } from 'vitest';
import { cppParser, parseMessage, parseMessageType } from './cppParser';
import { PythonErrorProcessor } from './PythonErrorProcessor';
import { PythonParser } from './PythonParser';
import { TracebackReader } from './TracebackReader';
import { checkGenericError, checkSyntaxError, checkValueError } from './tracebackChecks';

const header = 'Traceback (most recent call last):';

it("reads the linter's lines and leaves out others", () => {
  // The linter counts columns from 0 and findings from 1: 3:0 becomes column 1 and 10:4 column 5.
  // An empty message is still a finding.
  expect(PythonParser(["line 3:0 - name 'x' isn't defined", 'done', 'line 10:4 - '])).toEqual([
    { line: 3, column: 1, message: "name 'x' isn't defined", type: 'error' },
    { line: 10, column: 5, message: '', type: 'error' },
  ]);
});

describe('C++ diagnostics', () => {
  // The blank in “My Robots” and the word “fatal” both leave the first way of parseMessage with
  // nothing, so these two rows need its last pattern. “fatal error:” counts as “error:”.
  it.each([
    ["main.cpp:12:3: error: use of undeclared identifier 'x'", "use of undeclared identifier 'x'", 'error:'],
    ['main.cpp:1:1: warning: different signs', 'different signs', 'warning:'],
    ["C:/My Robots/main.cpp:2:1: error: expected ';'", "expected ';'", 'error:'],
    ['main.cpp:1:10: fatal error: x.h: No such file', 'x.h: No such file', 'error:'],
    ['nothing', '', ''],
  ])('%s', (diagnostic, message, type) => {
    expect([parseMessage(diagnostic), parseMessageType(diagnostic)]).toEqual([message, type]);
  });

  it("files a header's error under the program's line, and takes no quoted source or note for a finding", () => {
    // The warning sets the origin to 4:7. The quoted source begins with blanks and is skipped.
    // “required from here” moves the origin to 9:12, where the header's error is then filed, since
    // only a .cpp file moves it. The linker's line has no line number and gets 0.
    const output = [
      'main.cpp:4:7: warning: unused variable',
      '    4 |   say("a.cpp:1:1: error: no");',
      'main.cpp:9:12:   required from here',
      'include/robot.h:80:5: error: no match',
      'include/robot.h:70:5: note: candidate',
      "main.cpp:(.text+0x5): undefined reference to `go()'",
    ];
    expect(cppParser(output)).toEqual([
      { line: 4, column: 7, message: 'unused variable', type: 'warning' },
      { line: 9, column: 12, message: 'no match', type: 'error' },
      { line: 0, column: 0, message: "undefined reference to `go()'", type: 'error' },
    ]);
  });
});

describe('tracebacks', () => {
  // The error is last, at index 4, and the caret stands behind eight blanks, hence column 8 below.
  const report = (error: string) => [header, '  File "main.py", line 7', '    go(1 2)', '        ^', error];

  it('finds line, column and the extent of the report', () => {
    const lines = report('SyntaxError: invalid syntax');
    expect(checkSyntaxError(lines, lines[4]!, 4)).toMatchObject({
      line: 7,
      column: 8,
      startLine: 0,
      endLine: 4,
    });
    expect(checkValueError(lines, lines[4]!, 4)).toBeNull();
    expect(checkValueError(lines, 'ValueError: 9', 4)).toMatchObject({
      column: 0,
      message: 'Found unsupported parameter value - 9',
    });
    expect(checkGenericError(['Oops: a'], 'Oops: a', 0)).toMatchObject({
      line: -1,
      startLine: -1,
      message: 'generic: Oops: a',
    });
  });

  it.each([
    ['invalid syntax', 'Syntax Error: Check for missing or incorrect syntax, such as'],
    ["expected ':'", 'A colon “:” is missing'],
    ["'(' was never closed", 'The bracket “(” opens here'],
  ])('a wrong sign: %s', (reason, words) => {
    const [first, second] =
      new PythonErrorProcessor().process(report(`SyntaxError: ${reason}`))?.message.split('\n') ?? [];
    expect([first, second]).toEqual([expect.stringContaining(words), `SyntaxError: ${reason}`]);
  });

  it.each([
    ['printed values', ['speed: 50', 'TypeError: only printed'], null],
    ['a wanted end', report('KeyboardInterrupt: '), null],
    [
      'an error without words',
      report('MyError'),
      { line: 7, message: 'Python cannot go on here.\nMyError', blockId: 'seven' },
    ],
    [
      'output after the error',
      [...report('NameError: x'), 'speed: 50'],
      { message: expect.stringMatching(/\nNameError: x$/) },
    ],
    [
      "the program's innermost call of a library",
      [
        header,
        '  File "main.py", line 2',
        '  File "main.py", line 7',
        '  File "lib.py", line 90',
        'TypeError: a',
      ],
      { line: 7, blockId: 'seven', message: expect.stringMatching(/\nTypeError: a$/) },
    ],
  ])('%s', (_, lines, expected) => {
    const found = new PythonErrorProcessor().process(lines.join('\r\n'), [...Array(6), 'seven']);
    expect(found).toEqual(expected && expect.objectContaining(expected));
  });

  // The limit of digits comes as a ValueError, yet must not end in the general words for wrong
  // values.
  it.each([
    ['ZeroDivisionError: division by zero', /divided by 0/],
    ['RecursionError: maximum recursion depth exceeded', /calls itself/],
    ['RuntimeError: maximum recursion depth exceeded', /calls itself/],
    ['OverflowError: math range error', /too large/],
    ['ValueError: Exceeds the limit (4300 digits) for integer string conversion', /too large/],
    ['MemoryError', /filled all the memory/],
  ])('%s: a block says it in plain words', (error, words) => {
    expect(new PythonErrorProcessor().process(report(error))?.blockMessage).toMatch(words);
  });

  it('picks a traceback out of output that arrives letter by letter', () => {
    const found: string[][] = [];
    const reader = new TracebackReader((lines) => found.push(lines));
    const lines = report('NameError: x');
    // No line break parts the header from “open line”, so the reader has to find it in the middle
    // of a line, and stop before “speed: 60”.
    for (const letter of `speed: 50\r\n\x1b[31mopen line${lines.join('\r\n')}\r\nspeed: 60\r\n`)
      reader.receive(letter);
    expect(found).toEqual([lines]);
  });
});
