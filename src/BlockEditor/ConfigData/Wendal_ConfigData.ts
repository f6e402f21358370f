/** What the workcell's blocks and generators know of the robot's configuration. */
import { blockUpkeep, fieldNameLookup, updatePneumaticCylinderNames } from './blockPasses';
import { getListOptions, kind } from './deviceLists';
import { threeWireFields } from './families';
import { cylinderRows } from './labels';

/**
 * Gives the workcell's devices their fields and builds rows, checks and upkeep on them. The lookup
 * is exported because `Torra_ConfigData` uses it too; it logs unknown classes at debug level
 * instead of as warnings.
 */
const workcellFields = { wendal_arm: ['ARM'], signal_tower: ['TOWER'], pneumatic: ['PNEUMATIC'] };

/** For the workcell and the controller that drives it. */
export const getDeviceFieldNameByClass = fieldNameLookup({ ...threeWireFields, ...workcellFields }, 'debug');

/**
 * Only two hooks are taken. `init`, which registers the listeners, is left to `Torra_ConfigData`,
 * which spreads the whole result.
 */
const { updateDeviceNames, disableBlocksWithDeletedDevices } = blockUpkeep({
  fieldNames: getDeviceFieldNameByClass,
});

export const Wendal_ConfigData = {
  getWendalArmOptions: kind('wendal_arm').options,
  isValidWendalArm: kind('wendal_arm').isValid,
  getSignalTowerOptions: kind('signal_tower').options,
  isValidSignalTower: kind('signal_tower').isValid,
  getPneumaticOptions: kind('pneumatic').options,
  isValidPneumatic: kind('pneumatic').isValid,
  hasPneumatic: kind('pneumatic').exists,
  getListOptions,
  // The cylinder is its own label here, without a translated text.
  getPneumaticCylinderOptions: (pneumaticName?: string | null) =>
    cylinderRows(pneumaticName, 4, (cylinder) => cylinder),
  updatePneumaticCylinderNames,
  updateDeviceNames,
  disableBlocksWithDeletedDevices,
};
