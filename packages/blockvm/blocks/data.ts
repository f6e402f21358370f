import type { BlockUtility } from '../engine/block-utility';
import type { Runtime } from '../engine/runtime';
import type { BlockArgs, BlockPackage, Primitive, VariableRef } from '../engine/types';
import { itemsOf, type Variable } from '../engine/variable';
import { Cast } from '../util/cast';

/** A program that inserts in a loop must not fill the page's memory. */
export const LIST_ITEM_LIMIT = 200_000;

const variableOf = (ref: unknown, util: BlockUtility): Variable => {
  const { id, name } = ref as VariableRef;
  return util.target.lookupOrCreateVariable(id, name);
};
const listOf = (ref: unknown, util: BlockUtility): unknown[] => {
  const { id, name } = ref as VariableRef;
  return itemsOf(util.target.lookupOrCreateList(id, name));
};
const rowsOf = (ref: unknown, util: BlockUtility): unknown[][] => listOf(ref, util) as unknown[][];

/** Values of the slots "VALUE0", "VALUE1" ... in the order of their numbers, whatever order the record has. */
function numbered(args: BlockArgs, prefix: string): [position: number, value: unknown][] {
  return Object.entries(args)
    .filter(([name]) => name.startsWith(prefix))
    .map(([name, value]): [number, unknown] => [Number.parseInt(/\d*$/.exec(name)?.[0] ?? '', 10), value])
    .sort(([a], [b]) => a - b);
}

/** Index of an item that a block names by its position; nothing when there is no such item. */
function itemIndex(position: unknown, items: readonly unknown[]): number | undefined {
  const index = Cast.toListIndex(position, items.length, false);
  return typeof index === 'number' ? index - 1 : undefined;
}

/** Replaces items and never makes the list longer. A value is read up to its first character that is no digit. */
function setListTo(args: BlockArgs, util: BlockUtility): void {
  const items = listOf(args.LIST, util);
  for (const [index, value] of numbered(args, 'VALUE')) {
    // biome-ignore lint/correctness/useParseIntRadix: "0x10" is read as people who write it mean it
    if (index < items.length) items[index] = Number.parseInt(Cast.toString(value));
  }
}

function deleteOfList(args: BlockArgs, util: BlockUtility): void {
  const items = listOf(args.LIST, util);
  const index = Cast.toListIndex(args.INDEX, items.length, true);
  if (index === Cast.LIST_ALL) items.length = 0;
  else if (typeof index === 'number') items.splice(index - 1, 1);
}

function insertAtList(args: BlockArgs, util: BlockUtility): void {
  const items = listOf(args.LIST, util);
  const index = Cast.toListIndex(args.INDEX, items.length + 1, false);
  if (typeof index !== 'number' || index > LIST_ITEM_LIMIT) return;
  items.splice(index - 1, 0, args.ITEM);
  if (items.length > LIST_ITEM_LIMIT) items.pop();
}

/** Single letters are joined to a word, anything longer is kept apart. */
function listContents(args: BlockArgs, util: BlockUtility): string {
  const items = listOf(args.LIST, util);
  const areLetters = items.every((item) => typeof item === 'string' && item.length === 1);
  return items.map(Cast.toString).join(areLetters ? '' : ' ');
}

/** The row and the column's index in it, when the table has such a cell. */
function cellOf(args: BlockArgs, util: BlockUtility): { row: unknown[]; column: number } | undefined {
  const rows = rowsOf(args.ARRAY, util);
  const row = rows[itemIndex(Cast.toNumber(args.ROW), rows) ?? -1];
  const column = row && itemIndex(Cast.toNumber(args.COLUMN), row);
  return row && column !== undefined ? { row, column } : undefined;
}

function set2DListTo(args: BlockArgs, util: BlockUtility): void {
  const rows = rowsOf(args.ARRAY, util);
  for (const [index, values] of numbered(args, 'ROW')) {
    const row = rows[index];
    if (!row || !Array.isArray(values)) continue;
    values.forEach((value, column) => {
      row[column] = Cast.toNumber(value);
    });
  }
}

/** Variables, lists and tables. Positions count from 1; a place that does not exist reads as 0 and takes nothing. */
export class BlockVMDataBlocks implements BlockPackage {
  constructor(private readonly runtime?: Runtime) {}

  /** The machine shows no values itself: it passes the wish on to whoever does. */
  changeMonitorVisibility(id: string, visible: boolean): void {
    this.runtime?.emit('MONITOR_VISIBILITY', id, visible);
  }

  getPrimitives(): Record<string, Primitive> {
    const showing =
      (field: string, visible: boolean): Primitive =>
      (args) =>
        this.changeMonitorVisibility((args[field] as VariableRef).id, visible);
    return {
      data_showvariable: showing('VARIABLE', true),
      data_hidevariable: showing('VARIABLE', false),
      data_showlist: showing('LIST', true),
      data_hidelist: showing('LIST', false),
      data_variable: (args, util) => variableOf(args.VARIABLE, util).value,
      data_setvariableto: (args, util) => {
        variableOf(args.VARIABLE, util).value = args.VALUE ?? 0;
      },
      data_changevariableby: (args, util) => {
        const variable = variableOf(args.VARIABLE, util);
        variable.value = Cast.toNumber(variable.value) + Cast.toNumber(args.VALUE);
      },
      data_boolean_variable: (args, util) => Cast.toBoolean(variableOf(args.VARIABLE, util).value),
      data_boolean_setvariableto: (args, util) => {
        const { VALUE: value } = args;
        if (typeof value === 'string' || typeof value === 'boolean') {
          variableOf(args.VARIABLE, util).value = String(value);
        }
      },
      data_listcontents: listContents,
      data_setlistto: setListTo,
      data_addtolist: (args, util) => {
        const items = listOf(args.LIST, util);
        if (items.length < LIST_ITEM_LIMIT) items.push(args.ITEM);
      },
      data_deleteoflist: deleteOfList,
      data_deletealloflist: (args, util) => {
        listOf(args.LIST, util).length = 0;
      },
      data_insertatlist: insertAtList,
      data_replaceitemoflist: (args, util) => {
        const items = listOf(args.LIST, util);
        const index = itemIndex(args.INDEX, items);
        if (index !== undefined) items[index] = Cast.toNumber(args.ITEM);
      },
      data_itemoflist: (args, util) => {
        const items = listOf(args.LIST, util);
        const index = itemIndex(args.INDEX, items);
        return index === undefined ? 0 : items[index];
      },
      data_itemnumoflist: (args, util) =>
        1 + listOf(args.LIST, util).findIndex((item) => Cast.compare(item, args.ITEM) === 0),
      data_lengthoflist: (args, util) => listOf(args.LIST, util).length,
      data_listcontainsitem: (args, util) =>
        listOf(args.LIST, util).some((item) => item === args.ITEM || Cast.compare(item, args.ITEM) === 0),
      data_itemof2dlist: (args, util) => {
        const cell = cellOf(args, util);
        return cell ? cell.row[cell.column] : 0;
      },
      data_replaceitemof2dlist: (args, util) => {
        const cell = cellOf(args, util);
        if (cell) cell.row[cell.column] = Cast.toNumber(args.VALUE);
      },
      data_set2dlistto: set2DListTo,
      data_lengthof2dlistdimension: (args, util) => {
        const rows = rowsOf(args.ARRAY, util);
        return args.DIRECTION === 'columns' ? (rows[0]?.length ?? 0) : rows.length;
      },
      data_2darrayrow: (args) => numbered(args, 'VALUE').map(([, value]) => value),
    };
  }
}
