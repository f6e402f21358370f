import type { Category } from '../extension-support/category';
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
  EXTENSION_ADDED: [category: Category];
  EXTENSION_FIELD_ADDED: [field: { name: string; implementation: unknown }];
  BLOCKSINFO_UPDATE: [category: Category];
  /** Another target is edited: an extension may offer it other blocks. */
  TOOLBOX_EXTENSIONS_NEED_UPDATE: [];
  MONITOR_VISIBILITY: [variableId: string, visible: boolean];

  /** What describes a sprite has changed. */
  TARGETS_UPDATE: [target: Target];
  targetWasCreated: [made: Target, source?: Target];
  targetWasRemoved: [target: Target];
  /** The empty text takes the bubble away. */
  SAY: [target: Target, type: 'say' | 'think', text: unknown];
  /** Null when no question is left. */
  QUESTION: [question: string | null];
  ANSWER: [answer: string];
}
