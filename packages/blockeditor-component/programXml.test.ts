// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest';
import { BlockEditor, type Blockly } from '.';
import { clearWorkspace, ProgramTextError, textToProgram, tryProgram } from './programXml';

const { Blocks, Workspace, Xml, Events } = BlockEditor;

// The field lists only the empty variable type, so a variable of type Number is one it does not
// expect.
Blocks.test_set = {
  init() {
    this.jsonInit({
      message0: 'set %1',
      args0: [{ type: 'field_variable', name: 'VARIABLE', variable: 'count', variableTypes: [''] }],
      style: 'data_blocks',
      extensions: ['shape_statement'],
    });
  },
};

// It has no connection above or below, only the two places whose names the damaged programs miss
// by a letter.
Blocks.test_loop = {
  init() {
    this.appendValueInput('TIMES');
    this.appendStatementInput('SUBSTACK');
  },
};

// It has no fields, so losesValue finds nothing here, and a loss can only come from its place.
Blocks.test_number = {
  init() {
    this.setOutput(true);
  },
};

let workspace: Blockly.Workspace;
/**
 * The text is parsed anew for each call, because loading takes the variables out of the element.
 */
const load = (text: string) => Xml.domToWorkspace(textToProgram(text), workspace);
const variables = () => workspace.getVariableMap().getAllVariables();

beforeEach(() => {
  workspace = new Workspace();
});

test('variables that no block uses and the sizes of lists are written and read again', () => {
  // The comparison is letter by letter, so sizes stand last, where variablesToDom adds them, and
  // the plain variable has neither type nor size.
  const text =
    '<variables><variable type="list" id="L" arraylength="7">points</variable>' +
    '<variable type="array2d" id="T" arraylength="2" arraywidth="5">table</variable><variable id="V">count</variable></variables>';
  load(`<xml>${text}</xml>`);
  const saved = Xml.domToText(Xml.workspaceToDom(workspace));
  expect(saved).toContain(text);
});

test('added blocks take the variable of the same name that the program has', () => {
  load('<xml><variables><variable id="old">count</variable></variables></xml>');
  // No variable has the id "new", but one has the name and type, so adoptVariables notes new to
  // old and rewrites the field's id before the blocks are made.
  load(
    '<xml><variables><variable id="new">count</variable></variables>' +
      '<block type="test_set" id="b"><field name="VARIABLE" id="new">count</field></block></xml>',
  );
  expect(variables()).toHaveLength(1);
  expect(workspace.getBlockById('b')?.getFieldValue('VARIABLE')).toBe('old');
});

test('a block keeps its variable, whatever type older programs gave it', () => {
  load(
    '<xml><variables><variable type="Number" id="V">speed</variable></variables>' +
      '<block type="test_set" id="b"><field name="VARIABLE" id="V" variabletype="Number">speed</field></block></xml>',
  );
  expect([workspace.getBlockById('b')?.getFieldValue('VARIABLE'), variables().length]).toEqual(['V', 1]);
});

// sizeOf passes on undefined, 1000000000 and NaN; setSize turns them into 10, 100 and 10.
test.each([
  ['a list without a size', '', 10],
  ['a size out of all reason', 'arraylength="1000000000"', 100],
  ['a size that is no number', 'arraylength="many"', 10],
])('%s gets one that blocks can show', (_case, attribute, length) => {
  load(`<xml><variables><variable type="list" id="L" ${attribute}>points</variable></variables></xml>`);
  expect(variables()).toMatchObject([{ arrayLength: length }]);
});

test.each(['<xml><block type="test_set"></xml>', 'no blocks', '<html><body/></html>', ''])(
  'the text %j is refused',
  (text) => expect(() => textToProgram(text)).toThrow(ProgramTextError),
);

test('signs that XML cannot hold are no reason to lose a program, and are not written', () => {
  // One sign is written as a reference and one stands raw; XML 1.0 allows neither form.
  const program = textToProgram('<xml><block type="test_set"><data>a&#3;b\u0001</data></block></xml>');
  expect(program.textContent).toBe('ab');
  workspace.newBlock('test_set').data = 'a\u000Bb';
  expect(Xml.programToText(workspace)).toContain('<data>ab</data>');
});

test('trying a program leaves it as it is and makes no events', () => {
  // The trial removes variables and gives blocks new ids, which would show in outerHTML if it did
  // not work on a clone.
  const program = textToProgram(
    '<xml><variables><variable id="V">count</variable></variables><block type="test_set"/></xml>',
  );
  const before = program.outerHTML;
  tryProgram(program);
  expect(program.outerHTML).toBe(before);
  expect(() => tryProgram(textToProgram('<xml><block type="unheard_of"/></xml>'))).toThrow('unheard_of');
  // The failed trial threw from inside withoutEvents, and events must be on again even then.
  expect(Events.isEnabled()).toBe(true);
});

// In the first two cases a real block is never made, so refuseLoss finds no block for its id. In
// the last, 20000 variables exceed the limit of 2000 before any is made.
test.each([
  [
    'a block in a place that its holder lacks',
    '<block type="test_set"><statement name="SUBSTACX"><block type="test_set"/></statement></block>',
  ],
  [
    'a block behind a place with a damaged name',
    '<block type="test_loop"><value name="TIMEZ"><shadow type="test_number"/></value>' +
      '<statement name="SUBSTACK"><block type="test_set"/></statement></block>',
  ],
  ['far too many variables', `<variables>${'<variable>a</variable>'.repeat(20_000)}</variables>`],
])('a program with %s is refused', (_, content) => {
  expect(() => tryProgram(textToProgram(`<xml>${content}</xml>`))).toThrow(ProgramTextError);
});

test('a typed value under a damaged name does not keep a program from opening, but is told', () => {
  const loop = (name: string) =>
    textToProgram(
      `<xml><block type="test_loop"><value name="${name}"><shadow type="test_number"/></value></block></xml>`,
    );
  // Under TIMEZ the missing shadow is passed over, and the missing place only makes the answer
  // false, since test_loop has no mutationToDom.
  expect([tryProgram(loop('TIMES')), tryProgram(loop('TIMEZ'))]).toEqual([true, false]);
});

test('a long stack gives way to the next program', () => {
  let last = workspace.newBlock('test_loop');
  for (let count = 0; count < 5000; count++) {
    const next = workspace.newBlock('test_set');
    // The loop has no next connection, so the first block goes into SUBSTACK and each later one
    // below the last.
    (last.nextConnection ?? last.getInput('SUBSTACK')?.connection)?.connect(next.previousConnection!);
    last = next;
  }
  // With the loop there are 5001 blocks; unplugging at every 500th leaves 11 pieces, none deeper
  // than 500.
  clearWorkspace(workspace);
  expect(workspace.getAllBlocks(false)).toEqual([]);
});
