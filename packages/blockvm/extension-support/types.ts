import type { BlockUtility } from '../engine/block-utility';
import type { Runtime } from '../engine/runtime';
import type { BlockArgs, Primitive } from '../engine/types';
import type { MessageDescriptor } from '../util/maybe-format-message';

export const ArgumentType = {
  ANGLE: 'angle',
  BOOLEAN: 'Boolean',
  COLOR: 'color',
  NUMBER: 'number',
  STRING: 'string',
  MATRIX: 'matrix',
  NOTE: 'note',
  IMAGE: 'image',
} as const;
export type ArgumentType = (typeof ArgumentType)[keyof typeof ArgumentType];

export const BlockType = {
  BOOLEAN: 'Boolean',
  BUTTON: 'button',
  COMMAND: 'command',
  /** May run a branch once; the script goes on after it either way. */
  CONDITIONAL: 'conditional',
  /** A hat without a condition: other code starts its scripts by name. */
  EVENT: 'event',
  /** A hat that starts its script when its condition comes true. */
  HAT: 'hat',
  /** May run a branch, and runs again when it did. */
  LOOP: 'loop',
  REPORTER: 'reporter',
} as const;
export type BlockType = (typeof BlockType)[keyof typeof BlockType];

export const TargetType = { SPRITE: 'sprite', STAGE: 'stage' } as const;
export type TargetType = (typeof TargetType)[keyof typeof TargetType];

export const SEPARATOR = '---';

export interface ExtensionArgument {
  type: ArgumentType;
  defaultValue?: unknown;
  menu?: string;
  /** Of an image in the block's words. */
  dataURI?: string;
  flipRTL?: boolean;
}

export interface ExtensionBlock {
  /** The type that the block has in the block editor. */
  opcode: string;
  blockType: BlockType;
  text?: string;
  arguments?: Record<string, ExtensionArgument>;
  /** What runs the block: a method of the extension, by name, or a function. Events have none; a button names its action. */
  func?: string | Primitive;
}

type Words = string | MessageDescriptor;
export type MenuItem = Words | { text: Words; value: string };
export type MenuPair = [label: string, value: string];

export interface ExtensionMenu<Items = readonly MenuItem[] | string> {
  /** A text names the extension's method that answers the items each time the menu opens. */
  items: Items;
  acceptReporters?: boolean;
}

export type PreparedMenu = ExtensionMenu<readonly MenuItem[] | (() => MenuPair[])>;

export interface CustomFieldType {
  output: string;
  outputShape: number;
  implementation: unknown;
}

/** How an extension's category looks in a palette. */
export interface ExtensionLooks {
  color1?: string;
  color2?: string;
  color3?: string;
  blockIconURI?: string;
  menuIconURI?: string;
  showStatusButton?: boolean;
  customFieldTypes?: Record<string, CustomFieldType>;
}

export interface ExtensionInfo extends ExtensionLooks {
  /** Letters and digits only: an underscore ends it in the names of its blocks. */
  id: string;
  name?: Words;
  blocks?: readonly (ExtensionBlock | typeof SEPARATOR)[];
  /** Its items alone are short for a menu. */
  menus?: Record<string, ExtensionMenu | ExtensionMenu['items']>;
  targetTypes?: readonly TargetType[];
}

export interface PreparedBlock extends Omit<ExtensionBlock, 'func'> {
  func?: (args: BlockArgs, util: BlockUtility) => unknown;
  /** What a button does. */
  callbackKey?: string;
}

export interface PreparedExtensionInfo extends ExtensionLooks {
  id: string;
  name: string;
  blocks: readonly (PreparedBlock | typeof SEPARATOR)[];
  menus: Record<string, PreparedMenu>;
  targetTypes: readonly TargetType[];
}

export interface Extension {
  getInfo(): ExtensionInfo;
}

export type ExtensionClass = new (runtime: Runtime) => Extension;

/** Names the extension that a program's blocks need, and fetches it when it is needed first. */
export interface ExtensionRecord {
  id: string;
  load(): Promise<ExtensionClass>;
}
