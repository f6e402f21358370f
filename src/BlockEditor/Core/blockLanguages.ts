/** In which languages the open program of blocks can be written. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import type { TextLanguage } from '../../lines/types';
import { targetIsMibo } from '../../targetPlatform';
import { hasMixedModeBlocks } from './programChecks';

/** The key of the words that say why the language cannot be had; nothing where it can. */
export function obstacleTo(language: TextLanguage): string | undefined {
  const { targetMode, targetGen } = appState.getAppState();
  if (targetMode === 'Virtual') return language === 'cpp' ? 'text.obstacle.virtual' : undefined;
  if (language === 'cpp') return hasMixedModeBlocks() ? 'text.obstacle.pythonBlocks' : undefined;
  if (targetIsMibo && targetGen === 'First') return 'text.obstacle.firstGeneration';
  return RerozIonfigManager.getConfiguredArm() ? 'text.obstacle.arm' : undefined;
}
