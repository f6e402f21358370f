import type { Runtime } from './engine/runtime';
import { Target } from './engine/target';
import type { BlockRecord, FieldRecord, MutationRecord } from './engine/types';

/** What stands in a slot: a typed-in value, a reporter, or the blocks of a branch. */
type Slot = number | string | BlockNode | readonly BlockNode[];

export interface BlockNode {
  opcode: string;
  slots: Record<string, Slot>;
  fields: Record<string, unknown>;
  mutation?: MutationRecord;
}

/** A field that names a variable, a list or a message is given as `{ id }`; its name is the same. */
export const block = (
  opcode: string,
  slots: Record<string, Slot> = {},
  fields: Record<string, unknown> = {},
  mutation?: MutationRecord,
): BlockNode => ({ opcode, slots, fields, mutation });

const fieldRecord = (name: string, value: unknown): FieldRecord => {
  const id = (value as { id?: string } | null)?.id;
  return id === undefined ? { name, value } : { name, value: id, id };
};

/** Writes programs down in code, for tests and measurements. Each list of blocks is a script with its hat first. */
export function buildProgram(runtime: Runtime, ...scripts: (readonly BlockNode[])[]): Target {
  const target = new Target(runtime);
  let count = 0;

  function addStack(nodes: readonly BlockNode[], parent: string | null): string | null {
    const ids = nodes.map(({ opcode }) => {
      count += 1;
      return `${opcode}#${count}`;
    });
    nodes.forEach((node, i) => {
      const id = ids[i] as string;
      const record: BlockRecord = {
        id,
        opcode: node.opcode,
        next: ids[i + 1] ?? null,
        parent: ids[i - 1] ?? parent,
        topLevel: i === 0 && parent === null,
        inputs: {},
        fields: Object.fromEntries(
          Object.entries(node.fields).map(([name, value]) => [name, fieldRecord(name, value)]),
        ),
        mutation: node.mutation ?? null,
      };
      for (const [name, slot] of Object.entries(node.slots)) {
        const content = typeof slot === 'object' ? slot : block('literal', {}, { VALUE: slot });
        const first = addStack(Array.isArray(content) ? content : [content as BlockNode], id);
        record.inputs[name] = { name, block: first, shadow: null };
      }
      target.blocks.createBlock(record);
    });
    return ids[0] ?? null;
  }

  for (const script of scripts) addStack(script, null);
  return target;
}
