/** The blocks that C++ and JavaScript write alike. */
import {
  commentBlocks,
  commentLines,
  commentTextRow,
  conditionNumbers,
  logicOrder,
  operand,
  truthGetters,
} from './common';
import { wholePart } from './literals';
import {
  branch,
  custom,
  field,
  type GeneratorRow,
  input,
  type Slot,
  statement,
  value,
  variable,
} from './rows';

interface ControlWords {
  /** The statement that ends each round of a loop: the other scripts get their turn. */
  pause: string;
  /** Declares a loop's counter. */
  counter: string;
  /** Makes a whole number of any code. */
  whole(code: string): string;
}

const condition = input('NONE', 'false');
const negated = input('LOGICAL_NOT', 'false');

export function controlRows({ pause, counter, whole }: ControlWords): GeneratorRow[] {
  const pauseLine: Slot = (_block, _name, { INDENT }) => `${INDENT}${pause}\n`;
  const body: Slot = (block, name, generator) =>
    generator.addLoopTrap(branch(block, name, generator), block) + pauseLine(block, name, generator);

  return [
    statement(
      'control_repeat',
      // A number that is worked out is worked out once: the loop counts down from it.
      (read) =>
        wholePart(read('TIMES'))
          ? `for (${counter} {i} = 0; {i} < ${wholePart(read('TIMES'))}; {i}++) {{comment}\n{SUBSTACK}}`
          : `for (${counter} {i} = ${whole('{TIMES}')}; {i} > 0; {i}--) {{comment}\n{SUBSTACK}}`,
      {
        TIMES: input(),
        SUBSTACK: body,
        i: (_block, _name, { variableDB_ }) => variableDB_.getDistinctName('repeatCount'),
      },
    ),
    statement('control_forever', 'while (true) {{comment}\n{SUBSTACK}}', { SUBSTACK: body }),
    statement('control_while', 'while ({CONDITION}) {{comment}\n{SUBSTACK}}', {
      CONDITION: condition,
      SUBSTACK: body,
    }),
    statement('control_repeat_until', 'while (!{CONDITION}) {{comment}\n{SUBSTACK}}', {
      CONDITION: negated,
      SUBSTACK: body,
    }),
    statement('control_wait_until', 'while (!{CONDITION}) {{comment}\n{pause}}', {
      CONDITION: negated,
      pause: pauseLine,
    }),
    statement('control_if', 'if ({CONDITION}) {{comment}\n{SUBSTACK}}', {
      CONDITION: condition,
      SUBSTACK: branch,
    }),
    statement('control_if_else', 'if ({CONDITION}) {{comment}\n{SUBSTACK}} else {\n{SUBSTACK2}}', {
      CONDITION: condition,
      SUBSTACK: branch,
      SUBSTACK2: branch,
    }),
    custom('control_if_elseif_else', (block, generator) => {
      const comment = generator.switchComment(block);
      const branches = conditionNumbers(block).map((number) => {
        const asked = condition(block, `CONDITION${number}`, generator);
        return `if (${asked}) {${comment}\n${branch(block, `SUBSTACK${number}`, generator)}}`;
      });
      return `${branches.join(' else ')} else {\n${branch(block, 'SUBSTACK_ELSE', generator)}}\n`;
    }),
    statement('control_break', 'break;{comment}'),
  ];
}

export const truthRows = (): GeneratorRow[] => [
  value('operator_logic', '{OPERAND1} {CHECK} {OPERAND2}', logicOrder, {
    OPERAND1: operand(logicOrder, 'false'),
    OPERAND2: operand(logicOrder, 'false'),
    CHECK: field((word) => (word === 'and' ? '&&' : '||')),
  }),
  value('operator_not', '!{OPERAND}', 'LOGICAL_NOT', { OPERAND: negated }),
  value('bool_input', '{VALUE}', 'ATOMIC'),
  value(truthGetters, '{VARIABLE}', 'ATOMIC', { VARIABLE: variable }),
  statement('data_boolean_setvariableto', '{VARIABLE} = {VALUE};{comment}', {
    VARIABLE: variable,
    VALUE: condition,
  }),
];

const comparisonWords: Record<string, string> = {
  '<': 'Below',
  '<=': 'AtMost',
  '>': 'Above',
  '>=': 'AtLeast',
};

/**
 * Three numbers in a row. A middle one that is worked out, perhaps at random, must be worked out only once: then a helper
 * compares them. `header` is the helper's first line.
 */
export const rangeRow = (header: (name: string) => string): GeneratorRow =>
  custom('operator_range', (block, generator) => {
    const [first, second] = [1, 2].map((number) => field()(block, `COMPARISON${number}`, generator));
    const [a, b = '', c] = [1, 2, 3].map((number) =>
      input('MULTIPLICATION')(block, `NUM${number}`, generator),
    );
    const test = (...[x, y, z]: unknown[]) => `${x} ${first} ${y} && ${y} ${second} ${z}`;
    if (/^[\w.-]+$/.test(b)) return [test(a, b, c), generator.order('LOGICAL_AND')];
    const helper = generator.provideHelper(
      `is${comparisonWords[`${first}`]}And${comparisonWords[`${second}`]}`,
      [header(generator.FUNCTION_NAME_PLACEHOLDER_), `  return ${test('a', 'b', 'c')};`, '}'],
    );
    return [`${helper}(${a}, ${b}, ${c})`, generator.order('FUNCTION_CALL')];
  });

export const commentRows = (): GeneratorRow[] => [
  statement(commentBlocks, '// {COMMENT}', {
    // After a final backslash C++ would take the next line for more of the comment.
    COMMENT: (...slot) =>
      commentLines(...slot)
        .join(' ')
        .replace(/(\\|\?\?\/)\s*$/, '$1.'),
  }),
  commentTextRow(),
];
