export type { BlockUtility } from './engine/block-utility';
export { Blocks } from './engine/blocks';
export type { Runtime } from './engine/runtime';
export type { BlockGlow } from './engine/runtime-events';
export { Target } from './engine/target';
export type { Thread } from './engine/thread';
export type {
  BlockArgs,
  BlockRecord,
  FieldRecord,
  InputRecord,
  MutationRecord,
  Primitive,
  VariableRef,
} from './engine/types';
export {
  BROADCAST_MESSAGE_TYPE,
  LIST_TYPE,
  SCALAR_TYPE,
  Variable,
  type VariableType,
} from './engine/variable';
export {
  ArgumentType,
  BlockType,
  type Extension,
  type ExtensionBlock,
  type ExtensionClass,
  type ExtensionInfo,
  type ExtensionRecord,
  TargetType,
} from './extension-support/types';
export {
  canvasPool,
  deserializeSound,
  handleCostumeLoadError,
  loadCostumeFromAsset,
  loadVector_,
} from './sprites/load-assets';
export { RenderedTarget } from './sprites/rendered-target';
export { Sprite } from './sprites/sprite';
export { Cast } from './util/cast';
export { setVMLog } from './util/log';
export { setMessageFormatter } from './util/maybe-format-message';
export { after, type Cancel, every } from './util/pulse';
export { VirtualMachine } from './virtual-machine';
