/*
 * Calls the primitives for lists and tables directly, on a real `Target` but without a running
 * engine. The first table checks what a block answers, the second what the list holds afterwards,
 * and both go through `runOn`.
 */
import { expect, it } from 'vitest';
import type { BlockUtility } from '../engine/block-utility';
import { Target } from '../engine/target';
import { itemsOf } from '../engine/variable';
import { BlockVMDataBlocks, LIST_ITEM_LIMIT } from './data';

const primitives = new BlockVMDataBlocks().getPrimitives();
const list = { id: 'list', name: 'list' };

/** Runs a block on a list with these items. Answers what it reported and the items afterwards. */
function runOn(items: unknown[], opcode: string, args: Record<string, unknown>) {
  // A new target for each call, so no list carries over from one case to the next.
  const target = new Target(undefined);
  const variable = target.lookupOrCreateList(list.id, list.name);
  variable.value = items;
  // List blocks look for the reference under `LIST`, table blocks under `ARRAY`, so both are
  // given. `target` is all that these primitives use of the utility.
  const answer = primitives[opcode]?.({ LIST: list, ARRAY: list, ...args }, { target } as BlockUtility);
  return { answer, items: itemsOf(variable) };
}

// Positions count from 1, so 0 and 3 both miss a list of two and read as 0. An item that is not
// found also gives 0.
it.each([
  ['data_itemoflist', [4, 5], { INDEX: 'last' }, 5],
  ['data_itemoflist', [4, 5], { INDEX: 0 }, 0],
  ['data_itemoflist', [4, 5], { INDEX: 3 }, 0],
  ['data_itemoflist', [], { INDEX: 'last' }, 0],
  ['data_itemnumoflist', ['Red', 42], { ITEM: 'red' }, 1],
  ['data_itemnumoflist', ['Red', 42], { ITEM: '42' }, 2],
  ['data_itemnumoflist', ['Red', 42], { ITEM: 'x' }, 0],
  ['data_listcontainsitem', ['Red'], { ITEM: 'RED' }, true],
  ['data_listcontents', ['a', 'b', 'c'], {}, 'abc'],
  ['data_listcontents', ['a', 'bc'], {}, 'a bc'],
  ['data_listcontents', [1, 2], {}, '1 2'],
  ['data_itemof2dlist', [[1, 2], [3]], { ROW: 1, COLUMN: 2 }, 2],
  ['data_itemof2dlist', [[1, 2], [3]], { ROW: 2, COLUMN: 2 }, 0],
  ['data_itemof2dlist', [[1, 2], [3]], { ROW: 0, COLUMN: 1 }, 0],
  ['data_lengthof2dlistdimension', [[1, 2]], { DIRECTION: 'rows' }, 1],
  ['data_lengthof2dlistdimension', [[1, 2]], { DIRECTION: 'columns' }, 2],
])('%s of %j with %j', (opcode, items, args, expected) => {
  expect(runOn(items, opcode, args).answer).toBe(expected);
});

// Slot names count from 0, unlike positions: `ROW1` fills the second row, and `VALUE5` and `ROW2`
// fall outside and are dropped. Replacing turns 'x' into the number 0, while inserting keeps it.
it.each([
  ['data_setlistto', [0, 0], { VALUE0: 1.9, VALUE1: '0x10', VALUE5: 9 }, [1, 16]],
  ['data_deleteoflist', [1, 2, 3], { INDEX: 2 }, [1, 3]],
  ['data_deleteoflist', [1, 2, 3], { INDEX: 'all' }, []],
  ['data_insertatlist', [1, 2], { INDEX: 3, ITEM: 'x' }, [1, 2, 'x']],
  ['data_insertatlist', [1, 2], { INDEX: 'all', ITEM: 'x' }, [1, 2]],
  ['data_replaceitemoflist', [1, 2], { INDEX: 1, ITEM: 'x' }, [0, 2]],
  ['data_replaceitemof2dlist', [[1], [2]], { ROW: 2, COLUMN: 1, VALUE: '7' }, [[1], [7]]],
  ['data_replaceitemof2dlist', [[1], [2]], { ROW: 2, COLUMN: 2, VALUE: 7 }, [[1], [2]]],
  ['data_set2dlistto', [[0], [0]], { ROW1: ['3', 4], ROW2: [5] }, [[0], [3, 4]]],
])('%s changes %j with %j', (opcode, items, args, expected) => {
  expect(runOn(items, opcode, args).items).toEqual(expected);
});

it('keeps the values of a row in the order of their numbers', () => {
  // Out of order on purpose. Sorted as text, `VALUE10` would come before `VALUE2`.
  const args = { VALUE10: 10, VALUE1: 1, VALUE2: 2, VALUE0: 0 };
  expect(runOn([], 'data_2darrayrow', args).answer).toEqual([0, 1, 2, 10]);
});

it('does not let a list grow without end', () => {
  const full = Array(LIST_ITEM_LIMIT).fill(0);
  // Inserting makes 200,001 items for a moment, then the last one is dropped: the new item is
  // first and the length is unchanged.
  const { items } = runOn(full, 'data_insertatlist', { INDEX: 1, ITEM: 1 });
  expect([items.length, items[0]]).toEqual([LIST_ITEM_LIMIT, 1]);
});
