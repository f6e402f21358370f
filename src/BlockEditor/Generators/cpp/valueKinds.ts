/**
 * In blocks a variable holds a number or words, whichever it is given; C++ must know beforehand. So a variable, list or
 * argument that is given words anywhere in the program holds words, and values are converted where the kinds meet.
 */
import { inputsOf, type SignedBlock } from '@pelmora/blockeditor-component';
import { BlockEditor, type Blockly } from '../../BlockEditorAccess';
import { commonTypeOf } from '../../Blocks/aliases';
import { remainders, variableGetters } from '../common';
import { isInNumberSocket, numberTypes, typedNumber } from '../literals';
import { inputBehind, prototypeOf } from '../myBlocks';
import { perPass } from '../perPass';
import { type Block, fieldOf, input } from '../rows';

const { CPP } = BlockEditor;

export type ValueKind = 'number' | 'text' | 'letter' | 'boolean' | 'color';

/** What can hold a value: a variable or list by its id, or the argument of a My Block. */
type Holder = string;

export const argumentHolder = (prototype: SignedBlock, inputId: string): Holder =>
  `${prototype.id} ${inputId}`;

const readers: Record<string, string> = {
  ...Object.fromEntries(variableGetters.map((type) => [type, 'VARIABLE'])),
  data_itemoflist: 'LIST',
  data_itemof2dlist: 'ARRAY',
};

function holderReadBy(block: Block): Holder | undefined {
  const fieldName = readers[commonTypeOf(block.type)];
  if (fieldName) return fieldOf(block, fieldName);
  const found = block.type === 'argument_reporter_string_number' ? inputBehind(block) : undefined;
  return found && argumentHolder(found[0], found[1].id);
}

const inner = ({ inputList }: Block, beginning: string): Block[] =>
  inputList
    .map(({ name, connection }) => (name.startsWith(beginning) ? connection?.targetBlock() : null))
    .filter((block) => !!block);

/** The holders that a block fills, each with a block whose value it gets. */
function givenBy(block: Block): [Holder, Block][] {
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
      const prototype = prototypeOf(block, CPP);
      if (!prototype) return [];
      return inputsOf(prototype.signature).flatMap(({ id, kind }): [Holder, Block][] => {
        const value = kind === 'n' && block.getInputTargetBlock(id);
        return value ? [[argumentHolder(prototype, id), value]] : [];
      });
    }
    default:
      return [];
  }
}

const declaredKinds: Record<string, ValueKind> = { String: 'text', Boolean: 'boolean', ColorName: 'color' };

function kindAmong(block: Block, textHolders: ReadonlySet<Holder>): ValueKind {
  if (isInNumberSocket(block)) return 'number';
  if (numberTypes.includes(block.type)) return typedNumber(block) === undefined ? 'text' : 'number';
  const holder = holderReadBy(block);
  if (holder) return textHolders.has(holder) ? 'text' : 'number';
  const type = commonTypeOf(block.type);
  if (type === 'operator_find') return 'letter';
  if (type === 'operator_convert') return fieldOf(block, 'TYPE') === 'TEXT' ? 'text' : 'number';
  return declaredKinds[block.outputConnection?.getCheck()?.[0] ?? ''] ?? 'number';
}

/** Words travel from holder to holder: the search goes on until it finds no more. Loose stacks are not in the program. */
const textHoldersOf = perPass((workspace: Blockly.Workspace) => {
  const given: [Holder, Block][] = [];
  const blocks = workspace.getTopBlocks(false).filter((top) => top.isHatBlock());
  for (const block of blocks) {
    for (const child of block.getChildren(false)) if (!child.outputConnection) blocks.push(child);
    if (block.isEnabled()) given.push(...givenBy(block));
  }
  const found = new Set<Holder>();
  for (let before = -1; found.size > before; ) {
    before = found.size;
    for (const [holder, value] of given) if (kindAmong(value, found) !== 'number') found.add(holder);
  }
  return found;
});

export const holdsText = (workspace: Blockly.Workspace, holder: Holder): boolean =>
  textHoldersOf(CPP, workspace).has(holder);

export const kindOf = (block: Block): ValueKind => kindAmong(block, textHoldersOf(CPP, block.workspace));

/** The kind of what is in an input; nothing when it is empty. */
export function kindIn(block: Block, name: string): ValueKind | undefined {
  const value = block.getInputTargetBlock(name);
  return value?.isEnabled() ? kindOf(value) : undefined;
}

export const isCalculation = (block: Block | null): boolean =>
  !!block && commonTypeOf(block.type) === 'operator_math';

/** Numbers that are typed into a calculation are written with a point. */
export const hasDoubleOperand = (calculation: Block): boolean =>
  inner(calculation, 'NUM').some(
    (value) => value.isEnabled() && (numberTypes.includes(value.type) || isDouble(value)),
  );

const doubleOperators = ['mibo_operator_round', 'operator_function_atan2', ...remainders];

/** Whether a number's code is sure to be a `double`. A device may answer either that or a whole number. */
export function isDouble(block: Block): boolean {
  if (isCalculation(block)) return fieldOf(block, 'MATH') === '/' || hasDoubleOperand(block);
  const type = commonTypeOf(block.type);
  if (type === 'operator_function') return fieldOf(block, 'OPERATOR') !== 'negate';
  return doubleOperators.includes(type) || !!holderReadBy(block);
}

const textForms: Record<Exclude<ValueKind, 'text'>, (code: string) => string> = {
  number: (code) => `convertString(${code})`,
  letter: (code) => `std::string(1, ${code}).c_str()`,
  boolean: (code) => `${code} ? "TRUE" : "FALSE"`,
  color: (code) => `convertColorToString(${code})`,
};

/** An input's value as a `const char*`, which lasts to the end of the statement. */
export function asText(block: Block, name: string, whenEmpty = '""'): string {
  const kind = kindIn(block, name) ?? 'text';
  if (kind === 'text') return input('NONE', whenEmpty)(block, name, CPP);
  return textForms[kind](input(kind === 'boolean' ? 'RELATIONAL' : 'NONE')(block, name, CPP));
}

export function asNumber(block: Block, name: string, whenEmpty = '0'): string {
  const kind = kindIn(block, name) ?? 'number';
  return kind === 'number' ? input('NONE', whenEmpty)(block, name, CPP) : `atof(${asText(block, name)})`;
}

/** An input's value as the holder takes it. */
export const valueFor = (holder: Holder, block: Block, name: string, whenEmpty = '0'): string =>
  holdsText(block.workspace, holder)
    ? asText(block, name, `"${whenEmpty}"`)
    : asNumber(block, name, whenEmpty);

/** A reporter's value, where `place` is the C++ variable or list item that it reads. */
export function readFrom(place: string, reporter: Block): [code: string, order: number] {
  if (!holdsText(reporter.workspace, holderReadBy(reporter) ?? '')) return [place, CPP.ORDER_ATOMIC];
  const text = `${place}.c_str()`;
  return [isInNumberSocket(reporter) ? `atof(${text})` : text, CPP.ORDER_FUNCTION_CALL];
}
