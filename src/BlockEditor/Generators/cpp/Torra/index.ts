/*
 * Registers the C++ code for the torra devices; importing it alone registers nothing.
 */
import { BlockEditor } from '../../../BlockEditorAccess';
import { defineDeviceGenerators } from '../../controllers/family';
import { deviceRows } from '../../controllers/lines';

export const defineTorraBlocksToCPP = (): void =>
  defineDeviceGenerators(BlockEditor.CPP, 'torra', deviceRows.torra);
