import type { PreparedExtensionInfo } from '../extension-support/types';
import type { Target } from './target';
import type { Thread } from './thread';

/** Which blocks of a program run, and which stand next, waiting for a step. */
export interface BlockGlow {
  active: readonly string[];
  queued: readonly string[];
}

export interface RuntimeEvents {
  PROJECT_START: [];
  PROJECT_STOP_ALL: [];
  STOP_FOR_TARGET: [target: Target, spared?: Thread];
  /** The first script runs. */
  PROJECT_RUN_START: [];
  /** The last script has ended. The robot may still be driving. */
  PROJECT_RUN_STOP: [];
  PROJECT_CHANGED: [];
  /** A script is held before a block, until the next step is asked for. */
  STEP_HELD: [];
  BLOCK_GLOW: [glow: BlockGlow];
  RUNTIME_STARTED: [];
  RUNTIME_DISPOSED: [];
  EXTENSION_ADDED: [extension: PreparedExtensionInfo];
  BLOCKSINFO_UPDATE: [extension: PreparedExtensionInfo];
}
