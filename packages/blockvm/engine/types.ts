import type { BlockUtility } from './block-utility';

/** What is plugged into a slot of a block: ids of blocks of the same program. */
export interface InputRecord {
  name: string;
  block: string | null;
  /** The block that stands in the slot by default, where it is kept apart from what covers it. */
  shadow: string | null;
}

export interface FieldRecord {
  name: string;
  value: unknown;
  /** Fields that name a variable, a list or a message carry its id. */
  id?: string;
}

export interface MutationRecord {
  tagName: string;
  children: MutationRecord[];
  /** What names a My Block: its words, and %-signs for its inputs. */
  proccode?: string;
  warp?: boolean;
  /** JSON texts of lists, all in the order of the inputs. */
  argumentids?: string;
  argumentnames?: string;
  argumentdefaults?: string;
  [attribute: string]: unknown;
}

export interface BlockRecord {
  id: string;
  opcode: string;
  next: string | null;
  parent: string | null;
  inputs: Record<string, InputRecord>;
  fields: Record<string, FieldRecord>;
  mutation: MutationRecord | null;
  topLevel: boolean;
  /** Id of the comment that is pinned to the block. */
  comment?: string;
}

/** Values of a block's fields and value inputs by name. An empty slot has no entry. */
export type BlockArgs = Readonly<Record<string, unknown>>;

/** The value of a field that names a variable, a list or a message. */
export interface VariableRef {
  id: string;
  name: string;
}

/**
 * What a block does. It answers nothing, a value, or a promise of either, which holds its script until it settles. Both
 * arguments belong to the running block only until the first wait: read what you need from them before.
 */
export type Primitive = (args: BlockArgs, util: BlockUtility) => unknown;

export interface HatInfo {
  /** The hat has a condition of its own: its script starts when that becomes true. */
  edgeActivated?: boolean;
  /** Starting the hat again while its script runs begins the script anew; otherwise the running script goes on. */
  restartExistingThreads?: boolean;
}

/** A reporter whose value can be watched. */
export interface MonitoredInfo {
  /** Each sprite has a value of its own. */
  isSpriteSpecific?: boolean;
  getId(targetId: string, fields: Record<string, FieldRecord>): string;
}

/** A family of blocks that the machine itself can run. */
export interface BlockPackage {
  getPrimitives(): Record<string, Primitive>;
  getHats?(): Record<string, HatInfo>;
  getMonitored?(): Record<string, MonitoredInfo>;
}
