/*
 * Runs the real console through its public functions and reads the result back as lines, colours
 * or plain text. The console is state of its module, shared by all tests here, so each one starts
 * from a cleared console and the starting colour. Line numbers go on rising from test to test,
 * which is why no test expects a particular number.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  beginOutput,
  type ConsoleLine,
  consoleLines,
  isConsoleEmpty,
  lineText,
  newestLine,
  PRINTCONSOLECONTROLLER as output,
} from './console';

beforeEach(() => {
  output.clearConsoleNow();
  output.setConsoleTextColor(null);
});

/**
 * Writes each line as "colour:text" pieces, so that one comparison covers the words, their colours
 * and where a run ends.
 */
const pieces = () => consoleLines().map(({ text }) => text.map((piece) => `${piece.color}:${piece.text}`));

test('system words keep the colour that the program has chosen', () => {
  output.setConsoleTextColor('green');
  output.addText('a');
  output.setConsoleSystemTextColor('red');
  output.addText('b');
  output.resetConsoleUserTextColor();
  output.addText('c');
  expect(pieces()).toEqual([['green:a', 'red:b', 'green:c']]);
  expect(output.getCurrentLineText()).toBe('abc');
});

test('an endless program keeps its newest lines, each with a number of its own', () => {
  for (let line = 0; line < 20_000; line++) {
    output.addText(`line ${line}`);
    output.addNewLine();
  }
  const kept = consoleLines();
  const { length } = kept;
  expect(length).toBeLessThanOrEqual(5500);
  // The last addNewLine left an empty line at the end, so the newest text is in the last but one.
  expect(kept.at(-2)?.text[0]?.text).toBe('line 19999');
  expect(new Set(kept.map(({ lineNumber }) => lineNumber)).size).toBe(length);
  // A list that changes its length again and again flickers.
  output.addNewLine();
  expect(consoleLines().length).toBe(length);
});

test('a program that never starts a new line does not fill the memory either', () => {
  // These are 20,000,000 characters. Lines of 2,000 and a limit of 5,000 lines leave about 10
  // million, line breaks included, which is below the bound.
  const text = 'tick '.repeat(4_000_000);
  output.addText(text);
  output.addText('!');
  const all = output.consoleToString();
  expect(all.length).toBeLessThan(11_000_000);
  expect(all.endsWith('!')).toBe(true);
});

test('content that was taken before is shown again as it was', () => {
  output.addText('before');
  const taken = output.getConsoleData();
  output.addText(' and after');
  output.clearConsole();
  expect(isConsoleEmpty()).toBe(true);
  output.addTextFromBuffer(taken);
  output.addText('!');
  expect(output.consoleToString()).toBe('before!');
  // The "!" went into a restored line. Had the console taken over the buffer's own segments, this
  // would now read "before!".
  expect(taken[0]?.text[0]?.text).toBe('before');
});

test('an error is the newest line only until the mended program starts', () => {
  const newest = () => newestLine() && lineText(newestLine() as ConsoleLine);
  beginOutput();
  output.addText('NameError');
  output.addNewLine();
  expect(newest()).toBe('NameError');
  // The error ended with a new line, so this adds none and begins in the empty one. The error
  // stays in the text but no longer counts as newest.
  beginOutput();
  expect(newest()).toBeUndefined();
  output.addText('Hello');
  expect([newest(), output.consoleToString()]).toEqual(['Hello', 'NameError\nHello']);
});
