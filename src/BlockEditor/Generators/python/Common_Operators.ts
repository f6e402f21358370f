import { appState } from '../../../AppInfo';
import { currentLine } from '../../../lines';
import { targetIsPello, targetIsSarvikOrFlenn } from '../../../targetPlatform';
import { BlockEditor } from '../../BlockEditorAccess';
import { convertsToNumber, logicOrder, mathFunctionRow, operand, orderOfSign, remainders } from '../common';
import { literalRow } from '../literals';
import { type Block, defineGenerators, field, input, type Order, value } from '../rows';

const mathOrder = (block: Block): Order =>
  orderOfSign(block, { '+': 'ADDITIVE', '-': 'ADDITIVE', '*': 'MULTIPLICATIVE', '/': 'MULTIPLICATIVE' });

/** Only a real controller has `urandom`; every other program imports `random`. */
function isForController(): boolean {
  const { targetMode, hardwareTarget } = appState.getAppState();
  const hasNone = targetIsPello || currentLine.virtualOnly || targetIsSarvikOrFlenn;
  return !hasNone && targetMode !== 'Virtual' && hardwareTarget !== 'arm';
}

const factor = input('MULTIPLICATIVE');
const truths = (order: Order) => ({ OPERAND1: input(order, 'False'), OPERAND2: input(order, 'False') });
const word = (whenEmpty: string) => input('NONE', whenEmpty);

export function defineCommonOperatorBlocksToPython(): void {
  defineGenerators(BlockEditor.Python, [
    literalRow('float("inf")'),
    value('bool_input', '{VALUE}', 'ATOMIC', { VALUE: field({ true: 'True', false: 'False' }) }),

    value('operator_math', '{NUM1} {MATH} {NUM2}', mathOrder, {
      NUM1: operand(mathOrder),
      NUM2: operand(mathOrder),
    }),
    value(remainders, '{NUM1} % {NUM2}', 'MULTIPLICATIVE', { NUM1: factor, NUM2: factor }),
    value('mibo_operator_random', () =>
      isForController() ? 'int(round(urandom.uniform({FROM}, {TO}), 2))' : 'random.randint({FROM}, {TO})',
    ),
    value(
      'mibo_operator_round',
      (read) => (read('DECIMAL') === '0' ? 'int(round({NUM}, 0))' : 'round({NUM}, {DECIMAL})'),
      'FUNCTION_CALL',
      { NUM: input() },
    ),
    value('operator_function_atan2', 'math.atan2({Y}, {X}) / math.pi * 180', 'MULTIPLICATIVE', {
      X: input(),
    }),
    mathFunctionRow({
      abs: 'abs({NUM})',
      floor: 'math.floor({NUM})',
      ceiling: 'math.ceil({NUM})',
      sqrt: 'math.sqrt({NUM})',
      sin: 'math.sin(math.radians({NUM}))',
      cos: 'math.cos(math.radians({NUM}))',
      tan: 'math.tan(math.radians({NUM}))',
      asin: 'math.degrees(math.asin({NUM}))',
      acos: 'math.degrees(math.acos({NUM}))',
      atan: 'math.degrees(math.atan({NUM}))',
      ln: 'math.log({NUM})',
      log: 'math.log10({NUM})',
      'e ^': 'math.exp({NUM})',
      '10 ^': 'math.pow(10, {NUM})',
      negate: ['-{NUM}', 'UNARY', 'UNARY'],
    }),

    value('operator_comparison', '{NUM1} {COMPARISON} {NUM2}', 'RELATIONAL', {
      NUM1: input('RELATIONAL'),
      NUM2: input('RELATIONAL'),
    }),
    value('operator_range', '{NUM1} {COMPARISON1} {NUM2} {COMPARISON2} {NUM3}', 'RELATIONAL', {
      NUM1: factor,
      NUM2: factor,
      NUM3: factor,
    }),
    value('operator_and', '{OPERAND1} and {OPERAND2}', 'LOGICAL_AND', truths('LOGICAL_AND')),
    value('operator_or', '{OPERAND1} or {OPERAND2}', 'LOGICAL_OR', truths('LOGICAL_OR')),
    value('operator_logic', '{OPERAND1} {CHECK} {OPERAND2}', logicOrder, {
      OPERAND1: operand(logicOrder, 'False'),
      OPERAND2: operand(logicOrder, 'False'),
    }),
    value('operator_not', 'not {OPERAND}', 'LOGICAL_NOT', { OPERAND: input('LOGICAL_NOT', 'False') }),

    value('operator_join', 'str({STRING1}) + str({STRING2})', 'NONE', {
      STRING1: word('apple'),
      STRING2: word('banana'),
    }),
    value('operator_find', '{STRING}[{INDEX} - 1]', 'NONE', {
      INDEX: input('ADDITIVE', '1'),
      STRING: input('MEMBER', 'banana'),
    }),
    value('operator_length', 'len({STRING})', 'NONE', { STRING: word('banana') }),
    value('operator_contains', '{STRING2} in {STRING1}', 'NONE', {
      STRING1: word('apple'),
      STRING2: word('a'),
    }),
    value('operator_convert', (_, block) => `${convertsToNumber(block) ? 'float' : 'str'}({VALUE})`, 'NONE', {
      VALUE: word('123'),
    }),
  ]);
}
