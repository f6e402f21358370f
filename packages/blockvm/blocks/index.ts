import type { Runtime } from '../engine/runtime';
import type { BlockPackage } from '../engine/types';
import { BlockVMCommentBlocks } from './comments';
import { BlockVMControlBlocks } from './control';
import { BlockVMDataBlocks } from './data';
import { BlockVMEventBlocks } from './events';
import { BlockVMOperatorsBlocks } from './operators';
import { BlockVMProcedureBlocks } from './procedures';

/** The blocks that the machine runs without any extension. */
export const defaultPackages = (runtime: Runtime): BlockPackage[] => [
  new BlockVMControlBlocks(runtime),
  new BlockVMDataBlocks(runtime),
  new BlockVMOperatorsBlocks(),
  new BlockVMEventBlocks(),
  new BlockVMProcedureBlocks(),
  new BlockVMCommentBlocks(),
];
