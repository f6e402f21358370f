import { BlockEditor } from '../../../BlockEditorAccess';
import { defineDeviceGenerators } from '../../controllers/family';
import { deviceRows } from '../../controllers/lines';

export const defineMiboBlocksToPython = (): void =>
  defineDeviceGenerators(BlockEditor.Python, 'mibo', deviceRows.mibo);
