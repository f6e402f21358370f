import { BlockEditor } from '@pelmora/blockeditor-component';
import type { Generate } from '../lines/types';
import type { BlockIds } from './lineMapping';

/** The program of the blocks as the robot gets it, and the block of each of its lines. Nothing when there is no program. */
export const buildCleanCode = (
  generate: Generate,
  language: 'cpp' | 'python',
): { code: string; blockIds: BlockIds } | undefined =>
  (language === 'cpp' ? BlockEditor.CPP : BlockEditor.Python).traceBlocks(() => generate(language));
