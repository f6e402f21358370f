/** Blocks that hold Python: what people typed goes into the program as it is. */
import { BlockEditor } from '../../BlockEditorAccess';
import { type Block, branch, custom, defineGenerators, fieldOf, input } from '../rows';
import { loopBody } from './Common_Control';
import {
  ensureFunctionsInHeader,
  getGlobalsString,
  globalNames,
  provideFunctionText,
} from './Common_Helpers';

const { Python } = BlockEditor;

function textOf(block: Block, fieldName: string): string {
  const text = fieldOf(block, fieldName);
  ensureFunctionsInHeader(text);
  return text;
}

/** The function around the block has made its variables global already, and Python refuses to hear that twice. */
function statements(block: Block, fieldName: string): string {
  return textOf(block, fieldName).replace(/^global +(\w+(?: *, *\w+)*)/gm, (line, list: string) => {
    const known = globalNames(block);
    const names = list.match(/\w+/g)?.filter((name) => !known.includes(name)) ?? [];
    if (names.length === 0) return 'pass';
    return names.length < list.split(',').length ? `global ${names.join(', ')}` : line;
  });
}

/** The first of several lines names its block too. */
const marked = (block: Block, fieldName: string): string =>
  statements(block, fieldName).replace('\n', () => `${Python.switchComment(block)}\n`);

/** The line above what a block holds. Until somebody has typed one, that simply runs. */
const opening = (block: Block, fieldName: string): string =>
  fieldOf(block, fieldName).trim() === '' ? 'if True:' : marked(block, fieldName);

const ended = (block: Block, text: string): string => `${text}${Python.switchComment(block)}\n`;

/** The text without its strings and without what stands in brackets, each of which leaves one letter. */
function outline(text: string): string {
  const flat = text.replace(/"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'|\([^()'"]*\)|\[[^[\]'"]*\]/g, 'x');
  return flat === text ? text : outline(flat);
}

/** A remark would take the rest of the program's line with it. */
const withoutRemarks = (text: string): string =>
  text.replace(/("(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*')|#.*/g, (_, words = '') => words);

/** Nobody knows how an expression binds that is more than a name, a number or a call: it gets parentheses. */
function expression(block: Block, whenEmpty: string): [string, number] {
  const text = withoutRemarks(textOf(block, 'SINGLELINE_INPUT')).trim() || whenEmpty;
  return /^[\w.]+$/.test(outline(text)) ? [text, Python.order('ATOMIC')] : [text, Python.order('NONE')];
}

function branches(block: Block): string {
  const body = block.getField('INPUT2') ? branch : loopBody;
  let text = '';
  for (let number = 1; block.getField(`INPUT${number}`); number++) {
    text += `${opening(block, `INPUT${number}`)}\n${body(block, `SUBSTACK${number}`, Python)}`;
  }
  return ended(block, text);
}

function parametersOf(header: string): string[] {
  const list = outline(header.slice(header.indexOf('(') + 1, header.lastIndexOf(')')));
  return list.split(',').flatMap((parameter) => /\w+/.exec(parameter) ?? []);
}

function definition(hat: Block): undefined {
  const header = textOf(hat, 'MULTILINE_INPUT');
  if (header.trim() === '') return;
  const script = Python.scriptUnder(hat);
  const key = (header.split('(')[0] ?? '').replace('def ', '');
  provideFunctionText(key, ended(hat, header) + getGlobalsString(hat, parametersOf(header)) + script);
}

export function defineMixedModeBlocksToPython(): void {
  defineGenerators(Python, [
    custom('mixed_singleline_text', (block) => [statements(block, 'INPUT'), Python.order('ATOMIC')]),
    custom('mixed_singleline', (block) => ended(block, input('NONE', '')(block, 'SINGLELINE_INPUT', Python))),
    custom('mixed_multiline_command', (block) => ended(block, marked(block, 'MULTILINE_INPUT'))),
    custom('mixed_c', (block) => ended(block, opening(block, 'INPUT')) + loopBody(block, 'SUBSTACK', Python)),
    custom('mixed_c_expandable', branches),
    custom(['mixed_output_boolean', 'pg_mixed_output_boolean'], (block) => expression(block, 'False')),
    custom(['mixed_output_number', 'pg_mixed_output_number'], (block) => expression(block, '0')),
    custom('mixed_definition', definition),
  ]);
}
