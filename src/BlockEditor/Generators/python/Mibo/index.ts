/*
 * Registers the `mibo` rows of the shared device table for Python, then the match hats, which come
 * from a list of their own.
 */
import { BlockEditor } from '../../../BlockEditorAccess';
import { matchHats } from '../../controllers/events';
import { defineDeviceGenerators } from '../../controllers/family';
import { deviceRows } from '../../controllers/lines';
import { defineGenerators } from '../../rows';

export function defineMiboBlocksToPython(): void {
  defineDeviceGenerators(BlockEditor.Python, 'mibo', deviceRows.mibo);
  defineGenerators(BlockEditor.Python, matchHats);
}
