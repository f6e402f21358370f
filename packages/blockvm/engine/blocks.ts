import { newBlockIds } from '../util/new-block-ids';
import { BRANCH_INPUT_PREFIX, branchInputName } from './branches';
import { type CompiledBlock, compileBlock } from './compile';
import { mutationToXML } from './mutation';
import type { Runtime } from './runtime';
import type { BlockRecord, FieldRecord, InputRecord, MutationRecord } from './types';

/** Names, ids and default values of a My Block's inputs, in one order. */
export type ProcedureParams = [names: string[], ids: string[], defaults: unknown[]];

export type AssetKind = 'costume' | 'sound' | 'backdrop' | 'sprite';

const assetFields: Record<AssetKind, string[]> = {
  costume: ['COSTUME'],
  sound: ['SOUND_MENU'],
  backdrop: ['BACKDROP'],
  sprite: ['TOWARDS', 'TO', 'OBJECT', 'VIDEOONMENU2', 'DISTANCETOMENU', 'TOUCHINGOBJECTMENU', 'CLONE_OPTION'],
};

const SPRITE_CLICKED = 'event_whenthisspriteclicked';
const STAGE_CLICKED = 'event_whenstageclicked';

const variableField = ({ fields }: BlockRecord): FieldRecord | undefined =>
  fields.VARIABLE ?? fields.LIST ?? fields.ARRAY;

/** A program's blocks by id. What is asked for at every step is worked out once and kept until a block is added. */
export class Blocks {
  private readonly blocks = new Map<string, BlockRecord>();
  private readonly scripts: string[] = [];
  private readonly cache = {
    compiled: new Map<string, CompiledBlock>(),
    inputs: new Map<string, Record<string, InputRecord>>(),
    scriptsByOpcode: new Map<string, BlockRecord[]>(),
    procedureDefinitions: new Map<string, string | undefined>(),
    procedureParamNames: new Map<string, ProcedureParams | undefined>(),
  };

  constructor(private readonly runtime?: Runtime) {}

  getBlock(id: string): BlockRecord | undefined {
    return this.blocks.get(id);
  }

  /** Ids of the blocks that begin a script, in the order in which they were added. */
  getScripts(): readonly string[] {
    return this.scripts;
  }

  getOpcode(block: BlockRecord | undefined): string | undefined {
    return block?.opcode;
  }

  hasOpcodeLike(pattern: RegExp): boolean {
    return [...this.blocks.values()].some(({ opcode }) => pattern.test(opcode));
  }

  getNextBlock(id: string): string | null {
    return this.blocks.get(id)?.next ?? null;
  }

  /** The first block of a branch. Branches count from 1. */
  getBranch(id: string, branchNumber?: number): string | null {
    const block = this.blocks.get(id);
    if (!block) return null;
    return block.inputs[branchInputName(block.opcode, branchNumber)]?.block ?? null;
  }

  /** The inputs that take a value. */
  getInputs(block: BlockRecord | undefined): Record<string, InputRecord> | undefined {
    if (!block) return undefined;
    const known = this.cache.inputs.get(block.id);
    if (known) return known;
    const inputs = Object.fromEntries(
      Object.entries(block.inputs).filter(([name]) => !name.startsWith(BRANCH_INPUT_PREFIX)),
    );
    this.cache.inputs.set(block.id, inputs);
    return inputs;
  }

  /** The block as the sequencer runs it. */
  getCompiled(id: string): CompiledBlock | undefined {
    const known = this.cache.compiled.get(id);
    if (known) return known;
    const block = this.blocks.get(id);
    if (!block || !this.runtime) return undefined;
    const compiled = compileBlock(block, this, this.runtime);
    this.cache.compiled.set(id, compiled);
    return compiled;
  }

  getScriptsByOpcode(opcode: string): readonly BlockRecord[] {
    let found = this.cache.scriptsByOpcode.get(opcode);
    if (!found) {
      found = this.scripts
        .map((id) => this.blocks.get(id))
        .filter((block): block is BlockRecord => block?.opcode === opcode);
      this.cache.scriptsByOpcode.set(opcode, found);
    }
    return found;
  }

  /** Id of the hat that defines a My Block. */
  getProcedureDefinition(proccode: string): string | undefined {
    const { procedureDefinitions } = this.cache;
    if (!procedureDefinitions.has(proccode)) {
      const prototype = this.findPrototype(proccode);
      const definition = [...this.blocks.values()].find(
        (block) =>
          block.opcode === 'procedures_definition' &&
          Object.values(block.inputs).some(
            (input) => prototype !== undefined && input.block === prototype.id,
          ),
      );
      procedureDefinitions.set(proccode, definition?.id);
    }
    return procedureDefinitions.get(proccode);
  }

  getProcedureParamNamesIdsAndDefaults(proccode: string): ProcedureParams | undefined {
    const { procedureParamNames } = this.cache;
    if (!procedureParamNames.has(proccode)) {
      const mutation = this.findPrototype(proccode)?.mutation;
      const list = (text: string | undefined): unknown[] => (text ? JSON.parse(text) : []);
      procedureParamNames.set(
        proccode,
        mutation
          ? [
              list(mutation.argumentnames).map(String),
              list(mutation.argumentids).map(String),
              list(mutation.argumentdefaults),
            ]
          : undefined,
      );
    }
    return procedureParamNames.get(proccode);
  }

  private findPrototype(proccode: string): BlockRecord | undefined {
    for (const block of this.blocks.values()) {
      if (block.opcode === 'procedures_prototype' && block.mutation?.proccode === proccode) return block;
    }
    return undefined;
  }

  /** Adds a block. One that is there already stays as it is. */
  createBlock(block: BlockRecord): void {
    if (this.blocks.has(block.id)) return;
    this.blocks.set(block.id, block);
    if (block.topLevel) this.scripts.push(block.id);
    this.resetCache();
    this.emitProjectChanged();
  }

  resetCache(): void {
    for (const cache of Object.values(this.cache)) cache.clear();
  }

  emitProjectChanged(): void {
    this.runtime?.emitProjectChanged();
  }

  mutationToXML(mutation: MutationRecord): string {
    return mutationToXML(mutation);
  }

  /** The fields that name each variable or list, by its id. */
  getAllVariableAndListReferences(): Map<string, FieldRecord[]> {
    const references = new Map<string, FieldRecord[]>();
    for (const block of this.blocks.values()) {
      const field = variableField(block);
      if (field?.id !== undefined) references.set(field.id, [...(references.get(field.id) ?? []), field]);
    }
    return references;
  }

  updateBlocksAfterVarRename(variableId: string, newName: string): void {
    for (const field of this.getAllVariableAndListReferences().get(variableId) ?? []) field.value = newName;
  }

  /** Blocks follow a costume, sound, backdrop or sprite to its new name. */
  updateAssetName(oldName: string, newName: string, kind: AssetKind): void {
    for (const { fields } of this.blocks.values()) {
      const field = assetFields[kind].map((name) => fields[name]).find(Boolean);
      if (field?.value === oldName) field.value = newName;
    }
    this.resetCache();
  }

  /** Scripts that have gone from a sprite to the stage, or back, wait for a click on their new owner. */
  updateTargetSpecificBlocks(isStage: boolean): void {
    const [from, to] = isStage ? [SPRITE_CLICKED, STAGE_CLICKED] : [STAGE_CLICKED, SPRITE_CLICKED];
    for (const block of this.blocks.values()) if (block.opcode === from) block.opcode = to;
    this.resetCache();
  }

  /** Blocks that read a variable of the named target follow it to its new name. Answers whether there were any. */
  updateSensingOfReference(oldName: string, newName: string, targetName: string): boolean {
    let hasChanged = false;
    for (const { opcode, fields, inputs } of this.blocks.values()) {
      const { block, shadow } = inputs.OBJECT ?? {};
      // Which target a reporter on top of the menu names is known only when it runs.
      const owner = block && block === shadow ? this.blocks.get(block)?.fields.OBJECT?.value : undefined;
      if (opcode !== 'sensing_of' || fields.PROPERTY?.value !== oldName || owner !== targetName) continue;
      fields.PROPERTY.value = newName;
      hasChanged = true;
    }
    if (hasChanged) this.resetCache();
    return hasChanged;
  }

  /** For an editor that passes its events on: a click on a script starts or stops it. Edits come as a new program. */
  blockEditorListen(event: unknown): void {
    const { element, blockId } = (event ?? {}) as Record<string, unknown>;
    if (element === 'stackclick' && typeof blockId === 'string')
      this.runtime?.toggleScript(blockId, { stackClick: true });
  }

  /** The same scripts, in blocks with ids of their own. */
  duplicate(): Blocks {
    const copy = new Blocks(this.runtime);
    const records = structuredClone([...this.blocks.values()]);
    newBlockIds(records);
    for (const record of records) copy.createBlock(record);
    return copy;
  }

  toJSON(): Record<string, BlockRecord> {
    return Object.fromEntries(this.blocks);
  }
}
