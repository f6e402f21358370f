import type { Runtime } from '../engine/runtime';
import type { BlockPackage } from '../engine/types';
import { BlockVMLooksBlocks } from './looks';
import { BlockVMMotionBlocks } from './motion';
import { BlockVMSensingBlocks } from './sensing';
import { BlockVMSoundBlocks } from './sound';

/** The blocks of sprites on a stage. No robot's program has one, so they are fetched for the first program that does. */
export const stagePackages = (runtime: Runtime): BlockPackage[] => [
  new BlockVMLooksBlocks(runtime),
  new BlockVMMotionBlocks(),
  new BlockVMSensingBlocks(runtime),
  new BlockVMSoundBlocks(runtime),
];
