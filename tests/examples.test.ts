// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { beforeAll, expect, test } from 'vitest';
import { Blockly } from '../packages/blockeditor-component/library';
import { BlockEditor } from '../src/BlockEditor/BlockEditorAccess';
import { createDibbitBlocks } from '../src/BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import type { ExampleRecord } from '../src/data/ExamplesData';

const { blocks: examples } = JSON.parse(
  readFileSync('webapp/public/static/sample_files/sampleFilesDataDibbit.json', 'utf8'),
) as { blocks: ExampleRecord[] };

beforeAll(() => createDibbitBlocks());

/** Every block of a program with its fields, typed values included. */
const contents = (program: Element): string[] =>
  [...program.querySelectorAll('block, shadow')]
    .map((block) => {
      const fields = [...block.children].filter(({ nodeName }) => nodeName.toLowerCase() === 'field');
      const values = fields.map((field) => `${field.getAttribute('name')}=${field.textContent}`).sort();
      return `${block.nodeName} ${block.getAttribute('type')} ${values.join(' ')}`;
    })
    .sort();

test.each(examples)(
  'the example $name is made of blocks, choices and values that the editor knows',
  ({ file }) => {
    const program = BlockEditor.Xml.textToDom(String(file.workspace));
    const before = contents(program);
    const workspace = new Blockly.Workspace();
    BlockEditor.Xml.domToWorkspace(program, workspace);
    expect(contents(BlockEditor.Xml.workspaceToDom(workspace))).toEqual(before);
  },
);
