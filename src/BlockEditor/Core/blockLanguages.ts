/** In which languages the open program of blocks can be written. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { isForFirstGeneration, isVirtualMode } from '../../AppInfo';
import type { TextLanguage } from '../../lines/types';
import type { TextKey } from '../../textKeys';
import { hasMixedModeBlocks } from './programChecks';

/** The key of the words that say why the language cannot be had; nothing where it can. */
export function obstacleTo(language: TextLanguage): TextKey | undefined {
  if (isVirtualMode()) return language === 'cpp' ? 'text.obstacle.virtual' : undefined;
  if (language === 'cpp') return hasMixedModeBlocks() ? 'text.obstacle.pythonBlocks' : undefined;
  if (isForFirstGeneration()) return 'text.obstacle.firstGeneration';
  return RerozIonfigManager.getConfiguredArm() ? 'text.obstacle.arm' : undefined;
}
