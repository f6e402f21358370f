/** The drone's drop-downs. */
import { projectImageSlotSystem, projectSoundSlotSystem } from '../../../ProjectMedia/projectSlots';
import type { OptionRow } from '../../BlockEditorAccess';
import { flennOptions } from '../CameraRobots/options';
import { dropdownOf, optionRow } from '../defineBlocks';

/**
 * Each list from here to videoDirection is built once, when the module loads, from a table in
 * flennOptions. A new choice therefore goes into that table.
 */
export const rangeDirection = dropdownOf(flennOptions.range);
export const movementOptions = dropdownOf(flennOptions.movement);
export const moveDirection = dropdownOf(flennOptions.moveDirection);
export const turnDirection = dropdownOf(flennOptions.turnDirection);
export const stateTypes = dropdownOf(flennOptions.state);
export const distanceUnits = dropdownOf(flennOptions.distanceUnits);
export const climbOptions = dropdownOf(flennOptions.climb);
export const povOptions = dropdownOf(flennOptions.pointOfView);
export const coordinatesUnits = dropdownOf(flennOptions.axis);
export const videoDirection = dropdownOf(flennOptions.camera);

/**
 * Returns bare rows, not a drop-down as the lists above are, and makes a new array on each call.
 */
export const getDataOptions = (): OptionRow[] => flennOptions.detection.map(optionRow);

/** A block stores the slot, and shows its name. */
const slotOptions = (system: typeof projectImageSlotSystem) => (): OptionRow[] =>
  system.slots.map((slot) => [system.getDisplayName(slot), slot]);

/**
 * The slots are read when the returned function is called, not at load, so a call shows the slots
 * and names as they stand then.
 */
export const getImageSlotOptions = slotOptions(projectImageSlotSystem);
export const getSoundSlotOptions = slotOptions(projectSoundSlotSystem);
