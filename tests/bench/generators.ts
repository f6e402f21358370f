/** Programs of the same shape for our generators and for the block library's own Python generator. A page loads one of them. */
type Write = () => string;
type Part = 'set' | 'get' | 'sum' | 'number' | 'if' | 'less' | 'print' | 'words';
/** A block's type, the names of its inputs, and its fields. */
type Parts = Record<Part, [type: string, inputs: string[], fields?: object]>;

const x = { id: 'x' };

const stockParts: Parts = {
  set: ['variables_set', ['VALUE'], { VAR: x }],
  get: ['variables_get', [], { VAR: x }],
  sum: ['math_arithmetic', ['A', 'B'], { OP: 'ADD' }],
  number: ['math_number', [], { NUM: 2 }],
  if: ['controls_if', ['IF0', 'DO0']],
  less: ['logic_compare', ['A', 'B'], { OP: 'LT' }],
  print: ['text_print', ['TEXT']],
  words: ['text', [], { TEXT: 'small' }],
};

const ourParts: Parts = {
  set: ['kelda_variables_set_variable', ['VALUE'], { VARIABLE: x }],
  get: ['kelda_variables_variable', [], { VARIABLE: x }],
  sum: ['kelda_operator_math', ['NUM1', 'NUM2'], { MATH: '+' }],
  number: ['math_number', [], { NUM: 2 }],
  if: ['kelda_control_if', ['CONDITION', 'SUBSTACK']],
  less: ['kelda_operator_comparison', ['NUM1', 'NUM2'], { COMPARISON: '<' }],
  print: ['kelda_console_print', ['DATA']],
  words: ['math_number_string', [], { NUM: 'small' }],
};

/** Scripts of 250 blocks, in groups of ten: x = x + 2; if x < 2: print "small". */
function programOf(parts: Parts, blockCount: number, hat?: string) {
  const make = (part: Part, ...inner: object[]) => {
    const [type, names, fields] = parts[part];
    return {
      type,
      fields,
      inputs: Object.fromEntries(names.map((name, index) => [name, { block: inner[index] }])),
    };
  };
  const group = () => [
    make('set', make('sum', make('get'), make('number'))),
    make('if', make('less', make('get'), make('number')), make('print', make('words'))),
  ];
  const script = () =>
    [...(hat ? [{ type: hat }] : []), ...Array.from({ length: 25 }, group).flat()].reduceRight(
      (next, block) => ({
        ...block,
        next: { block: next },
      }),
    );
  return {
    variables: [{ name: 'x', ...x }],
    blocks: { blocks: Array.from({ length: blockCount / 250 }, script) },
  };
}

async function stock(blockCount: number): Promise<Write> {
  const [Blockly, { pythonGenerator }] = await Promise.all([import('blockly'), import('blockly/python')]);
  const workspace = new Blockly.Workspace();
  Blockly.serialization.workspaces.load(programOf(stockParts, blockCount), workspace);
  return () => pythonGenerator.workspaceToCode(workspace);
}

/** The whole way from the blocks to a Kelda program, with its checks and its header. */
async function ours(blockCount: number, language: 'cpp' | 'python'): Promise<Write> {
  const { serialization } = await import('blockly/core');
  await (await import('../../src/i18n')).startLanguage();
  (await import('../../src/BlockEditor/Blocks/Kelda')).blockSet.create();
  await (await import('../robots/configured')).configureRobot('Kelda');
  const { genKeldaCode } = await import('../../src/codeGen/kelda');
  const workspace = (await import('../judges/openProgram')).openProgram();
  serialization.workspaces.load(programOf(ourParts, blockCount, 'kelda_events_when_started'), workspace);
  return () => genKeldaCode(false, language);
}

let write: Write = () => '';

Object.assign(window, {
  async openBlocks(which: 'stock' | 'cpp' | 'python', blockCount: number) {
    write = await (which === 'stock' ? stock(blockCount) : ours(blockCount, which));
    if (write().split('small').length !== blockCount / 10 + 1)
      throw new Error('a part of the program is missing');
  },
  /** Milliseconds for one program. The page's clock is too coarse for a single one. */
  timeProgram(): number {
    const start = performance.now();
    for (let count = 0; count < 10; count += 1) write();
    return (performance.now() - start) / 10;
  },
});
