// @vitest-environment jsdom
import { keldaApi } from '@pelmora/robot-api/kelda';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { BlockEditor } from '../src/BlockEditor/BlockEditorAccess';
import { createDibbitBlocks } from '../src/BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { genKeldaCode } from '../src/codeGen/kelda';
import {
  block,
  compare,
  get,
  join,
  math,
  print,
  program,
  scalar,
  set,
  setList,
  started,
  type Variable,
} from './judges/blocks';
import { runCpp } from './judges/cpp';
import { finish, listenToConsole, startAsJavaScript, startInVM } from './judges/livePrograms';
import { openProgram } from './judges/openProgram';
import { runPython } from './judges/python';
import { emptyRobot } from './robots/configured';

// The block types have to exist before openProgram can build blocks from XML.
beforeAll(() => createDibbitBlocks());
afterEach(() => void vi.useRealTimers());

/** The program as somebody leaves it who types this text into each of its fields for a number or words. */
function withTyped(typed: string, xml: string): string {
  // Sends the text through the field's own conversion from editor text, as typing does, and writes
  // the program out again. Setting the value directly would skip the step that this file is about.
  const workspace = openProgram(xml);
  for (const block of workspace.getAllBlocks().filter(({ type }) => type === 'math_number_string')) {
    const field = block.getField('NUM') as unknown as { getValueFromEditorText_(text: string): string };
    block.setFieldValue(field.getValueFromEditorText_(typed), 'NUM');
  }
  return BlockEditor.Xml.domToText(BlockEditor.Xml.workspaceToDom(workspace));
}

/** What the program prints in each of its four forms. */
async function printedBy(typed: string) {
  // The Python and C++ generators work on the program opened here, while the two live forms are
  // started from the XML itself.
  openProgram(typed);
  // Fake timers are on just while a live program runs, so its waits take no real time. The
  // compiled forms are run before that, with real timers, and the live ones one after the other,
  // because they share the timers and the console.
  const live = async (start: typeof startInVM) => {
    vi.useFakeTimers();
    const printed = listenToConsole();
    await finish(await start(typed));
    vi.useRealTimers();
    return printed();
  };
  return {
    Python: (await runPython(genKeldaCode(false, 'python'), keldaApi)).output,
    'C++': (await runCpp(genKeldaCode(false, 'cpp'), keldaApi)).output,
    'live blocks': await live(startInVM),
    JavaScript: await live(startAsJavaScript),
  };
}
const inAll = (same: string) => ({ Python: same, 'C++': same, 'live blocks': same, JavaScript: same });
const x = scalar('x');

test('"2,5" is a number wherever the program runs, and stays as it is where it is printed or joined', async () => {
  await emptyRobot('Kelda');
  // With 2,5 read as a number, the sum is 3.50, and 10 < 2.5 is false. Compared as words, "10"
  // would come before "2,5" and the answer would be TRUE. Printed and joined, the text keeps its
  // comma.
  const blocks = [
    started,
    block('console_set_print_precision', {}, { PRECISION: '2' }),
    set(x, ''),
    print(math(get(x), '+', 1)),
    print(compare(math(5, '+', 5), '<', '')),
    print(''),
    print(join('', '')),
  ];
  const typed = withTyped('2,5', program([x], blocks));
  expect(await printedBy(typed)).toEqual(inAll('3.50\nFALSE\n2,5\n2,52,5\n'));
});

/** Names made of digits are words, through a variable too, but count as numbers where somebody calculates with them. */
test.each([
  ['2.567', ['2.6', '2.6', '2.6', '2.5672.567']],
  ['5', ['5.0', '5.0', '5.0', '55']],
  ['007', ['007', '007', '7.0', '007007']],
  ['+49 170 123', ['+49 170 123', '+49 170 123', '0.0', '+49 170 123+49 170 123']],
])('%s is printed alike wherever a program runs that rounds to 0.1', async (typed, same) => {
  await emptyRobot('Kelda');
  // Prints the field, the variable, the variable plus 0, and the variable joined to the field.
  // `007` stays as typed in the first two and becomes 7.0 in the sum, whereas `5` is a number from
  // the start and prints as 5.0. Joining does not round in any of the rows.
  const blocks = [
    started,
    block('console_set_print_precision', {}, { PRECISION: '1' }),
    set(x, ''),
    ...[print(''), print(get(x)), print(math(get(x), '+', 0)), print(join(get(x), ''))],
  ];
  const printed = await printedBy(withTyped(typed, program([x], blocks)));
  expect(printed).toEqual(inAll(`${same.join('\n')}\n`));
});

test('live blocks print what somebody typed as it is, until the program rounds', async () => {
  vi.useFakeTimers();
  const printed = listenToConsole();
  const round = (digits: string) => block('console_set_print_precision', {}, { PRECISION: digits });
  const prints = [print(get(x)), print('2.567')];
  const script = [started, set(x, '5'), ...prints, round('1'), ...prints];
  // The second run has to begin unrounded again, although the first ended with one decimal. Both
  // runs write to the same listener, hence the doubled text.
  for (let runs = 0; runs < 2; runs++) await finish(await startInVM(program([x], script, [round('0')])));
  expect(printed()).toBe('5\n2.567\n5.0\n2.6\n'.repeat(2));
});

test('a list takes the whole part of a number, however that is written', async () => {
  vi.useFakeTimers();
  const printed = listenToConsole();
  const list: Variable = { name: 'list', type: 'list', size: [3] };
  // Comes to about 5.55e-17, not 0. Written out, it begins with a 5, so reading the whole part
  // from its digits would give 5 instead of 0; in the same way `1e3` would give 1 instead of 1000.
  const nearZero = math(math(0.1, '+', 0.2), '-', 0.3);
  const items = [1, 2, 3].map((INDEX) => print(block('data_itemoflist', { INDEX }, { LIST: list })));
  await finish(await startInVM(program([list], [started, setList(list, '.5', '1e3', nearZero), ...items])));
  expect(printed()).toBe('0.00\n1000.00\n0.00\n');
});

test('digits that few robots can write are printed as those that all can', () => {
  expect(withTyped('٢٥', program([], [started, print('')]))).toContain('<field name="NUM">25</field>');
});
