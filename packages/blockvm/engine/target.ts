import { log } from '../util/log';
import { uid } from '../util/uid';
import { Blocks } from './blocks';
import type { Runtime } from './runtime';
import { BROADCAST_MESSAGE_TYPE, LIST_TYPE, SCALAR_TYPE, Variable, type VariableType } from './variable';

export interface Comment {
  id: string;
  text: string;
  x: number;
  y: number;
  width: number;
  height: number;
  minimized: boolean;
  blockId?: string;
}

const sameName = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();

/** Owns a program's blocks and variables. A whole project is one target, the stage. */
export class Target {
  readonly id = uid();
  readonly blocks: Blocks;
  /** Plain variables, lists and messages by id, in the order in which they were made. */
  readonly variables = new Map<string, Variable>();
  readonly comments = new Map<string, Comment>();
  /** What each hat with a condition saw last, by block id. */
  private readonly edgeActivatedHatValues = new Map<string, boolean>();

  constructor(
    readonly runtime: Runtime | undefined,
    readonly isStage = true,
    blocks?: Blocks,
  ) {
    this.blocks = blocks ?? new Blocks(runtime);
  }

  /** The stage's variables serve every target; the stage itself has nothing to fall back on. */
  private get shared(): Target | undefined {
    return this.isStage ? undefined : this.runtime?.getTargetForStage();
  }

  lookupVariableById(id: string): Variable | undefined {
    return this.variables.get(id) ?? this.shared?.variables.get(id);
  }

  lookupVariableByNameAndType(
    name: string,
    type: VariableType = SCALAR_TYPE,
    skipStage = false,
  ): Variable | null {
    for (const variable of this.variables.values()) {
      if (variable.name === name && variable.type === type) return variable;
    }
    return (skipStage ? undefined : this.shared)?.lookupVariableByNameAndType(name, type) ?? null;
  }

  lookupOrCreateVariable(id: string, name: string): Variable {
    return this.lookupOrCreate(id, name, SCALAR_TYPE);
  }

  lookupOrCreateList(id: string, name: string): Variable {
    return this.lookupOrCreate(id, name, LIST_TYPE);
  }

  private lookupOrCreate(id: string, name: string, type: VariableType): Variable {
    const known = this.lookupVariableById(id) ?? this.lookupVariableByNameAndType(name, type);
    if (known) return known;
    const made = new Variable(id, name, type);
    this.variables.set(made.id, made);
    return made;
  }

  lookupBroadcastMsg(id: string | undefined, name: string | undefined): Variable | undefined {
    if (!id && !name) {
      log.error('Cannot find broadcast message if neither id nor name are provided.');
      return undefined;
    }
    const message = id ? this.lookupVariableById(id) : this.lookupBroadcastByInputValue(name as string);
    if (message && name && !sameName(message.name, name)) {
      log.error(`The message with id ${id} is called ${message.name}, not ${name}.`);
    }
    if (message && message.type !== BROADCAST_MESSAGE_TYPE) log.error(`${message.name} is no message.`);
    return message;
  }

  lookupBroadcastByInputValue(name: string): Variable | undefined {
    for (const variable of this.variables.values()) {
      if (variable.type === BROADCAST_MESSAGE_TYPE && sameName(variable.name, name)) return variable;
    }
    return undefined;
  }

  /** Does nothing when the target has a variable of that id already. */
  createVariable(id: string, name: string, type: VariableType): void {
    if (!this.variables.has(id)) this.variables.set(id, new Variable(id, name, type));
  }

  deleteVariable(id: string): void {
    this.variables.delete(id);
  }

  getAllVariableNamesInScopeByType(type: VariableType = SCALAR_TYPE, skipStage = false): string[] {
    const own = [...this.variables.values()].filter((each) => each.type === type).map((each) => each.name);
    const shared = (skipStage ? undefined : this.shared)?.getAllVariableNamesInScopeByType(type) ?? [];
    return [...own, ...shared];
  }

  /** A comment whose block is gone is kept all the same: somebody wrote it. */
  createComment({ blockId, ...comment }: Comment): void {
    if (this.comments.has(comment.id)) return;
    this.comments.set(comment.id, blockId ? { ...comment, blockId } : comment);
    if (!blockId) return;
    const block = this.blocks.getBlock(blockId);
    if (block) block.comment = comment.id;
    else log.warn(`Could not find block with id ${blockId} associated with commentId: ${comment.id}`);
  }

  /** Notes what a hat's condition gives now. Answers what it gave before; undefined in its first look of a run. */
  updateEdgeActivatedValue(blockId: string, value: boolean): boolean | undefined {
    const before = this.edgeActivatedHatValues.get(blockId);
    this.edgeActivatedHatValues.set(blockId, value);
    return before;
  }

  clearEdgeActivatedValues(): void {
    this.edgeActivatedHatValues.clear();
  }
}
