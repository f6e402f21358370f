/*
 * Hands the `torra` rows of a shared table to the common device definer for Python.
 */
import { BlockEditor } from '../../../BlockEditorAccess';
import { defineDeviceGenerators } from '../../controllers/family';
import { deviceRows } from '../../controllers/lines';

export const defineTorraBlocksToPython = (): void =>
  defineDeviceGenerators(BlockEditor.Python, 'torra', deviceRows.torra);
