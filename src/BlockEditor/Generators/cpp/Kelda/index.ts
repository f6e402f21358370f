/*
 * Registers the C++ code for the kelda devices and, beyond the device rows, for the hats of a
 * match.
 */
import { BlockEditor } from '../../../BlockEditorAccess';
import { matchHats } from '../../controllers/events';
import { defineDeviceGenerators } from '../../controllers/family';
import { deviceRows } from '../../controllers/lines';
import { defineGenerators } from '../../rows';

export function defineKeldaBlocksToCPP(): void {
  defineDeviceGenerators(BlockEditor.CPP, 'kelda', deviceRows.kelda);
  defineGenerators(BlockEditor.CPP, matchHats);
}
