/**
 * Kelda, Torra and Mibo have most device blocks alike, so each block is one row for all of them: its type without the line's
 * prefix, its C++ and its Python.
 *
 *   group({ words: { MOTOR: getMotor } }, [
 *     does('motion_spin', '{MOTOR}.spin({direction});', '{MOTOR}.spin({direction})'),
 *     reads('sensing_motor_is_done', '{MOTOR}.isDone()', '{MOTOR}.is_done()'),
 *   ]);
 *
 * The group's words are read first, so that a missing device is reported before the faults of nested blocks. Any other name
 * in a template is a word of the shared vocabulary, else the block's input (0 when empty), else its field.
 */

import { whole } from '../python/values';
import {
  type Block,
  defineGenerators,
  fieldOf,
  type Generator,
  type GeneratorRow,
  hat,
  input,
  type Order,
  type Slot,
  type Slots,
  statement,
  value,
} from '../rows';
import type { Line, Place, Word, Words } from './place';
import { vocabulary } from './vocabulary';

/** A template, or how to choose one. */
type Text = string | ((place: Place) => string);
type Handler = [seed: string, event: string];

interface Columns {
  /** The lines that have the block; all three where none are named. */
  lines?: readonly Line[];
  /** The whole beginning of the type, where it is not the line's. */
  prefix?: string;
  words?: Words;
  /** How tightly inputs must bind to stand without parentheses. */
  inputs?: [cpp: Order, python: Order];
  /** Inputs count rows or dots. C++ cuts what was worked out to a whole number by itself; Python's library refuses the rest. */
  counts?: boolean;
  /** The lines whose Python ends each line with the switch comment. */
  commented?: readonly Line[];
  /** The common block that is written instead when the block's target is the console. */
  onConsole?: string;
}

export type DeviceRow = Columns & { types: readonly string[] } & (
    | { shape: 'statement'; cpp: Text; python?: Text }
    | { shape: 'value'; cpp: Text; python?: Text; order: Order | ((place: Place) => Order) }
    | { shape: 'hat'; cpp: Handler; python: Handler }
  );

type Types = string | readonly string[];
const listOf = (types: Types) => (typeof types === 'string' ? [types] : types);

/** A statement. Without Python the block exists in C++ only. */
export const does = (types: Types, cpp: Text, python?: Text, columns?: Columns): DeviceRow => ({
  shape: 'statement',
  types: listOf(types),
  cpp,
  python,
  ...columns,
});

/** A value: a call on a device, unless the row gives another order. */
export const reads = (
  types: Types,
  cpp: Text,
  python?: Text,
  columns?: Columns & { order?: Order | ((place: Place) => Order) },
): DeviceRow => ({ shape: 'value', types: listOf(types), cpp, python, order: 'MEMBER', ...columns });

/** A value that ends in "==". */
export const compares = (types: Types, cpp: Text, python: Text, columns?: Columns): DeviceRow =>
  reads(types, cpp, python, { order: ({ isPython }) => (isPython ? 'RELATIONAL' : 'EQUALITY'), ...columns });

export const when = (types: Types, cpp: Handler, python: Handler, columns?: Columns): DeviceRow => ({
  shape: 'hat',
  types: listOf(types),
  cpp,
  python,
  ...columns,
});

/** Gives the rows what they have in common. A row's own columns win; its words are read after the group's. */
export const group = (columns: Columns, rows: readonly DeviceRow[]): DeviceRow[] =>
  rows.map((row) => ({ ...columns, ...row, words: { ...columns.words, ...row.words } }));

function slotsOf(row: DeviceRow, line: Line, templates: string[]): Slots {
  const asSlot =
    (word: Word): Slot =>
    (block, name, generator) =>
      word(placeOf(block, line, generator), name);
  const inputOrField: Slot = (block, name, generator) => {
    if (!block.getInput(name)) return fieldOf(block, name);
    const isPython = generator.language.name === 'python';
    const code = input(row.inputs?.[isPython ? 1 : 0] ?? 'MULTIPLICATION')(block, name, generator);
    return isPython && row.counts ? whole(code) : code;
  };
  const slots = Object.fromEntries(
    Object.entries(row.words ?? {}).map(([name, word]) => [name, asSlot(word)]),
  );
  for (const [, name = ''] of templates.join().matchAll(/\{(\w+)\}/g)) {
    if (name === 'comment') continue;
    const word = vocabulary[name];
    slots[name] ??= word ? asSlot(word) : inputOrField;
  }
  return slots;
}

const placeOf = (block: Block, line: Line, generator: Generator): Place => ({
  block,
  line,
  generator,
  isPython: generator.language.name === 'python',
});

function generatorRow(row: DeviceRow, line: Line, isPython: boolean): GeneratorRow[] {
  const types = row.types.map((type) => `${row.prefix ?? line}_${type}`);
  if (row.shape === 'hat') {
    const [name, event] = isPython ? row.python : row.cpp;
    return [hat(types, { name, event }, slotsOf(row, line, [name, event]))];
  }
  const text = isPython ? row.python : row.cpp;
  if (!text) return [];

  const prepare = (template: string): GeneratorRow => {
    const slots = slotsOf(row, line, [template]);
    if (row.shape === 'value') return value(types, template, 'ATOMIC', slots);
    const hasComment = isPython && row.commented?.includes(line);
    return statement(types, hasComment ? template.replace(/$/gm, '{comment}') : template, slots);
  };
  const prepared = new Map<string, GeneratorRow>();

  const write: GeneratorRow['write'] = (block, generator) => {
    if (row.onConsole && fieldOf(block, 'TARGET') === 'Console')
      return generator.generatorFor(row.onConsole)?.(block);
    const place = placeOf(block, line, generator);
    const template = typeof text === 'string' ? text : text(place);
    if (!prepared.has(template)) prepared.set(template, prepare(template));
    const code = prepared.get(template)?.write(block, generator);
    if (row.shape === 'statement' || !Array.isArray(code)) return code;
    return [code[0] ?? '', generator.order(typeof row.order === 'string' ? row.order : row.order(place))];
  };
  return [{ types, write }];
}

/** Registers those of the rows that the line has, in the generator's language. */
export function defineDeviceGenerators(generator: Generator, line: Line, rows: readonly DeviceRow[]): void {
  const isPython = generator.language.name === 'python';
  defineGenerators(
    generator,
    rows
      .filter(({ lines }) => lines?.includes(line) ?? true)
      .flatMap((row) => generatorRow(row, line, isPython)),
  );
}
