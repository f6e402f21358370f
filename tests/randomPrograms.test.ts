// @vitest-environment jsdom
import { keldaApi } from '@pelmora/robot-api/kelda';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { BlockEditor, type Blockly } from '../src/BlockEditor/BlockEditorAccess';
import { createMixedModeBlocks } from '../src/BlockEditor/Blocks/Common/mixedModeBlocks';
import { createDibbitBlocks } from '../src/BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { convert, fitsAsCode } from '../src/BlockEditor/Core/mixedModeConversions';
import { conversionItems } from '../src/BlockEditor/Core/mixedModeMenu';
import { genKeldaCode, genKeldaHeaders } from '../src/codeGen/kelda';
import { userCode } from '../src/codeGen/pass';
import { ESC } from '../src/layout/console/colors';
import { runCpp } from './judges/cpp';
import { finish, listenToConsole, startAsJavaScript, startInVM } from './judges/livePrograms';
import { openProgram } from './judges/openProgram';
import { microPythonErrors, ruffErrors, runPython } from './judges/python';
import { LAST_WORDS, randomProgram } from './judges/randomPrograms';
import { emptyRobot } from './robots/configured';

/** Turns every eighth block into Python, as a person might who has a look at the code. Answers how many. */
function convertSome(workspace: Blockly.Workspace, seed: number): number {
  const convertIfOffered = ({ id }: Blockly.Block) => {
    // It may have gone with another.
    const block = workspace.getBlockById(id);
    if (!block?.canConvertBlock || block.isConvertDummy || block.isShadow() || !fitsAsCode(block))
      return false;
    // The second entry of an item is the way to convert, the fourth the test whether it applies.
    // The first match wins, and a block without one is not counted.
    const how = conversionItems.find(([, , , applies]) => applies(block))?.[1];
    return how && convert(block, how);
  };
  // The choice is made before anything is converted, since converting changes the list. Seed 11
  // takes the blocks 3, 11, 19 and so on, as 11 % 8 is 3.
  const chosen = workspace.getAllBlocks(true).filter((_, index) => index % 8 === seed % 8);
  return chosen.filter(convertIfOffered).length;
}

/** Others: `RANDOM_PROGRAMS=300-400 npx vitest run randomPrograms`. */
const [firstSeed = 1, lastSeed = 20] = (process.env.RANDOM_PROGRAMS ?? '').match(/\d+/g)?.map(Number) ?? [];
/**
 * Both ends are included: 300-400 gives 101 seeds, and without the variable it is 1 to 20.
 */
const seeds = Array.from({ length: lastSeed - firstSeed + 1 }, (_, index) => firstSeed + index);

/**
 * Filled in `beforeAll`, before the first test reads it. The tests themselves are named from
 * `seeds`, which is known earlier.
 */
const python = new Map<number, string>();
const withTypedCode = new Map<number, string>();
let printedInCpp: string[] = [];

beforeAll(async () => {
  createDibbitBlocks();
  createMixedModeBlocks();
  await emptyRobot('Kelda');
  // One compiler run serves all programs: each stands in a name space of its own.
  const spaces = seeds.map((seed) => {
    const workspace = openProgram(randomProgram(seed));
    // Python and C++ are both generated before `convertSome` changes the workspace, and the mixed
    // program after it.
    python.set(seed, genKeldaCode(false, 'python'));
    const space = `namespace program${seed} {\n${userCode(BlockEditor.CPP)}}\n`;
    // At least six blocks have to be converted, or the comparison would say little about mixed
    // programs.
    expect(convertSome(workspace, seed)).toBeGreaterThan(5);
    withTypedCode.set(seed, genKeldaCode(false, 'python'));
    return space;
  });
  // `exit` becomes a throw of an int, which is caught here, so the form feed is printed in any
  // case and closes the output of this program.
  const calls = seeds.map((seed) => `try { program${seed}::main(); } catch (int) {} printf("\\f");`);
  // A program that ends itself leaves the others alone.
  const ends = '#define exit(code) throw code\n';
  const { output } = await runCpp(
    `${genKeldaHeaders()}${ends}${spaces.join('')}int main() { ${calls.join(' ')} }`,
    keldaApi,
  );
  // The pieces stand in the order of `seeds`, so a program is found at its seed less the first
  // one. Behind the last form feed there is one more, empty piece.
  printedInCpp = output.split('\f');
});

afterEach(() => void vi.useRealTimers());

/**
 * The clock is replaced before the program starts, so that its waits take no real time, and the
 * console is listened to from the first line on.
 */
async function printedLive(start: typeof startInVM, seed: number): Promise<string> {
  vi.useFakeTimers();
  const printed = listenToConsole();
  await finish(await start(randomProgram(seed)));
  return printed();
}

async function printedInPython(programs: Map<number, string>, seed: number): Promise<string> {
  const code = programs.get(seed) ?? '';
  // Code that a checker complains about is not run at all.
  expect([...ruffErrors(code, keldaApi), ...(await microPythonErrors(code))]).toEqual([]);
  const { output, error } = await runPython(code, keldaApi);
  // The error goes behind the output, so that an IndexError stands right after the last words.
  return `${output}${error}`;
}

const colorCommand = new RegExp(`${ESC}\\[(\\d+)m`, 'g');
const colors: Record<string, string> = { 30: 'black', 31: 'red', 32: 'green', 34: 'blue' };

/** The lines up to the last words, and what came of the place beyond the end. */
function halves(output = ''): [lines: string[], end: string] {
  // The code 31 becomes `<red>`. One that is missing from the table shows as `<undefined>`.
  const text = output.replace(colorCommand, (_, code) => `<${colors[code]}>`);
  // For "a\nb\n", the last words and "IndexError", the lines are a, b and an empty one, and the
  // end is "IndexError". Without the last words the whole output counts as lines.
  const [before = '', end = 'never came so far'] = text.split(`${LAST_WORDS}\n`);
  return [before.split('\n'), end];
}

test.each(seeds)(
  'random program %i prints the same in the block machine, C++, Python and JavaScript',
  async (seed) => {
    const [inPython, converted] = [
      await printedInPython(python, seed),
      await printedInPython(withTypedCode, seed),
    ];

    // The block machine sets the measure: the lines of the others must equal its own.
    const [expected, end] = halves(await printedLive(startInVM, seed));
    expect(expected.length).toBeGreaterThan(8);
    expect(end).toMatch(/^([0.]+|Error - Index out of bounds: .*)\n$/);
    // Beyond the end of a list or text the languages differ, so each has a pattern of its own for
    // that part. The one for JavaScript accepts anything.
    const stops: [string, string | undefined, RegExp][] = [
      ['C++', printedInCpp[seed - firstSeed], /^A (list|text) of \d+ has no (item|letter) \d+\.\n$/],
      ['Python', inPython, /^IndexError/],
      ['some blocks hold Python', converted, /^IndexError/],
      ['JavaScript', await printedLive(startAsJavaScript, seed), /^/],
    ];
    for (const [language, output, stop] of stops)
      expect(halves(output), language).toEqual([expected, expect.stringMatching(stop)]);
  },
);
