import type { Runtime } from '../engine/runtime';
import type { BlockPackage } from '../engine/types';
import { BlockVMCommentBlocks } from './comments';
import { BlockVMControlBlocks } from './control';
import { BlockVMDataBlocks } from './data';
import { BlockVMEventBlocks } from './events';
import { BlockVMLooksBlocks } from './looks';
import { BlockVMMotionBlocks } from './motion';
import { BlockVMOperatorsBlocks } from './operators';
import { BlockVMProcedureBlocks } from './procedures';
import { BlockVMSensingBlocks } from './sensing';
import { BlockVMSoundBlocks } from './sound';

/** The blocks that the machine runs without any extension. */
export const defaultPackages = (runtime: Runtime): BlockPackage[] => [
  new BlockVMControlBlocks(runtime),
  new BlockVMDataBlocks(runtime),
  new BlockVMOperatorsBlocks(),
  new BlockVMEventBlocks(),
  new BlockVMProcedureBlocks(),
  new BlockVMCommentBlocks(),
  new BlockVMLooksBlocks(runtime),
  new BlockVMMotionBlocks(),
  new BlockVMSensingBlocks(runtime),
  new BlockVMSoundBlocks(runtime),
];
