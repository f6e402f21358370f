import {
  type BlockRecord,
  BROADCAST_MESSAGE_TYPE,
  type FieldRecord,
  type InputRecord,
  LIST_TYPE,
  type MutationRecord,
  type Runtime,
  SCALAR_TYPE,
  Target,
  Variable,
} from '@pelmora/blockvm';
import { TypedNumber } from '../BlockEditor/Extensions/utils/printing';
import { numberTypes, typedNumber } from '../BlockEditor/Generators/literals';
import type { Block } from '../BlockEditor/Generators/rows';
import type { LiveLine } from './liveLine';
import { blockToOpcode } from './opcodes';

/** What the conversion reads of the block editor's workspace. */
export interface ProgramWorkspace {
  getAllBlocks(ordered?: boolean): ProgramBlock[];
  getVariableMap(): { getAllVariables(): ProgramVariable[] };
}

export interface ProgramBlock extends Pick<Block, 'type' | 'outputConnection'> {
  id: string;
  inputList: readonly ProgramInput[];
  whatCounts(): ProgramBlock | undefined;
  getNextBlock(): ProgramBlock | null;
  getParent(): ProgramBlock | null;
  mutationToDom?: (...args: never[]) => Element | null;
}

export interface ProgramInput {
  name: string;
  fieldRow: readonly ProgramField[];
  connection: { targetBlock(): ProgramBlock | null } | null;
}

export interface ProgramField {
  name?: string;
  getValue(): unknown;
  /** Only fields that name a variable, a list or a message have this. */
  getVariable?: () => ProgramVariable | null;
}

export interface ProgramVariable {
  getId(): string;
  getName(): string;
  getType(): string;
  /** Items of a list, or rows of a table. */
  arrayLength?: number;
  /** Columns of a table. */
  arrayWidth?: number;
}

/** A served amount. Nobody can enter a negative time. */
const SERVED = -1;

/** Seconds after which the program's timer hats start, one entry for each hat. */
let whenTimerAmounts: number[] = [];

export const getWhenTimerAmounts = (): readonly number[] => whenTimerAmounts;

/** Marks an amount as served in this run; -1 forgets them all. */
export function setWhenTimerAmounts(index: number): void {
  if (index === -1) whenTimerAmounts = [];
  else if (index in whenTimerAmounts) whenTimerAmounts[index] = SERVED;
  else throw new Error('whenTimerAmounts index is invalid');
}

/** A statement that is switched off is passed over, with what is plugged into it. */
function firstThatCounts(block: ProgramBlock | null | undefined): ProgramBlock | null {
  for (let found = block; found; found = found.getNextBlock()) {
    const counting = found.whatCounts();
    if (counting) return counting;
  }
  return null;
}

export function convertInputs(block: ProgramBlock): Record<string, InputRecord> {
  const inputs: Record<string, InputRecord> = {};
  for (const { name, connection } of block.inputList) {
    // Rows of words have no connection, also when they have a name.
    if (!name || !connection) continue;
    const plugged = firstThatCounts(connection.targetBlock());
    const id = plugged?.id ?? null;
    inputs[name] = { name, block: id, shadow: plugged?.type === 'event_broadcast_menu' ? id : null };
  }
  return inputs;
}

/** With `printsAsTyped`, a number remembers its letters. */
function convertValue(block: ProgramBlock, field: ProgramField, printsAsTyped?: boolean): unknown {
  const value = field.getValue();
  const number = numberTypes.includes(block.type) ? typedNumber(block, String(value)) : undefined;
  if (number === undefined) return value;
  return printsAsTyped ? new TypedNumber(number, String(value)) : number;
}

function convertFields(block: ProgramBlock, printsAsTyped?: boolean): Record<string, FieldRecord> {
  const fields: Record<string, FieldRecord> = {};
  for (const field of block.inputList.flatMap(({ fieldRow }) => fieldRow)) {
    const { name } = field;
    if (!name) continue;
    const variable = field.getVariable?.();
    fields[name] = variable
      ? { name, id: variable.getId(), value: variable.getName() }
      : { name, value: convertValue(block, field, printsAsTyped) };
  }
  return fields;
}

export function convertMutation(block: ProgramBlock): MutationRecord | null {
  const element = block.mutationToDom?.();
  if (!element) return null;
  const attribute = (name: string) => element.getAttribute(name) ?? undefined;
  return {
    tagName: 'mutation',
    children: [],
    proccode: attribute('proccode'),
    warp: attribute('warp') === 'true',
    argumentids: attribute('argumentids'),
    argumentdefaults: attribute('argumentdefaults'),
    argumentnames: attribute('argumentnames'),
  };
}

const timerHat = /^[^_]+_(events|logic)_when_timer$/;

/** The typed-in time of a timer hat. It becomes a field, by which the hats of one time are started together. */
function timerAmount(block: ProgramBlock): number | undefined {
  const input = block.inputList
    .find(({ name }) => name === 'AMOUNT')
    ?.connection?.targetBlock()
    ?.whatCounts();
  const amount = Object.values(input ? convertFields(input) : {})[0]?.value;
  return amount === undefined || !(Number(amount) >= 0) ? undefined : Number(amount);
}

function convertBlock(block: ProgramBlock, extensionId: string, printsAsTyped?: boolean): BlockRecord {
  const parent = block.getParent();
  const record: BlockRecord = {
    id: block.id,
    opcode: blockToOpcode(block.type, extensionId),
    next: firstThatCounts(block.getNextBlock())?.id ?? null,
    parent: parent?.id ?? null,
    inputs: convertInputs(block),
    fields: convertFields(block, printsAsTyped),
    mutation: convertMutation(block),
    topLevel: parent === null,
  };
  const { fields } = record;
  if (record.opcode === 'control_stop') fields.STOP_OPTION ??= { name: 'STOP_OPTION', value: 'all' };
  const amount = timerHat.test(block.type) ? timerAmount(block) : undefined;
  if (amount !== undefined) {
    whenTimerAmounts.push(amount);
    fields.AMOUNT = { name: 'AMOUNT', value: amount };
  }
  return record;
}

const zeros = (count = 0): number[] => Array(count).fill(0);

/** Types of variables as projects store them. Numbers and texts share one kind. */
function convertVariable(variable: ProgramVariable): Variable {
  const { arrayLength, arrayWidth } = variable;
  const make = (type: Variable['type'], value?: unknown): Variable => {
    const made = new Variable(variable.getId(), variable.getName(), type);
    if (value !== undefined) made.value = value;
    return made;
  };
  switch (variable.getType()) {
    case 'list':
      return make(LIST_TYPE, zeros(arrayLength));
    case 'array2d':
      return make(
        LIST_TYPE,
        zeros(arrayLength).map(() => zeros(arrayWidth)),
      );
    case 'boolean':
      return make(SCALAR_TYPE, 'false');
    case 'broadcast':
      return make(BROADCAST_MESSAGE_TYPE);
    default:
      return make(SCALAR_TYPE);
  }
}

/** Makes the workspace's program one target of the block machine. Also renews the times of its timer hats. */
export function convertToVM(
  workspace: ProgramWorkspace,
  runtime: Runtime,
  { extensionId, printsAsTyped }: Pick<LiveLine, 'extensionId' | 'printsAsTyped'>,
): Target {
  setWhenTimerAmounts(-1);
  const target = new Target(runtime);
  for (const variable of workspace.getVariableMap().getAllVariables()) {
    const converted = convertVariable(variable);
    target.variables.set(converted.id, converted);
  }
  const blocks = workspace.getAllBlocks(true).flatMap((block) => block.whatCounts() ?? []);
  for (const block of blocks) target.blocks.createBlock(convertBlock(block, extensionId, printsAsTyped));
  return target;
}
