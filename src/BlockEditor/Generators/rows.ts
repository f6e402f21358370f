/**
 * A generator is one row of a table: the block's type, a template, and the slots of the template in reading order.
 *
 *   defineGenerators(Python, [
 *     statement('x_drive_for', 'drivetrain.drive_for({DIRECTION}, {AMOUNT}{wait}){comment}', {
 *       drivetrain: check(checkForDrivetrain),
 *       DIRECTION: field(convertDirection),
 *       wait: andWait,
 *     }),
 *     value('x_heading', '{GYRO}.heading()', 'FUNCTION_CALL', { GYRO: getGyro }),
 *     hat('x_when_bumper', { name: '{BUMPER}_{EVENTTYPE}', event: '{BUMPER}.{EVENTTYPE}' }, { BUMPER: getBumper }),
 *   ]);
 *
 * The listed slots are read first, in their order: a device's error comes before the errors of nested blocks. Any other
 * name in the template is the block's input of that name (0 when empty), else its field. `{comment}` is the switch comment.
 */
import { escapeText, type Generator, type Order } from '@pelmora/blockeditor-component';
import type { Blockly } from '../BlockEditorAccess';
import { getGlobalsString } from './python/Common_Helpers';

export type Block = Blockly.Block;
export type { Generator, Order };

/** Reads one piece of text from a block. `name` is the slot's own name, by default also that of the input or field. */
export type Slot = (block: Block, name: string, generator: Generator) => string;
export type Slots = Record<string, Slot>;

/** What the listed slots gave. Reading a name that is not listed reads the block's input or field. */
export type Read = (name: string) => string;
/** A row that needs more than a fixed text works its template out: what it answers is filled like any other. */
export type Template = string | ((read: Read, block: Block, generator: Generator) => string);

export interface GeneratorRow {
  types: readonly string[];
  write(block: Block, generator: Generator): string | string[] | [code: string, order: number] | undefined;
}

type Types = string | readonly string[];
const listOf = (types: Types): readonly string[] => (typeof types === 'string' ? [types] : types);

/** The code of a value input, or the text that stands for an empty one. */
export const input =
  (order: Order = 'NONE', whenEmpty = '0', inputName?: string): Slot =>
  (block, name, generator) =>
    generator.valueToCode(block, inputName ?? name, generator.order(order)) || whenEmpty;

/** The library's own search takes a fifth of the time of a whole pass. */
function findField({ inputList }: Block, name: string): Blockly.Field | undefined {
  for (const { fieldRow } of inputList) for (const each of fieldRow) if (each.name === name) return each;
  return undefined;
}

export const fieldOf = (block: Block, name: string): string =>
  String(findField(block, name)?.getValue() ?? '');

/** A field's value, as it is, through a function, or through a table; a value that the table lacks stays as it is. */
export const field =
  (convert?: ((value: string) => string) | Readonly<Record<string, string>>, fieldName?: string): Slot =>
  (block, name) => {
    const stored = fieldOf(block, fieldName ?? name);
    if (typeof convert === 'function') return convert(stored);
    return convert && Object.hasOwn(convert, stored) ? (convert[stored] ?? stored) : stored;
  };

export const upperCase: Slot = field((stored) => stored.toUpperCase());
export const lowerCase: Slot = field((stored) => stored.toLowerCase());

/** Words as a literal that cannot break the program. */
export const quote = (text: string): string => `"${escapeText(text)}"`;
export const quoted: Slot = field(quote);

export const isSet = (block: Block, toggleName: string): boolean => fieldOf(block, toggleName) === 'true';

/** One of two texts, by a switch at the end of the block. */
export const toggle =
  (toggleName: string, whenSet: string, otherwise = ''): Slot =>
  (block) =>
    isSet(block, toggleName) ? whenSet : otherwise;

/** A test that throws when the block cannot be written. It adds no text. */
export const check =
  (test: (block: Block) => unknown): Slot =>
  (block) => {
    test(block);
    return '';
  };

/** The program's name for the variable, list or message in a field. */
export const variable: Slot = (block, name, generator) => generator.getVariableName(fieldOf(block, name));

/** The blocks in a statement input, one level deeper; never without a statement where the language needs one. */
export const branch: Slot = (block, name, generator) =>
  generator.orPass(generator.statementToCode(block, name));

/** A timer hat's seconds as whole milliseconds. They must be known before the program runs. */
export const milliseconds: Slot = (block, name, generator) => {
  const code = input()(block, name, generator);
  if (!/^-?[\d.]+(e[+-]?\d+)?$/.test(code)) throw new Error('the time of a timer event must be a number');
  return String(Math.round(Number(code) * 1000));
};

const unlisted: Slot = (block, name, generator) => {
  if (name === 'comment') return generator.switchComment(block);
  if (block.getInput(name)) return input()(block, name, generator);
  if (findField(block, name)) return fieldOf(block, name);
  throw new Error(`The block "${block.type}" has no ${name}.`);
};

/** Rows that work their templates out could make any number of them. */
const MOST_TEMPLATES = 5000;
const templates = new Map<string, string[]>();

/** Texts and the names of slots in turn. A template is taken apart once. */
function piecesOf(template: string): string[] {
  let pieces = templates.get(template);
  if (!pieces) {
    pieces = template.split(/\{(\w+)\}/);
    if (templates.size < MOST_TEMPLATES) templates.set(template, pieces);
  }
  return pieces;
}

/** Reads the listed slots, and answers how to fill templates. Nothing is read twice. */
function reader(slots: Slots, block: Block, generator: Generator) {
  const texts = new Map<string, string>();
  for (const name in slots) texts.set(name, slots[name]?.(block, name, generator) ?? '');
  const read: Read = (name) => {
    let text = texts.get(name);
    if (text === undefined) {
      text = unlisted(block, name, generator);
      texts.set(name, text);
    }
    return text;
  };
  return (template: Template): string => {
    const pieces = piecesOf(typeof template === 'string' ? template : template(read, block, generator));
    let text = pieces[0] ?? '';
    for (let at = 1; at < pieces.length; at += 2) text += read(pieces[at] ?? '') + pieces[at + 1];
    return text;
  };
}

/** One or more lines. The last line break is added where the text lacks it. */
export const statement = (types: Types, template: Template, slots: Slots = {}): GeneratorRow => ({
  types: listOf(types),
  write(block, generator) {
    const lines = reader(slots, block, generator)(template);
    return !lines || lines.endsWith('\n') ? lines : `${lines}\n`;
  },
});

export const value = (
  types: Types,
  template: Template,
  order: Order | ((block: Block) => Order) = 'FUNCTION_CALL',
  slots: Slots = {},
): GeneratorRow => ({
  types: listOf(types),
  write: (block, generator) => [
    reader(slots, block, generator)(template),
    generator.order(typeof order === 'string' ? order : order(block)),
  ],
});

/** What starts a hat's script. `name` is only the seed of the function's name. */
export type Trigger =
  | { kind: 'started' }
  | { kind?: 'system'; name: Template; event: Template; argument?: Template }
  /** The name is that of the message. */
  | { kind: 'user' | 'auton' | 'driver'; name: Template };

/** The body of the function that a hat becomes. In Python it names the variables that it may change. */
export function hatBody(block: Block, generator: Generator): string {
  const script = generator.scriptUnder(block);
  return generator.language.name === 'python' ? getGlobalsString(block) + script : script;
}

export const hat = (types: Types, trigger: Trigger, slots: Slots = {}): GeneratorRow => ({
  types: listOf(types),
  write(block, generator) {
    const fill = reader(slots, block, generator);
    const body = () => hatBody(block, generator);
    if (trigger.kind === 'started') return void generator.addWhenStartedFunction(block, body());
    const name = fill(trigger.name);
    if ('event' in trigger) {
      const event = fill(trigger.event);
      if (!trigger.argument) return void generator.addSystemEventFunction(block, name, body(), event);
      const argument = fill(trigger.argument);
      generator.addSystemEventArgumentFunction(block, name, body(), event, argument);
    } else if (trigger.kind === 'user') generator.addUserEventFunction(block, name, body(), name);
    else if (trigger.kind === 'auton') generator.addAutonEventFunction(block, name, body(), 'task');
    else generator.addDriverEventFunction(block, name, body(), 'task');
  },
});

/** A row that is all function. What it answers is used as it is: text that people typed belongs here or in a slot. */
export const custom = (types: Types, write: GeneratorRow['write']): GeneratorRow => ({
  types: listOf(types),
  write,
});

/**
 * Registers the rows under their types, after the prefix; an earlier generator of a type is replaced. A line's name for a
 * common block needs no row: the common block's generator serves it.
 */
export function defineGenerators(generator: Generator, rows: readonly GeneratorRow[], prefix = ''): void {
  for (const { types, write } of rows) {
    for (const type of types) {
      Object.assign(generator, { [prefix + type]: (block: Block) => write(block, generator) });
    }
  }
}
