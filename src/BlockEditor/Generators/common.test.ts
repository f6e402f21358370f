// @vitest-environment jsdom
import { keldaApi } from '@pelmora/robot-api/kelda';
import { beforeAll, describe, expect, test } from 'vitest';
import * as xml from '../../../tests/judges/blocks';
import { cppErrors, runCpp } from '../../../tests/judges/cpp';
import { openProgram } from '../../../tests/judges/openProgram';
import { pythonErrors, runMicroPython, runPython } from '../../../tests/judges/python';
import { addDevice, emptyRobot } from '../../../tests/robots/configured';
import { appState } from '../../AppInfo';
import { javaScriptProgram } from '../../codeGen/javaScript';
import { genKeldaCode, setUpGenerators } from '../../codeGen/kelda';
import { userCode, withHighlight } from '../../codeGen/pass';
import { BlockEditor } from '../BlockEditorAccess';
import { createDibbitBlocks } from '../Blocks/Dibbit/Dibbit_Blocks';
import { blockSet } from '../Blocks/Kelda';
import { provideFunctionText } from './python/Common_Helpers';

/**
 * `block(type, inputs, fields, options)` builds one block. An input given as undefined leaves its
 * socket to what the block has there by itself.
 */
const { block, comment, get, join, math, myBlock, print, program, repeat, scalar, set, started } = xml;
const { CPP, JavaScript, Python } = BlockEditor;
const x = scalar('x');
const LIST = { name: 'stops', type: 'list', size: [3] } satisfies xml.Variable;
const go = { name: 'go', type: 'broadcast' };

// The order matters: the robot and the block definitions must be there before generators are set
// up and a workspace is opened. The tests below share this state, so one that changes the robot or
// the target mode has to put it back.
beforeAll(async () => {
  await emptyRobot('Kelda');
  createDibbitBlocks();
  blockSet.create();
  setUpGenerators();
  openProgram();
  javaScriptProgram(false);
});

/** The code of one block, as mixed mode asks for it. */
function codeOf(generator: typeof CPP | typeof Python | typeof JavaScript, made: xml.Xml): string {
  // The workspace declares `x` and `LIST` whether or not the block uses them, so any case below
  // may name them. `init` comes before `blockToCode` because it prepares the generator's table of
  // variable names for this workspace.
  const workspace = openProgram(program([x, LIST], [made]));
  generator.init(workspace);
  const code = generator.blockToCode(workspace.getTopBlocks()[0] ?? null);
  // Statements come back as plain text, values as a pair of code and order. Only the code is
  // compared, so a wrong order shows up only where it costs or adds brackets.
  return typeof code === 'string' ? code : code[0];
}

const find = (INDEX: xml.Content, STRING: xml.Content) => block('operator_find', { INDEX, STRING });
const convert = (VALUE: string, TYPE: string) => block('operator_convert', { VALUE }, { TYPE });
const setItem = (INDEX: xml.Content) => block('data_replaceitemoflist', { INDEX, ITEM: 7 }, { LIST });

// Some cases pin an edge. A count of 3.9 is cut to 3, not rounded to 4. The text "007" stays a
// quoted text although it looks like a number. A body that holds only comments still needs `pass`,
// because Python doesn't count a comment as a statement.
test.each<[string, xml.Xml]>([
  ['str(apple) + str(banana)', block('operator_join')],
  ['(str("a") + str("b"))[int(x + 1) - 1]', find(math(get(x), '+', 1), join('a', 'b'))],
  ['"007"[1 - 1]', find(undefined, '007')],
  ['"pea" < "Pea"', xml.compare('pea', '<', 'Pea')],
  ['not x < 1', block('operator_not', { OPERAND: xml.compare(get(x), '<', 1) })],
  ['urandom.randint(1, 10)', block('mibo_operator_random', { FROM: 1, TO: 10 })],
  ['for repeat_count in range(3):\n    wait(5, MSEC)\n', repeat(3.9)],
  ['for repeat_count in range(int(x)):\n    wait(5, MSEC)\n', repeat(get(x))],
  ['if False:\n    # one\n    # two\n    pass\n', block('control_if', { SUBSTACK: [comment('one\ntwo')] })],
  ['stops[0 - 1] = 7\n', setItem(0)],
  [
    'brain.screen.print("TRUE" if x < 1 else "FALSE")\n',
    block('kelda_looks_print_virtual', { DATA: xml.compare(get(x), '<', 1) }),
  ],
])('Python writes %j', (code, made) => expect(codeOf(Python, made)).toBe(code));

// A literal index is cut to a whole number, so 3.7 asks for letter 3 at place 2. Plain indexing
// serves for "abc" only: "ö" takes two bytes in UTF-8, so "öl" needs `letterOf` to get a whole
// letter. "7" can be written as a number straight away, while "7 up" is left to `atof` at run
// time, which reads the leading 7.
test.each<[string, xml.Xml]>([
  ['0 + 0', block('operator_math')],
  ['10.0 - (5.0 - 3.0)', math(10, '-', math(5, '-', 3))],
  ['banana[1 - 1]', block('operator_find')],
  ['"abc"[3 - 1]', find(3.7, 'abc')],
  ['letterOf("abc", static_cast<int>(x)).c_str()', find(get(x), 'abc')],
  ['letterOf("öl", 1).c_str()', find(1, 'öl')],
  ['convertString(3.5)', convert('3.5', 'TEXT')],
  ['(7)', convert('7', 'NUMBER')],
  ['atof("7 up")', convert('7 up', 'NUMBER')],
  ['// one two \\.\n', comment('one\ntwo \\')],
])('C++ writes %j', (code, made) => expect(codeOf(CPP, made)).toBe(code));

test('JavaScript checks and writes a list at the same place, and a quote in the index does no harm', () => {
  // The text a" has a quote that is escaped once in the code and again inside the error message,
  // which quotes that code. Its length is 2, so place 1 is checked against 0 to 2 and then
  // written. Check and write must use the same index expression.
  const INDEX = block('operator_length', { STRING: 'a"' });
  expect(codeOf(JavaScript, setItem(INDEX)).split('\n')).toEqual([
    'var index = lettersOf("a\\"").length;',
    'if ((index - 1) >= 0 && (index - 1) < 3) {',
    '  stops[index - 1] = 7;',
    '} else {',
    '  throw new RangeError("index (lettersOf(\\"a\\\\\\"\\").length) is out of range for list stops (1-3)");',
    '}',
    '',
  ]);
});

test('mixed mode gets the header lines of a decision under any name of the block', () => {
  const workspace = openProgram(program([], [block('control_if_elseif_else')]));
  const [decision] = workspace.getTopBlocks();
  Python.init(workspace);
  // The second argument asks for another form of the generator, which returns a list of header
  // lines and no bodies. Both conditions are empty and count as False.
  expect(Python.generatorFor(decision!.type, '_conditions')?.(decision!)).toEqual([
    'if False:',
    'elif False:',
    'else:',
  ]);
});

test('a function keeps depths that are no multiple of four', () => {
  // The steps are four, two and two spaces deep. Code that rounded depths to multiples of four
  // would move the inner `if` or its `pass`.
  const text = 'def f():\n    if a:\n      if b:\n        pass\n';
  const workspace = openProgram(program([], [block('kelda_events_when_driver')]));
  const { kelda_events_when_driver: before } = Python as unknown as Record<string, unknown>;
  // The generator function is swapped for one that only provides the text, so the program's whole
  // output can be compared with it. `Python` is shared by the whole file, hence the old function
  // is put back afterwards.
  Object.assign(Python, { kelda_events_when_driver: () => provideFunctionText('f', text) });
  expect(Python.workspaceToCode(workspace)).toBe(text);
  Object.assign(Python, { kelda_events_when_driver: before });
});

describe('a whole program', () => {
  const receive = block('events_when_broadcasted', {}, { BROADCAST_OPTION: go });
  // The two arguments differ only in the case of one letter and in their type, so their names must
  // stay apart in the generated code.
  const jump = myBlock('jump', { height: 'n', Height: 'b' });

  test('reads as a teacher would show it', async () => {
    // The program gathers what is hard to lay out well: two scripts for the start, two for one
    // broadcast with one of them empty, a timer without an amount, a body of nothing but a
    // comment, and a loose block under no hat.
    openProgram(
      program(
        [x, LIST, go],
        [
          started,
          block('control_forever', { SUBSTACK: [block('events_broadcast', {}, { BROADCAST_OPTION: go })] }),
        ],
        [started, jump.call(2)],
        [receive, xml.change(x, 1)],
        [receive],
        [block('kelda_events_when_timer', { AMOUNT: undefined }), comment('nothing yet')],
        [block('kelda_events_when_autonomous'), xml.setList(LIST, 1, 2, get(x))],
        [jump.hat, repeat(jump.argument('height'), print('up'))],
        [print('loose')],
      ),
    );
    const [cpp, python] = [genKeldaCode(false, 'cpp'), genKeldaCode(false, 'python')];
    await expect(cpp).toMatchFileSnapshot('./examples/common.cpp.txt');
    await expect(python).toMatchFileSnapshot('./examples/common.py.txt');
    // The snapshots only pin the text. This asks the judges of both languages whether that text is
    // also valid against the robot's API.
    expect([...(await cppErrors(cpp, keldaApi)), ...(await pythonErrors(python, keldaApi))]).toEqual([]);
  });

  test('a virtual robot draws numbers between two bounds in any order', async () => {
    await appState.setAppState({ targetMode: 'Virtual' });
    // Each row holds the two bounds as the block gets them, then the lowest and highest number
    // allowed. In the last row `x` was never set and counts as 0, so the draws lie between -3 and
    // 0.
    const bounds: [from: xml.Content, to: xml.Content, low: number, high: number][] = [
      [6, 1, 1, 6],
      [1, 2.5, 1, 2.5],
      [get(x), -3, -3, 0],
    ];
    const draws = bounds.flatMap(([FROM, TO]) =>
      Array(20).fill(print(block('mibo_operator_random', { FROM, TO }))),
    );
    openProgram(
      program([x], [started, block('console_set_print_precision', {}, { PRECISION: '2' }), ...draws]),
    );
    // The user's code is run without the program's usual beginning. These lines bring in `random`
    // and a `lumora_thread` that calls its script at once, so the prints come in order.
    const lumora = 'import random\ndef lumora_thread(script):\n    script()\n';
    const { output, error } = await runPython(lumora + userCode(Python), keldaApi);
    await appState.setAppState({ targetMode: 'Physical' });
    const drawn = output.trim().split('\n').map(Number);
    expect([error, drawn.length]).toEqual([undefined, 60]);
    for (const [index, [, , low, high]] of bounds.entries()) {
      const some = drawn.slice(20 * index, 20 * index + 20);
      // More than one distinct number must turn up. Even with the four whole numbers from -3 to 0,
      // twenty equal draws are practically impossible, so a constant would be noticed.
      expect([Math.min(...some) >= low, Math.max(...some) <= high, new Set(some).size > 1]).toEqual(
        Array(3).fill(true),
      );
    }
  });

  test('writes and compares words alike in the Python of a page and of a controller', async () => {
    const words = [math(0.1, '+', 0.2), math(2, '/', 3), math(6, '/', 2)].map((sum) => join(sum, ' m'));
    // Comparing ignores case beyond ASCII too, so "ähre" equals "Ähre", but "Öhre" remains another
    // word. The sign × stands among the accented capitals in Unicode without being a letter.
    const isAlike = ['ähre', 'Öhre', '×'].map((other) => xml.compare(get(x), '==', other));
    openProgram(program([x], [started, set(x, 'Ähre'), ...[...words, ...isAlike].map(print)]));
    const code = userCode(Python);
    const printed = ['0.3 m', '0.666667 m', '3 m', 'TRUE', 'FALSE', 'FALSE'];
    // Sums are shown with six decimals at most and no trailing zeros: 0.1 + 0.2 gives 0.3, and 6 /
    // 2 gives 3. The same code must print the same lines in both interpreters.
    expect((await runPython(code, keldaApi)).output.trim().split('\n')).toEqual(printed);
    expect(await runMicroPython(code)).toEqual(printed);
  });

  test('begins its other scripts although the first never ends', async () => {
    const wait = block('control_wait', { DURATION: 10 });
    // Run one after the other, the endless loop would keep the second script from ever printing.
    openProgram(
      program([], [started, block('control_forever', { SUBSTACK: [wait] })], [started, print('second')]),
    );
    expect((await runPython(genKeldaCode(false, 'python'), keldaApi)).output).toBe('second\n');
  });

  test('lets variables be called like devices, and hold words and numbers in turn', async () => {
    addDevice('Motor', [1], { name: 'lift' });
    const [lift, time] = [scalar('lift'), scalar('timer')];
    // This reads an argument outside the definition it belongs to. It must count as false in both
    // languages, since "stray" is missing from the expected output.
    const stray = block('control_if', { CONDITION: jump.argument('Height'), SUBSTACK: [print('stray')] });
    // `lift` first takes the word "soon" from `timer` and prints it, then becomes 4 and 5, and is
    // printed doubled as 10. The later call of `jump` has no definition in this program and must
    // do no harm.
    const steps = [
      set(time, 'soon'),
      set(lift, get(time)),
      print(get(lift)),
      set(lift, 4),
      xml.change(lift, 1),
    ];
    openProgram(
      program([lift, time], [started, ...steps, print(math(get(lift), '*', 2)), stray, jump.call(1)]),
    );
    const { output } = await runPython(genKeldaCode(false, 'python'), keldaApi);
    expect([output, (await runCpp(genKeldaCode(false, 'cpp'), keldaApi)).output]).toEqual([
      'soon\n10\n',
      'soon\n10\n',
    ]);
    // Takes the motor away again, so that the tests below start from a robot without devices.
    await emptyRobot('Kelda');
  });

  test('C++ draws numbers within their bounds, however far apart they are', async () => {
    // 2e9 lies just under the largest 32-bit integer, 2147483647, so a careless sum or product in
    // the drawing would overflow.
    const draws = [1000, 2e9].map((high) => {
      const drawn = block('mibo_operator_random', { FROM: 1, TO: high });
      const comparisons = { COMPARISON1: '<=', COMPARISON2: '<=' };
      // The drawn number is a call, not a plain literal, so `rangeRow` passes it to a helper. Both
      // comparisons then see the same draw.
      return print(block('operator_range', { NUM1: 1, NUM2: drawn, NUM3: high }, comparisons));
    });
    openProgram(program([], [started, repeat(5000, ...draws)]));
    const { output } = await runCpp(genKeldaCode(false, 'cpp'), keldaApi);
    // With 5000 rounds of two draws, a single FALSE would make the set larger.
    expect(new Set(output.trim().split('\n'))).toEqual(new Set(['TRUE']));
  });

  // Places are counted in letters: "Größe" has 5, although it takes 7 bytes in UTF-8.
  test.each([
    ['A list of 3 has no item 5.', setItem(5)],
    ['A text of 5 has no letter 9.', print(find(9, 'apple'))],
    ['A text of 5 has no letter 0.', print(find(0, 'Größe'))],
  ])('in C++ too a place that is missing ends the program with a word why: %s', async (words, step) => {
    openProgram(program([LIST], [started, step, print('on')]));
    const run = runCpp(genKeldaCode(false, 'cpp'), keldaApi);
    // The exact output also shows that the program stopped at the faulty step, since "on" was not
    // printed.
    await expect(run).rejects.toMatchObject({ code: 1, stdout: `${words}\n` });
  });

  test('writes any id into its highlight lines', () => {
    // The id holds `$&`, which `String.replace` would take for the matched text, and a quote and a
    // backslash, which Python needs escaped.
    openProgram(program([], [block('events_when_started', {}, {}, { id: "$&'\\" })]));
    const code = withHighlight(Python, { prefix: 'light(%1)\n' }, () => userCode(Python));
    expect(code).toContain("    light('$&\\'\\\\')\n    pass\n");
  });

  test('tells which block wrote which line', () => {
    const named = (id: string, type: string, inputs = {}) => block(type, inputs, {}, { id });
    const loop = named('loop', 'control_forever', { SUBSTACK: [named('pause', 'control_wait')] });
    openProgram(program([], [started, loop]));
    const { code = '', blockIds = [] } = CPP.traceBlocks(() => userCode(CPP)) ?? {};
    expect(code).toBe(userCode(CPP));
    // There is one entry for each line of code. The loop owns its header, the pause line that
    // `controlRows` adds after the body, and the closing brace, so "loop" follows "pause" twice.
    expect(blockIds.slice(0, 6)).toEqual([undefined, 'loop', 'pause', 'loop', 'loop', undefined]);
  });

  test('a value that is switched off prints as an empty socket counts', () => {
    const workspace = openProgram(program([x], [started, print(get(x))]));
    // The last block with an output that is no shadow is the getter of `x`. Switched off, it must
    // print 0 and not the variable.
    workspace
      .getAllBlocks()
      .findLast((each) => each.outputConnection && !each.isShadow())
      ?.setEnabled(false);
    expect(genKeldaCode(false, 'python')).toContain('print(console_format(0))');
    for (const language of ['cpp', 'js'] as const) expect(() => genKeldaCode(false, language)).not.toThrow();
  });

  test('words that are switched off give way to those that were typed before them, or to none', async () => {
    // Makes a joined text that is switched off, lying over the typed words if there are some. The
    // joined "xyz" must never reach the output.
    const off = (typed?: string) => new xml.SwitchedOff(join('x', 'yz'), typed);
    const lengthOf = (STRING: xml.Content) => block('operator_length', { STRING });
    const finds = block('operator_contains', { STRING1: off('öl'), STRING2: off() });
    // In order: the typed words, the same joined to nothing, their second letter, the length of no
    // text, and whether the words contain an empty text, which is true.
    const values = [off('öl'), join(off('öl'), off()), find(2, off('öl')), lengthOf(off()), finds];
    openProgram(program([], [started, ...values.map(print)]));
    const [python, cpp] = [genKeldaCode(false, 'python'), genKeldaCode(false, 'cpp')];
    const expected = 'öl\nöl\nl\n0\nTRUE\n';
    expect(await runPython(python, keldaApi)).toMatchObject({ output: expected, error: undefined });
    expect((await runCpp(cpp, keldaApi)).output).toBe(expected);
  });

  test.each([
    ['TEXT Field cannot be null', [started, print(undefined)]],
    ['“leave the loop” block stands outside', [started, block('control_break')]],
  ])('is refused: %s', (message, script) => {
    openProgram(program([], script));
    // The message is matched as a part of the error's text, and the three languages must refuse
    // the program alike.
    for (const language of ['cpp', 'python', 'js'] as const)
      expect(() => genKeldaCode(false, language)).toThrow(message);
  });
});
