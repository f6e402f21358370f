/** The rows that drop-downs offer for the devices of the playground's robot, read from its model at each call. */
import { VirtualRCManager } from '@pelmora/robot-config';
import { i18n } from '../../i18n';
import { NO_OPTIONS } from '../Core/placeholders';
import type { DeviceRow, PairRow } from './deviceLists';

const types =
  `bumper distance electromagnet eye gps limit line location motor optical color rotation drivetrain magnet ai
  pen gyro inertial aivision datasensor touchled`.split(/\s+/);

/** The types of which a block lets people choose one. */
const chosenTypes = ['bumper', 'eye', 'distance', 'color', 'optical', 'rotation', 'motor', 'touchled'];

const listMapping = (type: string): [name: string, instanceName: string, pyName: string][] | undefined =>
  types.includes(type)
    ? VirtualRCManager.getDevicesOfType(type).map(({ name, instanceName, pyName }) => [
        name,
        instanceName,
        pyName,
      ])
    : undefined;

const hasDeviceOfType = (type: string): boolean => Boolean(listMapping(type)?.length);

/** Blocks store a virtual device's name in lower case. */
function getTypeSensorList(type: string): DeviceRow[] {
  const items = listMapping(type) ?? [];
  if (items.length === 0) return [[NO_OPTIONS, NO_OPTIONS, NO_OPTIONS]];
  return items.map(([name, instanceName, pyName]) => [i18n.nameOf(name), instanceName.toLowerCase(), pyName]);
}

export const PG_ConfigData = {
  listMapping,
  hasDeviceOfType,
  getTypeSensorList,
  getListOptionsForType: getTypeSensorList,
  getOptionsList: (type: string): DeviceRow[] | PairRow[] =>
    hasDeviceOfType(type) ? getTypeSensorList(type) : [[NO_OPTIONS, NO_OPTIONS]],
  getDistanceSensorList: (): DeviceRow[] => getTypeSensorList('distance'),
  getListForType: (type: string): DeviceRow[] => (chosenTypes.includes(type) ? getTypeSensorList(type) : []),
};
