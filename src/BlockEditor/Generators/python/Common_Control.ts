/*
 * Writes loops, decisions and waits as Python. Loops send their blocks through `loopBody`, which
 * adds the closing pause, while decisions take their header lines from one generator function and
 * pair them with branches by position. The blocks that hold conditions alone use the same headers
 * without branches, so both spellings stay alike.
 */
import { currentLine } from '../../../lines';
import { BlockEditor } from '../../BlockEditorAccess';
import { conditionNumbers } from '../common';
import { type Block, branch, custom, defineGenerators, input, type Slot, statement } from '../rows';
import { loopWaitStatement, pauseLine } from './Common_Helpers';
import { wholeNumber } from './values';

const { Python } = BlockEditor;

const condition = input('NONE', 'False');
/**
 * Bound as tightly as `not` needs, since the same slot serves `while` and `while not`: `a and b`
 * must get brackets there. An empty condition is False, so a repeat-until runs on and a while loop
 * is skipped.
 */
const loopCondition = input('LOGICAL_NOT', 'False');

/** The blocks of a loop, and the pause after them. */
export const loopBody: Slot = (block, name) => {
  const body = Python.addLoopTrap(Python.statementToCode(block, name), block);
  // A body counts as empty when `orPass` would change it. Python needs a statement below the
  // colon, so an empty loop gets the pause, or `PASS` when `INCLUDE_LOOP_WAIT` is off. The loop
  // trap is added beforehand and counts as body.
  return body + loopWaitStatement(Python.orPass(body) !== body);
};

/** The header lines of a decision. `numbers` end the names of its conditions' inputs. */
function* headers(block: Block, numbers: (number | '')[]): Generator<string> {
  const comment = Python.switchComment(block);
  for (const [index, number] of numbers.entries()) {
    // Only the first header is an `if`. Numbers 1 and 2 give `if` with CONDITION1, `elif` with
    // CONDITION2, and then the `else`.
    yield `${index ? 'elif' : 'if'} ${condition(block, `CONDITION${number}`, Python)}:${comment}`;
  }
  yield `else:${comment}`;
}

/** Each header is read just before its branch: errors come in the order in which the blocks stand. */
const decision = (block: Block, numbers: (number | '')[], slots: string[]): string =>
  Array.from(
    headers(block, numbers),
    (line, index) => `${line}\n${branch(block, slots[index] ?? '', Python)}`,
  ).join('');

export function defineCommonControlBlocksToPython(): void {
  defineGenerators(Python, [
    statement('control_repeat', 'for {counter} in range({TIMES}):{comment}\n{SUBSTACK}', {
      TIMES: wholeNumber('0'),
      SUBSTACK: loopBody,
      // A fresh name for each loop, so that nested repeats do not share a counter.
      counter: () => Python.variableDB_.getDistinctName('repeat_count', Python.NAME_TYPE),
    }),
    statement('control_forever', 'while True:{comment}\n{SUBSTACK}', { SUBSTACK: loopBody }),
    statement('control_repeat_until', 'while not {CONDITION}:{comment}\n{SUBSTACK}', {
      CONDITION: loopCondition,
      SUBSTACK: loopBody,
    }),
    statement('control_while', 'while {CONDITION}:{comment}\n{SUBSTACK}', {
      CONDITION: loopCondition,
      SUBSTACK: loopBody,
    }),
    statement('control_wait_until', 'while not {CONDITION}:{comment}\n{pause}', {
      CONDITION: loopCondition,
      pause: pauseLine,
    }),
    // The line that puts a block's light out would never be reached after this one.
    statement('control_break', '{lightOut}break{comment}', {
      // The suffix may be null, which counts as empty text. One that is set must end its own line,
      // as `break` follows directly.
      lightOut: (block) => Python.injectId(Python.STATEMENT_SUFFIX ?? '', block),
    }),

    statement('control_if', 'if {CONDITION}:{comment}\n{SUBSTACK}', {
      CONDITION: condition,
      SUBSTACK: branch,
    }),
    custom('control_if_else', (block) => decision(block, [''], ['SUBSTACK', 'SUBSTACK2'])),
    custom('control_if_else_conditions', (block) => [...headers(block, [''])]),
    custom('control_if_elseif_else', (block) => {
      const numbers = conditionNumbers(block);
      // One slot more than there are numbers: the last belongs to the `else` header.
      return decision(block, numbers, [...numbers.map((number) => `SUBSTACK${number}`), 'SUBSTACK_ELSE']);
    }),
    custom('control_if_elseif_else_conditions', (block) => [...headers(block, conditionNumbers(block))]),

    statement('control_wait', 'wait({DURATION}, SECONDS){comment}', { DURATION: input('MULTIPLICATIVE') }),
    statement(
      'control_stop_project',
      `${currentLine.robots.brain.python?.stopProgram ?? 'brain.program_stop'}(){comment}`,
    ),
  ]);
}
