/*
 * Calls the operator primitives directly, without a runtime, and compares their answers with a
 * table of cases. Random numbers have a test of their own, since only their range can be foretold.
 */
import { expect, it } from 'vitest';
import type { BlockUtility } from '../engine/block-utility';
import { BlockVMOperatorsBlocks } from './operators';

const primitives = new BlockVMOperatorsBlocks().getPrimitives();
/**
 * The operators use nothing but their arguments, so the utility can be left undefined. An operator
 * that began to use it would fail here.
 */
const answer = (name: string, args: Record<string, unknown>) =>
  primitives[`operator_${name}`]?.(args, undefined as unknown as BlockUtility);

// Each row holds the block's name without its prefix, its inputs and the answer. Many rows fix an
// edge: 0.25 decimals are cut to 0, so 1.5 rounds to 2; -2.5 rounds to -2 because Math.round takes
// halves upwards; "toString" and "constructor" must not reach inherited functions.
it.each([
  ['math', { NUM1: 5, MATH: '/', NUM2: 0 }, Infinity],
  ['math', { NUM1: '4', MATH: '*', NUM2: 'two' }, 0],
  ['math', { NUM1: 1, MATH: 'toString', NUM2: 2 }, undefined],
  ['comparison', { NUM1: 'Apple', COMPARISON: '==', NUM2: 'apple' }, true],
  ['comparison', { NUM1: '10', COMPARISON: '<', NUM2: '9' }, false],
  ['comparison', { NUM1: ' ', COMPARISON: '==', NUM2: 0 }, false],
  ['range', { NUM1: 1, COMPARISON1: '<', NUM2: 5, COMPARISON2: '<', NUM3: 10 }, true],
  ['range', { NUM1: 1, COMPARISON1: '<', NUM2: 5, COMPARISON2: '>', NUM3: 10 }, false],
  ['logic', { OPERAND1: true, CHECK: 'and', OPERAND2: undefined }, false],
  ['logic', { OPERAND1: 'false', CHECK: 'or', OPERAND2: 'true' }, true],
  ['random', { FROM: 4, TO: 4 }, 4],
  ['join', { STRING1: 'a', STRING2: 1 }, 'a1'],
  ['join', { STRING1: 0.1 + 0.2, STRING2: ' m' }, '0.3 m'],
  ['join', { STRING1: 2 ** 64, STRING2: -0 }, '184467440737095516160'],
  ['letter_of', { INDEX: 1.9, STRING: 'abc' }, 'a'],
  ['letter_of', { INDEX: 2, STRING: 'a👍' }, '👍'],
  ['length', { STRING: 'Größe 👍' }, 7],
  ['letter_of', { INDEX: 'x', STRING: 'abc' }, 'Error - Invalid index: please enter a number.'],
  [
    'letter_of',
    { INDEX: 4, STRING: 'abc' },
    'Error - Index out of bounds: please use a value between 1 and 3 for the string "abc".',
  ],
  ['contains', { STRING1: 'Robot', STRING2: 'BOT' }, true],
  ['mod', { NUM1: -1, NUM2: 12 }, 11],
  ['round', { NUM: 45.678, DECIMAL: 1 }, 45.7],
  ['round', { NUM: 45.678, DECIMAL: -1 }, 46],
  ['round', { NUM: 1.5, DECIMAL: 0.25 }, 2],
  ['round', { NUM: -2.5 }, -2],
  ['mathop', { OPERATOR: 'sin', NUM: 30 }, 0.5],
  ['mathop', { OPERATOR: 'cos', NUM: 90 }, 0],
  ['mathop', { OPERATOR: 'tan', NUM: 90 }, Infinity],
  ['mathop', { OPERATOR: 'tan', NUM: 45 }, 1],
  ['mathop', { OPERATOR: '10 ^', NUM: 2 }, 100],
  ['mathop', { OPERATOR: 'constructor', NUM: 2 }, 0],
  ['convert', { VALUE: 'abc', TYPE: 'NUMBER' }, 0],
  ['convert', { VALUE: 3.5, TYPE: 'TEXT' }, '3.5'],
  ['convert', { VALUE: 1 / 128, TYPE: 'TEXT' }, '0.007813'],
])('%s of %j', (name, args, expected) => {
  // toBe compares by Object.is, so 0 and -0 count as different and a number never equals its text.
  expect(answer(name, args)).toBe(expected);
});

it('draws whole numbers between whole bounds, in either order, and fractions otherwise', () => {
  // One draw could be right by chance; fifty make a wrong bound likely to show.
  for (let i = 0; i < 50; i += 1) {
    expect([1, 2, 3]).toContain(answer('random', { FROM: 3, TO: 1 }));
    // The text "1.0" asks for fractions though its value is whole. The upper bound is left out
    // here, while a whole draw could return 3.
    const fraction = answer('random', { FROM: '1.0', TO: 3 }) as number;
    expect(fraction >= 1 && fraction < 3).toBe(true);
  }
});
