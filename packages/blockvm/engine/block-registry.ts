import { BlockVMCommentBlocks } from '../blocks/comments';
import { BlockVMControlBlocks } from '../blocks/control';
import { BlockVMDataBlocks } from '../blocks/data';
import { BlockVMEventBlocks } from '../blocks/events';
import { BlockVMOperatorsBlocks } from '../blocks/operators';
import { BlockVMProcedureBlocks } from '../blocks/procedures';
import { BlockType, type PreparedExtensionInfo, SEPARATOR } from '../extension-support/types';
import { EventEmitter } from '../util/event-emitter';
import type { RuntimeEvents } from './runtime-events';
import type { BlockPackage, HatInfo, Primitive } from './types';

/** Blocks of the machine's own packages that people see run. Loops and decisions around them stay quiet. */
const highlightableOpcodes = [
  'control_if',
  'control_if_else',
  'data_variable',
  'data_setvariableto',
  'data_changevariableby',
  'data_boolean_setvariableto',
  'data_setlistto',
  'data_replaceitemoflist',
  'data_replaceitemof2dlist',
  'data_set2dlistto',
  'procedures_call',
  'event_broadcast',
  'event_broadcastandwait',
  'control_wait',
  'control_wait_until',
];

const highlightableTypes: readonly BlockType[] = [
  BlockType.COMMAND,
  BlockType.HAT,
  BlockType.EVENT,
  BlockType.LOOP,
];

/** Knows what runs each kind of block: the machine's own packages, and the extensions. */
export class BlockRegistry extends EventEmitter<RuntimeEvents> {
  protected readonly hats = new Map<string, HatInfo>();
  private readonly primitives = new Map<string, Primitive>();
  private readonly extensions: PreparedExtensionInfo[] = [];
  private highlightable = new Set<string>();

  constructor() {
    super();
    this.registerBlockPackages();
    this.buildHighlightableLookup();
  }

  private registerBlockPackages(): void {
    const packages: BlockPackage[] = [
      new BlockVMControlBlocks(this),
      new BlockVMDataBlocks(),
      new BlockVMOperatorsBlocks(),
      new BlockVMEventBlocks(),
      new BlockVMProcedureBlocks(),
      new BlockVMCommentBlocks(),
    ];
    for (const each of packages) {
      for (const [opcode, run] of Object.entries(each.getPrimitives())) this.primitives.set(opcode, run);
      for (const [opcode, hat] of Object.entries(each.getHats?.() ?? {})) this.hats.set(opcode, hat);
    }
  }

  registerExtensionPrimitives(extension: PreparedExtensionInfo): void {
    this.extensions.push(extension);
    this.fillExtension(extension);
    this.emit('EXTENSION_ADDED', extension);
  }

  refreshExtensionPrimitives(extension: PreparedExtensionInfo): void {
    const index = this.extensions.findIndex(({ id }) => id === extension.id);
    if (index < 0) return;
    this.extensions[index] = extension;
    this.fillExtension(extension);
    this.emit('BLOCKSINFO_UPDATE', extension);
  }

  private fillExtension({ id, blocks }: PreparedExtensionInfo): void {
    for (const block of blocks) {
      if (block === SEPARATOR || block.blockType === BlockType.BUTTON) continue;
      const opcode = `${id}_${block.opcode}`;
      const isEvent = block.blockType === BlockType.EVENT;
      if (isEvent || block.blockType === BlockType.HAT) {
        this.hats.set(opcode, { edgeActivated: !isEvent && block.func !== undefined });
      }
      if (block.func && !isEvent) this.primitives.set(opcode, block.func);
    }
    this.buildHighlightableLookup();
  }

  getPrimitive(opcode: string): Primitive | undefined {
    return this.primitives.get(opcode);
  }

  getIsHat(opcode: string): boolean {
    return this.hats.has(opcode);
  }

  getIsEdgeActivatedHat(opcode: string): boolean {
    return this.hats.get(opcode)?.edgeActivated ?? false;
  }

  buildHighlightableLookup(): void {
    this.highlightable = new Set(highlightableOpcodes);
    for (const { id, blocks } of this.extensions) {
      for (const block of blocks) {
        if (block !== SEPARATOR && highlightableTypes.includes(block.blockType)) {
          this.highlightable.add(`${id}_${block.opcode}`);
        }
      }
    }
  }

  isHighlightable(opcode: string): boolean {
    return this.highlightable.has(opcode);
  }

  /** The words of an extension's block, for lists of blocks. */
  getLabelForOpcode(extendedOpcode: string): { category: 'extension'; label: string } | undefined {
    const [, id, opcode] = /^([^_]+)_(.+)$/.exec(extendedOpcode) ?? [];
    const extension = this.extensions.find((each) => each.id === id);
    const block = extension?.blocks.find((each) => each !== SEPARATOR && each.opcode === opcode);
    if (!extension || !block || block === SEPARATOR) return undefined;
    return { category: 'extension', label: `${extension.name}: ${block.text ?? ''}` };
  }
}
