// @vitest-environment jsdom
import { beforeAll, expect, test, vi } from 'vitest';
import { unknownChoices } from '../../../tests/blocks/everyBlock';
import { finish, listenToConsole, startInVM } from '../../../tests/judges/livePrograms';
import { connectRobot } from '../../../tests/robots/connected';
import { BlockEditor } from '../../BlockEditor/BlockEditorAccess';
import { createDibbitBlocks } from '../../BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { dibbitToolbox } from '../../BlockEditor/Blocks/Dibbit/Dibbit_Toolbox';
import { createThemes } from '../../BlockEditor/Blocks/theme';
import { findMarkdownByID } from '../helpSystemData';
import { type Palette, readPalette, toProgram } from '../programs';
import { dibbitTexts } from '.';
import { makeExamples } from './examples';

/**
 * Made while the file loads, because test.each needs the keys before beforeAll has run. The
 * palette is filled there, so only the bodies of tests may read it.
 */
const examples = makeExamples();
let palette: Palette;
beforeAll(() => {
  createThemes();
  createDibbitBlocks();
  palette = readPalette(dibbitToolbox());
});

test('every block that the palette offers has help: what it does, an example and a tip', async () => {
  const myBlocks = ['procedures_definition', 'procedures_call', 'argument_reporter_string_number'];
  const offered = [...palette.entries.keys(), ...myBlocks, 'argument_reporter_boolean'];
  // With an empty palette only the four types added by hand would be checked, and the test could
  // still pass.
  expect(offered.length).toBeGreaterThan(60);
  // The pattern fixes the order: words without a backtick, a block fence, the "Try it" heading,
  // then the "Tip" heading. The second argument of expect names the type in a failure.
  for (const type of offered)
    expect(await findMarkdownByID(type), type).toMatch(/^[^`]+```block[\s\S]+\n## Try it\n[\s\S]+\n## Tip\n/);
  expect(
    offered.filter((type) => !examples[type]),
    'programs in examples.ts',
  ).toEqual([]);
});

test('no help is left of a block that is gone', async () => {
  const types = [...Object.keys(await dibbitTexts.inLanguage('en')), ...Object.keys(examples)];
  expect(types.filter((type) => !BlockEditor.Blocks[type])).toEqual([]);
});

test.each(Object.keys(examples))('the example of %s is a program that runs as it stands', (type) => {
  // Warnings are recorded instead of printed, and one during the loading of the program fails the
  // test below.
  const complaints = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const workspace = new BlockEditor.Workspace();
  BlockEditor.Xml.domToWorkspace(toProgram(examples[type] ?? [], palette), workspace);
  const blocks = workspace.getAllBlocks(false);
  expect(blocks.some((block) => block.type === type)).toBe(true);
  // Each stack has to begin with a hat block, so a loose one is listed here.
  expect(workspace.getTopBlocks(false).filter((block) => !block.isHatBlock())).toEqual([]);
  expect(unknownChoices(workspace)).toEqual([]);
  expect(complaints.mock.calls).toEqual([]);
  workspace.dispose();
});

test('the examples print whole numbers without a point', async () => {
  await connectRobot();
  // Times and accelerations have decimals that matter.
  const printing = Object.entries(examples).filter(
    ([type, scripts]) =>
      JSON.stringify(scripts).includes('dibbit_console_print') && !/timer|acceleration/.test(type),
  );
  expect(printing.length).toBeGreaterThan(20);
  const faults: string[] = [];
  for (const [type, scripts] of printing) {
    const printed = listenToConsole();
    await finish(await startInVM(BlockEditor.Xml.domToText(toProgram(scripts, palette))), 20);
    // Printing nothing is a fault as well. The m flag looks at each line's end: 12.0 and 3.00 are
    // caught, while 10 and 12.5 pass.
    if (!printed() || /\.0+$/m.test(printed())) faults.push(`${type} prints "${printed()}"`);
  }
  // Stands before the expectation, which throws when there are faults and would then skip it.
  vi.useRealTimers();
  expect(faults).toEqual([]);
});

test('a block without help is named in a word of apology', async () => {
  // A type without a text resolves to words that contain its name, instead of rejecting.
  expect(await findMarkdownByID('dibbit_new_block')).toContain('dibbit_new_block');
});
