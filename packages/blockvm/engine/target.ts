import { log } from '../util/log';
import { StringUtil } from '../util/string-util';
import { uid } from '../util/uid';
import { Blocks } from './blocks';
import type { Runtime } from './runtime';
import type { FieldRecord } from './types';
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
  variables = new Map<string, Variable>();
  readonly comments = new Map<string, Comment>();
  /** What each hat with a condition saw last, by block id. */
  protected edgeActivatedHatValues = new Map<string, boolean>();
  /** False for a clone. */
  isOriginal = true;
  /** What block packages keep for this target, each under a key of its own. */
  private readonly customState = new Map<string, unknown>();

  constructor(
    readonly runtime: Runtime | undefined,
    readonly isStage = true,
    blocks?: Blocks,
  ) {
    this.blocks = blocks ?? new Blocks(runtime);
  }

  getName(): string {
    return this.id;
  }

  // What the runtime tells every target. One without a place on a stage has nothing to do.

  onProjectStart(): void {}

  onStopAll(): void {}

  dispose(): void {}

  getCustomState<State>(key: string): State | undefined {
    return this.customState.get(key) as State | undefined;
  }

  setCustomState<State>(key: string, state: State): State {
    this.customState.set(key, state);
    return state;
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

  /** The target's own blocks follow; those of all targets, when it is the stage. */
  renameVariable(id: string, name: string): void {
    const variable = this.variables.get(id);
    if (!variable) return;
    variable.name = name;
    const readers = this.isStage ? [this, ...(this.runtime?.targets ?? [])] : [this];
    for (const { blocks } of readers) blocks.updateBlocksAfterVarRename(id, name);
  }

  /** A list gets items of its own; the rows of a table stay those of the source. */
  duplicateVariable(id: string, keepOriginalId = false): Variable | null {
    const source = this.variables.get(id);
    if (!source) return null;
    const copy = new Variable(keepOriginalId ? id : undefined, source.name, source.type);
    copy.value = Array.isArray(source.value) ? [...source.value] : source.value;
    return copy;
  }

  /** For a clone the ids stay. For a copy with blocks of its own they are new, and these blocks are led to them. */
  duplicateVariables(blocks?: Blocks): Map<string, Variable> {
    const references = blocks?.getAllVariableAndListReferences();
    const copies = new Map<string, Variable>();
    for (const id of this.variables.keys()) {
      const copy = this.duplicateVariable(id, !blocks) as Variable;
      copies.set(copy.id, copy);
      if (references) this.mergeVariables(id, copy.id, references.get(id) ?? []);
    }
    blocks?.resetCache();
    return copies;
  }

  /** Leads the fields that name one variable to another. */
  mergeVariables(id: string, intoId: string, references?: readonly FieldRecord[], newName?: string): void {
    for (const field of references ?? this.blocks.getAllVariableAndListReferences().get(id) ?? []) {
      field.id = intoId;
      if (newName) field.value = newName;
    }
    this.blocks.resetCache();
  }

  /** For blocks that go to another sprite: they get its variable of the same name, which is made where there is none. */
  shareLocalVariableToSprite(id: string, sprite: Target, references: readonly FieldRecord[]): void {
    if (!this.runtime || this.isStage) return;
    const own = this.variables.get(id);
    if (own) this.mergeVariables(id, sprite.lookupOrCreate(uid(), own.name, own.type).id, references);
    else log.warn("Tried to call 'shareLocalVariableToSprite' with a non-local variable.");
  }

  /** Gives a sprite's variable the sprite's name in front, where the stage has one like it. Answers the new name. */
  renameConflictingVariable(id: string, name: string, type: VariableType): string | null {
    if (!this.shared?.lookupVariableByNameAndType(name, type)) return null;
    const free = StringUtil.unusedName(
      `${this.getName()}: ${name}`,
      this.getAllVariableNamesInScopeByType(type),
    );
    this.renameVariable(id, free);
    return free;
  }

  /** For a sprite that joins a project: none of its variables may hide one of the stage. */
  fixUpVariableReferences(): void {
    for (const { id, name, type } of this.variables.values()) this.renameConflictingVariable(id, name, type);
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
