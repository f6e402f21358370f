/**
 * In blocks a variable holds a number or words, whichever it is given. A language must know beforehand where the two may
 * meet: a variable, list or argument that is given words anywhere in the program may hold words everywhere.
 */
import { inputsOf, type SignedBlock } from '@pelmora/blockeditor-component';
import type { Blockly } from '../BlockEditorAccess';
import { commonTypeOf } from '../Blocks/aliases';
import { variableGetters } from './common';
import { isInNumberSocket, numberTypes, typedNumber } from './literals';
import { funcLookup, functionName, inputBehind, prototypeOf } from './myBlocks';
import { perPass } from './perPass';
import { type Block, fieldOf, type Generator } from './rows';

/** "unknown" stands for the results of typed Python. */
export type ValueKind = 'number' | 'text' | 'letter' | 'boolean' | 'color' | 'unknown';

/** What can hold a value: a variable or list by its id, or the argument of a My Block. */
export type Holder = string;

export const argumentHolder = (prototype: SignedBlock, inputId: string): Holder =>
  `${prototype.id} ${inputId}`;

const readers: Record<string, string> = {
  ...Object.fromEntries(variableGetters.map((type) => [type, 'VARIABLE'])),
  data_itemoflist: 'LIST',
  data_itemof2dlist: 'ARRAY',
};

export function holderReadBy(block: Block): Holder | undefined {
  const fieldName = readers[commonTypeOf(block.type)];
  if (fieldName) return fieldOf(block, fieldName);
  const found = block.type === 'argument_reporter_string_number' ? inputBehind(block) : undefined;
  return found && argumentHolder(found[0], found[1].id);
}

export const valueIn = (block: Block, name: string): Block | undefined =>
  block.getInputTargetBlock(name)?.whatCounts();

/** What stands for words that are missing: none, where a value is switched off and nothing was typed behind it. */
export const wordsFor = (block: Block, name: string, whenEmpty: string): string =>
  block.getInputTargetBlock(name) ? '""' : whenEmpty;

export const inner = ({ inputList }: Block, beginning: string): Block[] =>
  inputList
    .map(({ name, connection }) => name.startsWith(beginning) && connection?.targetBlock()?.whatCounts())
    .filter((block) => !!block);

/** The holders that a block fills, each with a block whose value it gets. */
function givenBy(block: Block, generator: Generator): [Holder, Block][] {
  const to = (fieldName: string, values: Block[]) =>
    values.map((value): [Holder, Block] => [fieldOf(block, fieldName), value]);
  switch (commonTypeOf(block.type)) {
    case 'data_setvariableto':
      return to('VARIABLE', inner(block, 'VALUE'));
    case 'data_replaceitemoflist':
    case 'data_setlistto':
      return to('LIST', [...inner(block, 'ITEM'), ...inner(block, 'VALUE')]);
    case 'data_replaceitemof2dlist':
      return to('ARRAY', inner(block, 'VALUE'));
    case 'data_set2darrayto':
      return to(
        'ARRAY',
        inner(block, 'ROW').flatMap((row) => inner(row, 'VALUE')),
      );
    case 'procedures_call': {
      const prototype = prototypeOf(block, generator);
      if (!prototype) return [];
      return inputsOf(prototype.signature).flatMap(({ id, kind }): [Holder, Block][] => {
        const value = kind === 'n' && valueIn(block, id);
        return value ? [[argumentHolder(prototype, id), value]] : [];
      });
    }
    default:
      return [];
  }
}

const isTypedCode = ({ type }: Block): boolean => /^(pg_)?mixed_/.test(type);

/** Python that people typed may put anything into what it names. */
function namedInTypedCode(blocks: Block[], workspace: Blockly.Workspace, generator: Generator): Holder[] {
  const texts = blocks
    .filter(isTypedCode)
    .flatMap(({ inputList }) =>
      inputList.flatMap(({ fieldRow }) => fieldRow.map((field) => String(field.getValue()))),
    );
  const words = new Set(texts.join('\n').match(/\w+/g));
  if (words.size === 0) return [];
  const variables = workspace.getAllVariables().map((variable) => variable.getId());
  return [
    ...variables.filter((id) => words.has(generator.getVariableName(id))),
    ...[...funcLookup(generator, workspace).values()]
      .filter((prototype) => words.has(functionName(prototype, generator)))
      .flatMap((prototype) => inputsOf(prototype.signature).map(({ id }) => argumentHolder(prototype, id))),
  ];
}

/** The value typed into a socket, or its default when it is empty. Undefined when the value is worked out by a block. */
function typedIn(block: Block, name: string, whenEmpty: string): string | undefined {
  const value = valueIn(block, name);
  if (!value) return wordsFor(block, name, whenEmpty);
  return numberTypes.includes(value.type) ? fieldOf(value, 'NUM') : undefined;
}

/** Whether a "letter of" block is sure to find an English letter. Any other takes several bytes in C++, if it is there at all. */
export function findsEnglishLetter(block: Block): boolean {
  const word = typedIn(block, 'STRING', 'banana') ?? '';
  const place = Math.floor(Number(typedIn(block, 'INDEX', '1')));
  return /^[ -~]*$/.test(word) && place >= 1 && place <= word.length;
}

const declaredKinds: Record<string, ValueKind> = { String: 'text', Boolean: 'boolean', ColorName: 'color' };

function kindAmong(block: Block, textHolders: ReadonlySet<Holder>): ValueKind {
  if (isInNumberSocket(block)) return 'number';
  if (numberTypes.includes(block.type))
    return typedNumber(block, fieldOf(block, 'NUM')) === undefined ? 'text' : 'number';
  const holder = holderReadBy(block);
  if (holder) return textHolders.has(holder) ? 'text' : 'number';
  const type = commonTypeOf(block.type);
  if (type === 'operator_find') return findsEnglishLetter(block) ? 'letter' : 'text';
  if (type === 'operator_convert') return fieldOf(block, 'TYPE') === 'TEXT' ? 'text' : 'number';
  const declared = declaredKinds[block.outputConnection?.getCheck()?.[0] ?? ''] ?? 'number';
  return declared === 'number' && isTypedCode(block) ? 'unknown' : declared;
}

/** Words travel from holder to holder: the search goes on until it finds no more. Loose stacks are not in the program. */
const textHoldersOf = perPass((workspace: Blockly.Workspace, generator) => {
  const given: [Holder, Block][] = [];
  const blocks = workspace.getTopBlocks(false).filter((top) => top.isHatBlock());
  for (const block of blocks) {
    for (const child of block.getChildren(false))
      if (!child.outputConnection || isTypedCode(child)) blocks.push(child);
    if (block.isEnabled()) given.push(...givenBy(block, generator));
  }
  const found = new Set<Holder>(namedInTypedCode(blocks, workspace, generator));
  for (let before = -1; found.size > before; ) {
    before = found.size;
    for (const [holder, value] of given) if (kindAmong(value, found) !== 'number') found.add(holder);
  }
  return found;
});

export const holdsText = (generator: Generator, workspace: Blockly.Workspace, holder: Holder): boolean =>
  textHoldersOf(generator, workspace).has(holder);

export const kindOf = (generator: Generator, block: Block): ValueKind =>
  kindAmong(block, textHoldersOf(generator, block.workspace));

/** The kind of what is in an input; nothing when it is empty. */
export function kindIn(generator: Generator, block: Block, name: string): ValueKind | undefined {
  const value = valueIn(block, name);
  return value && kindOf(generator, value);
}

/** Whether the sign alone compares a block's operands rightly: two numbers, or two words as somebody typed them. */
export function areComparable(generator: Generator, block: Block): boolean {
  const names = ['NUM1', 'NUM2'];
  const areTyped = names.every((name) => numberTypes.includes(valueIn(block, name)?.type ?? ''));
  const kinds = new Set(names.map((name) => kindIn(generator, block, name) ?? 'number'));
  return kinds.size === 1 && (areTyped || kinds.has('number'));
}

const counts = ['operator_length', 'data_lengthoflist', 'data_lengthof2dlistdimension'];

/** Whether a value cannot have a fraction, whatever happens while the program runs. */
export const isSurelyWhole = (block: Block): boolean =>
  numberTypes.includes(block.type)
    ? Number.isInteger(typedNumber(block, fieldOf(block, 'NUM')))
    : counts.includes(commonTypeOf(block.type));

/** Whether a reporter reads what may hold words, for a socket that takes nothing but numbers. */
export const mustBecomeNumber = (generator: Generator, reporter: Block): boolean =>
  isInNumberSocket(reporter) && holdsText(generator, reporter.workspace, holderReadBy(reporter) ?? '');
