import { log } from '../util/log';
import type { Blocks } from './blocks';
import type { Runtime } from './runtime';
import type { BlockRecord, FieldRecord, Primitive, VariableRef } from './types';

/** One call of a primitive. */
export interface Operation {
  readonly opcode: string;
  readonly run: Primitive;
  /** Fields and typed-in values, which never change, and room for what the reporters in the other slots answer. */
  readonly args: Record<string, unknown>;
  /** Slots that take what earlier operations answered, by their position in the list. */
  readonly inputs: readonly { readonly name: string; readonly from: number }[];
}

/** A block with everything that is plugged into it: the innermost reporters first, the block itself last. */
export interface CompiledBlock {
  readonly operations: readonly Operation[];
  readonly next: string | null;
  /** People see the block run, and a single step ends before it. */
  readonly isHighlightable: boolean;
  /** A hat with a condition: its script goes on only when that has become true. */
  readonly isEdgeActivatedHat: boolean;
}

const fieldValue = ({ id, value }: FieldRecord): unknown =>
  id === undefined ? value : ({ id, name: String(value) } satisfies VariableRef);

/** What somebody typed or chose in a slot: a block of one field that nothing needs to run. */
function literalOf(block: BlockRecord, runtime: Runtime): { value: unknown } | undefined {
  const fields = Object.values(block.fields);
  return fields.length === 1 && !runtime.getPrimitive(block.opcode)
    ? { value: fieldValue(fields[0] as FieldRecord) }
    : undefined;
}

/** Conditions of an if / else-if / else block: it has an input for each, also while that is empty. */
function countBranches(block: BlockRecord): number {
  let count = 0;
  while (block.inputs[`CONDITION${count + 1}`]) count += 1;
  return count;
}

export function compileBlock(block: BlockRecord, blocks: Blocks, runtime: Runtime): CompiledBlock {
  const operations: Operation[] = [];

  /** Answers the position of the block's own operation; nothing when the block does nothing. */
  function add(each: BlockRecord): number | undefined {
    const run = runtime.getPrimitive(each.opcode);
    if (!run) {
      if (!runtime.getIsHat(each.opcode)) log.warn('Nothing runs this block:', each.opcode);
      return undefined;
    }
    const args: Record<string, unknown> = {};
    const inputs: { name: string; from: number }[] = [];
    for (const field of Object.values(each.fields)) args[field.name] = fieldValue(field);
    for (const { name, block: plugged, shadow } of Object.values(blocks.getInputs(each) ?? {})) {
      const source = blocks.getBlock(plugged ?? shadow ?? '');
      if (!source) continue;
      const literal = literalOf(source, runtime);
      const from = literal ? undefined : add(source);
      if (literal) args[name] = literal.value;
      else if (from !== undefined) inputs.push({ name, from });
    }
    if (each.inputs.CONDITION1) args.branchCount = countBranches(each);
    if (each.mutation) args.mutation = each.mutation;
    return operations.push({ opcode: each.opcode, run, args, inputs }) - 1;
  }

  add(block);
  return {
    operations,
    next: block.next,
    isHighlightable: runtime.isHighlightable(block.opcode),
    isEdgeActivatedHat: runtime.getIsEdgeActivatedHat(block.opcode),
  };
}
