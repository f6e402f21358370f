/** Each mistake is made in the page's Python and in a controller's, which have words of their own for it. */
import { loadPythonRuntime } from '@pelmora/python-runtime';
import { pelloApi } from '@pelmora/robot-api/pello';
import { playgroundApi } from '@pelmora/robot-api/playground';
import { sarvikApi } from '@pelmora/robot-api/sarvik';
import { beforeAll, expect, test } from 'vitest';
import { runMicroPython } from '../../tests/judges/python';
import { type TextEditorFiles, textEditorPort } from '../controls/textEditor';
import { PythonErrorProcessor } from './PythonErrorProcessor';
import { explainFindings } from './pythonMistakes';

/**
 * Runs short faulty programs in the page's Python and in MicroPython, and checks that
 * PythonErrorProcessor gives both the same plain words and the same line. Each helper turns a run
 * into a traceback and hands it over with the program's source, which the search for the faulty
 * line needs. The later tables cover the page's Python alone, a checker's findings without any
 * run, and the commands offered in place of missing modules. The runtime is loaded once and
 * shared, and the last test connects a robot's library to the text editor's port.
 */
type Runtime = Awaited<ReturnType<typeof loadPythonRuntime>>;
/**
 * Unset until beforeAll is done, so findHere may be called inside a test but not while the tables
 * are built.
 */
let runtime: Runtime;
beforeAll(async () => {
  runtime = await loadPythonRuntime();
});

async function findHere(program: string) {
  const { end } = await runtime.run({ code: program });
  // A program that runs through leaves an empty traceback. Nothing is found then, and the
  // comparison fails instead of passing unnoticed.
  const traceback = end.reason === 'error' ? end.error.traceback : '';
  return new PythonErrorProcessor().process(traceback, undefined, program);
}

async function findOnController(program: string) {
  // Here an error arrives as a rejection whose text holds the traceback. The program was read from
  // standard input, so its frames are renamed to the main.py of other reports.
  const traceback = await runMicroPython(program).then(
    () => '',
    (error) => String(error).trim().replaceAll('<stdin>', 'main.py'),
  );
  return new PythonErrorProcessor().process(traceback, undefined, program);
}

/**
 * The first line has the plain words, the second Python's own. Only the page's Python is asked,
 * because a controller's makes no guesses such as “Did you mean”.
 */
const toldHere = async (program: string) => (await findHere(program))?.message.split('\n') ?? [];

// A string has to be the whole of the plain words, a pattern only a part. Some rows guard against
// false hints: the “&&” in print（"&&"） is inside a text, which the table sees as "", so the wide
// bracket is told. In “x = <5>” the “= <” is no misspelt “<=”, so only the general words may come.
test.each([
  ['x = 1\nx++', 'Use “x += 1” here, not “x++”.'],
  ['if 1 && 2:\n  pass', 'Use “and” here, not “&&”.'],
  ['if 1 =< 2: # no, “<=”\n  pass', 'Use “<=” here, not “=<”.'],
  ['if 0:\n  pass\nelse if 1:\n  pass', 'Use “elif” here, not “else if”.'],
  ['print（"&&"）', 'Use “(” here, not “（”.'],
  ['x = true', 'Use “True” here, not “true”.'],
  ['// two words', 'Use “#” here, not “//”.'],
  ['if 1 then:\n  pass', 'Use “:” here, not “then:”.'],
  ['import Random', 'Use “random” here, not “Random”.'],
  ['if 0:\n  pass\nelse 1 < 5:\n  pass', 'Use “elif” here, not “else”.'],
  ['if 0:\n  pass\nelse 1 < 5: print(1)', 'Use “elif” here, not “else”.'],
  ['if 1 =! 3:\n  pass', 'Use “!=” here, not “=!”.'],
  ['for each i in [1]:\n  pass', 'Use “for” here, not “for each”.'],
  ['def f(int x):\n  pass', 'Use “x” here, not “int x”.'],
  ['def do:\n  pass', 'Parentheses are missing after “do”.'],
  ['x = <5>', /^Syntax Error/],
  ['x = 10:05', /^Syntax Error/],
  ['x = 2e-3 5', /^Syntax Error/],
  ['def f():\n  return = 5', /^Syntax Error/],
  ['for i in range(3): print(i) print(i)', /^Syntax Error/],
  ['print(Hello, world!)', /^Syntax Error/],
  ['print([1)', 'The bracket “[” opens here and never closes.'],
  ['if (1) {\n  print(2)\n}', 'Use “:” here, not “{”.'],
  ['x = 2y', /^A name cannot begin with a digit, as in “2y”/],
  ['x = 1\nif x = 1:\n  pass', /^To compare two values, write “==”/],
  ['if max(1, key=2)\n  pass', /^A colon “:” is missing in this line/],
  ['for (i = 0; i < 5; i++):\n  pass', /^To repeat something 5 times/],
  ['for i in range 5:\n  pass', 'Parentheses are missing after “range”.'],
  ['print(“hello”)', /^Python needs straight quotation marks/],
  ['print(´hello´)', /^Python needs straight quotation marks/],
  ['print(hello world)', /^Something is missing between two words/],
  ['print "hello"', 'Parentheses are missing after “print”.'],
  ['for i in range(3)\n  pass', /^A colon “:” is missing in this line/],
  ['if 1:\n\nprint("no")', /^After a line that ends with a colon/],
  ['def f():\n  # later\n\nf()', /^A command is missing below/],
  ['x = 1\n  y = 2', /^This line does not begin where/],
  ['class = 3', /^“class” is one of Python/],
  ['print(1 / 0)', 'Nothing can be divided by 0.'],
  ['print("a" + 1)', /^A text and a number do not add up/],
  ['x = 1\nx += "a"', /^A text and a number do not add up/],
  ['print(1 < "2")', /^A number belongs here/],
  ['raise TypeError("\'far\' is not a number.")', /^A number belongs here/],
  ['def f(a):\n  pass\nf()', /^There are too many or too few values/],
  ['def f():\n  pass\nx = f()\nx.go()', /^There is no value here/],
  ['x = 1\ndef f():\n  x += 1\nf()', /write “global” and its name/],
  ['[1][1]', /^The list or the text has nothing at this number. Python counts from 0/],
  ['{}["k"]', 'The dictionary has nothing under “k”.'],
  ['int("2.5")', /^No number can be made of this text/],
  ['import numpy', /^The robot does not have “numpy”\. The list/],
  ['"".push(1)', /^There is no “push” here/],
  ['", ".join([1, 2])', /^A text belongs here/],
  ['[1] < 2', 'Python cannot go on here.'],
  ['print("a", + "b")', 'Python cannot go on here.'],
  ['def f():\n  pass\nf + "a"', 'Python cannot go on here.'],
  ['print(count)', /^Python does not know “count”. Is it spelt correctly/],
  ['time = 5\ntime.sleep(1)', /^“time” is one of Python/],
  [
    'class A:\n  def go(): pass\nA().go()',
    'Where “go” is defined, “self” is missing between the parentheses.',
  ],
  ['class C:\n  def __init__(x): pass\nC(1)', /“self” is missing/],
  ['class D:\n  def _init_(self, x):\n    self.x = x\nD(1).x', 'Use “__init__” here, not “_init_”.'],
  ['class B:\n  def go(self): pass\nB().go(1)', /^There are too many or too few values/],
  ['for i in ["a"]:\n  ["a"][i]', /^A number belongs here/],
  ['a = ["b"]\nfor i in a:\n  print(a[i])', /^“i” is already the item itself/],
  ['x = 2,5\nx + 1', /^In Python, a number has no comma/],
  ['x = "a"\nx.upper + x', 'Parentheses are missing after “upper”.'],
  ['raise ValueError("too long")', 'Python cannot go on here.'],
])('%j is told in plain words', async (program, words) => {
  // Python's own words differ between the two, so any text will do for them. The array also
  // demands exactly two lines: plain words with a line break in them would fail.
  const expected = [typeof words === 'string' ? words : expect.stringMatching(words), expect.any(String)];
  const found = [await findHere(program), await findOnController(program)];
  expect(found.map((error) => error?.message.split('\n'))).toEqual([expected, expected]);
});

// Upper and lower case decide between two rows. “eye.hue” goes on with a small letter, so an
// object is missing and the class Eye is no help. “color.RED” does not, so “Color” is the right
// guess.
test.each([
  ['score = 1\nprint(socre)', 'Do you mean “score”?', "Did you mean: 'score'?"],
  ['Len("a")', 'Do you mean “len”?', "Did you mean: 'len'?"],
  ['größe = 1\nprint(grösse)', 'Do you mean “größe”?', "Did you mean: 'größe'?"],
  ['prnt("a")', 'Do you mean “print”?', "Did you mean: 'print'?"],
  ['class Eye: pass\nEye().x = 1\neye.hue()', 'There is no “eye” here. Is it spelt', "Did you mean: 'Eye'?"],
  ['class Color: RED = 1\nprint(color.RED)', 'Do you mean “Color”?', "Did you mean: 'Color'?"],
  ['time = ""\ntime.splt()', 'Do you mean “split”?', "Did you mean: 'split'?"],
  ['"".uper()', 'Do you mean “upper”?', "Did you mean: 'upper'?"],
  ['from math import squrt', 'Do you mean “sqrt”?', "Did you mean: 'sqrt'?"],
  ['math.sqrt(4)', 'write “import” and then “math”', 'forget to import'],
  ['def f():\n  """Go\n  f()', 'Three quotation marks open a text here', 'unterminated triple'],
  ['print("a"', 'The bracket “(” opens here', 'was never closed'],
  ['print(f"Score: {score")', 'The brackets do not match', "expecting '}'"],
])('%j: the guess of Python comes along', async (program, guess, reason) => {
  expect(await toldHere(program)).toEqual([expect.stringContaining(guess), expect.stringContaining(reason)]);
});

test.each([
  ['print(1)\nx = (2\ny = 3\nz = 4', 2],
  ['while (1) {\n  x = 1\n}', 1],
  ['x = {\n  "a": 1,\n  "b" 2\n}', 3],
  ['if 1:\n  x = 1\n\n y = 2', 4],
  ['while 1:\n  # later\n', 1],
  ['def f():\n  if 1:\nf()', 2],
  ['if 1:\nelse:\n  pass', 1],
  ['def f():\ndef g():\n  pass', 1],
  ['def f():\nf()', 1],
  ['def go():\n# to the wall\nprint("go")', 3],
  ['class A:\ndef go(self):\n  pass', 2],
  ['class A:\n  def __int__(self):\n    self.x = 1\nA().x', 2],
  ['class A:\n  def _init_(self): pass\nclass B: pass\nB().x', 4],
  ['for i in range("3"):\n  x = 1\n  print(x)', 1],
  ['while nobody:\n  x = 1\n  print(x)', 1],
  ['try:\n  1 / 0\nexcept Nothing:\n  pass', 3],
  ['def f():\n  for who in [1]:\n    pass\nprint(f"{who}")', 4],
  ['for i in range(1):\n  x = ["3", 2]\n  x.sort()', 3],
])('%j is wrong in line %i, even if a controller has read on', async (program, line) => {
  const found = [await findHere(program), await findOnController(program)];
  expect(found.map((error) => error?.line)).toEqual([line, line]);
});

/**
 * With column 9 throughout, a 9 in the result shows that the finding kept its line, and a 0 that
 * it was moved to another.
 */
const finding = (line: number, message: string) => ({ line, column: 9, message, type: 'error' }) as const;

test.each([
  [
    'what may only follow from a mistake is left out, and each certain one is told',
    'x = [5][1]\nfor i in [1]\n  print(i)\nif x\n  x = 1',
    [
      finding(1, 'Likely to fail'),
      finding(2, 'Expected `:`, found newline'),
      finding(3, 'Unexpected indentation'),
      finding(4, 'Expected `:`, found newline'),
      finding(4, 'Expected an expression'),
    ],
    [
      /^1:9 Something may be wrong.*\nLikely to fail$/,
      /^2:9 A colon “:” is missing.*\nExpected `:`, found newline$/,
      /^4:9 A colon “:” is missing/,
    ],
  ],
  [
    'a function without commands is marked where it begins',
    'def f():\n  # later\nf()',
    [finding(3, 'Expected an indented block after function definition')],
    [/^1:0 A command is missing below/],
  ],
  [
    'a blank within a name is told once',
    'robot.drive for(5)',
    [
      finding(1, 'Compound statements are not allowed on the same line as simple statements'),
      finding(1, 'Invalid assignment target'),
    ],
    [/^1:9 Syntax Error/],
  ],
  [
    'unknown names are told one by one',
    'go(speed)',
    [finding(1, "name 'go' isn't defined"), finding(1, 'Undefined name `speed`')],
    [/^1:9 Python does not know “go”/, /^1:9 Python does not know “speed”/],
  ],
])("a checker's words follow plain ones: %s", (_, program, findings, words) => {
  const told = explainFindings(findings, program);
  expect(told.map(({ line, column, message }) => `${line}:${column} ${message}`)).toEqual(
    words.map((each) => expect.stringMatching(each)),
  );
});

test.each([
  ['Pello', pelloApi, ['The list of commands', 'start_thread(…)']],
  ['Sarvik', sarvikApi, ['robot.screen.draw_line(…)', 'Thread(…)']],
  ['a playground', playgroundApi(), ['pen.move(…)', 'lumora_thread(…)']],
])('%s: what is there in place of a missing module is named', async (_, api, commands) => {
  // The cast is enough because the explanations ask the editor for nothing but its library.
  textEditorPort.connect({ getLibrary: () => api } as TextEditorFiles);
  // The order matches that of the commands above. For threads it does not matter whether the
  // import or the start fails: both wordings reach the same row, which takes “threading” when the
  // error names no module.
  const programs = ['import turtle', 'import threading\nthreading.Thread(target=print).start()'];
  for (const [index, program] of programs.entries())
    expect((await toldHere(program))[0]).toContain(commands[index]);
});
