/*
 * Holds lookup tables from opcode to primitive, hat and monitor information, filled from the
 * machine's packages and from extensions. An extension's blocks go into the same tables under its
 * id and an underscore, and its category is kept for labels and highlighting. Adding or refreshing
 * one fills the tables and rebuilds the highlightable set before the events go out, so listeners
 * find everything in place.
 */
import { type Category, toCategory } from '../extension-support/category';
import { BlockType, type PreparedExtensionInfo, SEPARATOR } from '../extension-support/types';
import { EventEmitter } from '../util/event-emitter';
import type { RuntimeEvents } from './runtime-events';
import type { BlockPackage, HatInfo, MonitoredInfo, Primitive } from './types';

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

/**
 * An extension's block is highlighted by its type, so its reporters stay quiet.
 */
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
  readonly monitorBlockInfo = new Map<string, MonitoredInfo>();
  /** One for each extension, in the order in which they came. */
  readonly categories: Category[] = [];
  private highlightable = new Set(highlightableOpcodes);

  /** A later package takes an opcode over from an earlier one. */
  registerBlockPackages(packages: readonly BlockPackage[]): void {
    for (const each of packages) {
      for (const [opcode, run] of Object.entries(each.getPrimitives())) this.primitives.set(opcode, run);
      // Hats and monitors are optional: a package without these methods adds only primitives.
      for (const [opcode, hat] of Object.entries(each.getHats?.() ?? {})) this.hats.set(opcode, hat);
      for (const [opcode, info] of Object.entries(each.getMonitored?.() ?? {}))
        this.monitorBlockInfo.set(opcode, info);
    }
  }

  registerExtensionPrimitives(extension: PreparedExtensionInfo): void {
    // The blocks first: they run also when one of the menus cannot be read.
    this.fillExtension(extension);
    const category = toCategory(extension);
    // The category must be in the list before the lookup is rebuilt, since the lookup reads its
    // blocks from there.
    this.categories.push(category);
    this.buildHighlightableLookup();
    // Fields are announced before the extension, so a listener to EXTENSION_ADDED can count on
    // their having been announced.
    for (const { extendedName, fieldImplementation } of Object.values(category.customFieldTypes)) {
      this.emit('EXTENSION_FIELD_ADDED', {
        name: `field_${extendedName}`,
        implementation: fieldImplementation,
      });
    }
    this.emit('EXTENSION_ADDED', category);
  }

  refreshExtensionPrimitives(extension: PreparedExtensionInfo): void {
    const category = this.categories.find(({ id }) => id === extension.id);
    if (!category) return;
    // Overwrites the existing object, so its place in the list and references held elsewhere stay
    // good. An extension that was never registered is passed over above.
    Object.assign(category, toCategory(extension));
    this.fillExtension(extension);
    this.buildHighlightableLookup();
    this.emit('BLOCKSINFO_UPDATE', category);
  }

  private fillExtension({ id, blocks }: PreparedExtensionInfo): void {
    for (const block of blocks) {
      if (block === SEPARATOR || block.blockType === BlockType.BUTTON) continue;
      const opcode = `${id}_${block.opcode}`;
      const isEvent = block.blockType === BlockType.EVENT;
      if (isEvent || block.blockType === BlockType.HAT) {
        // A hat with a function is edge-activated, the function being its condition. An event
        // never is, and its function is not registered as a primitive below.
        this.hats.set(opcode, { edgeActivated: !isEvent && block.func !== undefined });
      }
      if (block.func && !isEvent) this.primitives.set(opcode, block.func);
    }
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
    // Starts afresh from the machine's own opcodes, so a block that a refresh has dropped or given
    // another type does not stay highlighted.
    this.highlightable = new Set(highlightableOpcodes);
    for (const { info, json } of this.categories.flatMap(({ blocks }) => blocks)) {
      if (json && info !== SEPARATOR && highlightableTypes.includes(info.blockType))
        this.highlightable.add(json.type);
    }
  }

  isHighlightable(opcode: string): boolean {
    return this.highlightable.has(opcode);
  }

  /** The words of an extension's block, for lists of blocks. */
  getLabelForOpcode(extendedOpcode: string): { category: 'extension'; label: string } | undefined {
    // The id ends at the first underscore and the opcode may hold more: "abc_play_note" gives
    // "abc" and "play_note". An id with an underscore of its own would therefore not be found.
    // Text that does not match leaves both undefined, and the answer is undefined.
    const [, id, opcode] = /^([^_]+)_(.+)$/.exec(extendedOpcode) ?? [];
    const extension = this.categories.find((each) => each.id === id);
    const block = extension?.blocks
      .map(({ info }) => info)
      .find((each) => each !== SEPARATOR && each.opcode === opcode);
    if (!extension || !block || block === SEPARATOR) return undefined;
    return { category: 'extension', label: `${extension.name}: ${block.text ?? ''}` };
  }
}
