import type { BlockRecord } from '../engine/types';
import { uid } from './uid';

/** Gives copied blocks ids of their own. What led out of the copied set leads nowhere. */
export function newBlockIds(blocks: readonly BlockRecord[]): void {
  const fresh = new Map(blocks.map(({ id }) => [id, uid()]));
  const renamed = (id: string | null): string | null => (id === null ? null : (fresh.get(id) ?? null));
  for (const block of blocks) {
    block.id = fresh.get(block.id) as string;
    block.parent = renamed(block.parent);
    block.next = renamed(block.next);
    for (const input of Object.values(block.inputs)) {
      input.block = renamed(input.block);
      input.shadow = renamed(input.shadow);
    }
  }
}
