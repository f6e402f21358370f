/*
 * Registers the C++ code for the mibo devices once its function is called.
 */
import { BlockEditor } from '../../../BlockEditorAccess';
import { defineDeviceGenerators } from '../../controllers/family';
import { deviceRows } from '../../controllers/lines';

export const defineMiboBlocksToCPP = (): void =>
  defineDeviceGenerators(BlockEditor.CPP, 'mibo', deviceRows.mibo);
