/** What the blocks and generators of the competition controller know of the robot's configuration. */
import { VirtualRCManager } from '@pelmora/robot-config';
import { isVirtualRobot } from '../../AppInfo';
import { projectManager } from '../../FileSys/ProjectManager';
import { getLogger } from '../../logger';
import { blockUpkeep, fieldNameLookup } from './blockPasses';
import { blockText, type DeviceItem, itemsOf, kind, kindFrom, type PairRow } from './deviceLists';
import { needs, threeWireFamily, threeWireFields } from './families';

/**
 * Joins the shared 3-wire members with rows and checks for `motorkesh` and GPS devices and with
 * the rows of sounds. One field lookup serves both callers and `blockUpkeep`, so a rename looks in
 * the same fields that callers are told of.
 */
const log = getLogger('Kelda_ConfigData');

const getDeviceFieldNameByClass = fieldNameLookup({ ...threeWireFields, motorkesh: ['MOTOR'] });

/** The generators check a GPS sensor's name on a virtual robot too. */
const gps = kindFrom(() =>
  isVirtualRobot()
    ? VirtualRCManager.getDevicesOfType('location').map(
        ({ instanceName, pyName }): DeviceItem => [instanceName.toLowerCase(), pyName],
      )
    : itemsOf('gps'),
);

function getKeldaSoundOptions(): PairRow[] {
  // A sound's name is both its label and its stored value. An empty list is returned as no rows;
  // only a missing project or list leads to the warning and the single siren row.
  const sounds = projectManager.currentProject?.keldaSounds;
  if (sounds) return sounds.map(({ name }) => [name, name]);
  log.warn('we should not get here with a correct project...');
  return [[blockText('com_sounds_siren'), 'siren2']];
}

export const Kelda_ConfigData = {
  ...threeWireFamily,
  getMotorKeshOptions: kind('motorkesh').options,
  isValidMotorKesh: kind('motorkesh').isValid,
  getGPSOptions: gps.options,
  isValidGPS: gps.isValid,
  getKeldaSoundOptions,
  getDeviceFieldNameByClass,
  ...blockUpkeep({ fieldNames: getDeviceFieldNameByClass, needs }),
};
