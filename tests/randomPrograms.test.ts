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
import { runCpp } from './judges/cpp';
import { finish, listenToConsole, startAsJavaScript, startInVM } from './judges/livePrograms';
import { openProgram } from './judges/openProgram';
import { microPythonErrors, ruffErrors, runPython } from './judges/python';
import { randomProgram } from './judges/randomPrograms';
import { emptyRobot } from './robots/configured';

/** Turns every eighth block into Python, as a person might who has a look at the code. Answers how many. */
function convertSome(workspace: Blockly.Workspace, seed: number): number {
  const convertIfOffered = ({ id }: Blockly.Block) => {
    // It may have gone with another.
    const block = workspace.getBlockById(id);
    if (!block?.canConvertBlock || block.isConvertDummy || block.isShadow() || !fitsAsCode(block))
      return false;
    const how = conversionItems.find(([, , , applies]) => applies(block))?.[1];
    return how && convert(block, how);
  };
  const chosen = workspace.getAllBlocks(true).filter((_, index) => index % 8 === seed % 8);
  return chosen.filter(convertIfOffered).length;
}

/** More of them: `RANDOM_PROGRAMS=300 npx vitest run randomPrograms`. */
const seeds = Array.from({ length: Number(process.env.RANDOM_PROGRAMS ?? 20) }, (_, index) => index + 1);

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
    python.set(seed, genKeldaCode(false, 'python'));
    const space = `namespace program${seed} {\n${userCode(BlockEditor.CPP)}}\n`;
    expect(convertSome(workspace, seed)).toBeGreaterThan(5);
    withTypedCode.set(seed, genKeldaCode(false, 'python'));
    return space;
  });
  const calls = seeds.map((seed) => `program${seed}::main(); printf("\\f");`);
  const { output } = await runCpp(
    `${genKeldaHeaders()}${spaces.join('')}int main() { ${calls.join(' ')} }`,
    keldaApi,
  );
  printedInCpp = output.split('\f');
}, 300_000);

afterEach(() => void vi.useRealTimers());

async function printedLive(start: typeof startInVM, seed: number): Promise<string> {
  vi.useFakeTimers();
  const printed = listenToConsole();
  await finish(await start(randomProgram(seed)));
  return printed();
}

async function printedInPython(programs: Map<number, string>, seed: number): Promise<string> {
  const code = programs.get(seed) ?? '';
  expect([...ruffErrors(code, keldaApi), ...(await microPythonErrors(code))]).toEqual([]);
  const { output, error } = await runPython(code, keldaApi);
  expect(error).toBeUndefined();
  return output;
}

/** C++ and Python round a half in the last decimal to the even side, and keep the sign of a zero. */
const like = (expected: string) =>
  expected.split('\n').map((line) => (/^-?\d+\.\d{6}$/.test(line) ? expect.closeTo(Number(line), 5) : line));
const valuesOf = (output = '') =>
  output.split('\n').map((line) => (/^-?\d+\.\d{6}$/.test(line) ? Number(line) : line));

test.each(seeds)(
  'random program %i prints the same in the block machine, C++, Python and JavaScript',
  async (seed) => {
    const [inPython, converted] = [
      await printedInPython(python, seed),
      await printedInPython(withTypedCode, seed),
    ];

    const expected = like(await printedLive(startInVM, seed));
    expect(expected.length).toBeGreaterThan(8);
    expect(valuesOf(printedInCpp[seed - 1]), 'C++').toEqual(expected);
    expect(valuesOf(inPython), 'Python').toEqual(expected);
    expect(valuesOf(converted), 'some blocks hold Python').toEqual(expected);
    expect(valuesOf(await printedLive(startAsJavaScript, seed)), 'JavaScript').toEqual(expected);
  },
);
