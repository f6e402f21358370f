export type { BlockUtility } from './engine/block-utility';
/** @public */
export { Blocks } from './engine/blocks';
export type { Runtime } from './engine/runtime';
export type { BlockGlow } from './engine/runtime-events';
export { Target } from './engine/target';
/** @public */
export type { Thread } from './engine/thread';
export type {
  BlockArgs,
  BlockRecord,
  FieldRecord,
  InputRecord,
  MutationRecord,
  Primitive,
} from './engine/types';
export {
  BROADCAST_MESSAGE_TYPE,
  LIST_TYPE,
  SCALAR_TYPE,
  Variable,
} from './engine/variable';
export {
  ArgumentType,
  BlockType,
  type Extension,
  type ExtensionBlock,
  type ExtensionClass,
  type ExtensionInfo,
  /** @public */ TargetType,
} from './extension-support/types';
/** @public */
export {
  canvasPool,
  deserializeSound,
  handleCostumeLoadError,
  loadCostumeFromAsset,
  loadVector_,
} from './sprites/load-assets';
/** @public */
export { RenderedTarget } from './sprites/rendered-target';
/** @public */
export { Sprite } from './sprites/sprite';
export { Cast } from './util/cast';
export { setVMLog } from './util/log';
export { setMessageFormatter } from './util/maybe-format-message';
export { after, type Cancel, every } from './util/pulse';
export { VirtualMachine } from './virtual-machine';
