/** The configured devices of the open project and who hears of their changes. One copy serves the whole page. */
import { EventTable } from '@pelmora/basics';
import { ChangeDispatcher } from '../events';
import { RCSettings } from '../settings';
import type { DeviceObject } from './DeviceObject';
import { type DeviceType, driveTypeMatches, type OptionTuple, type Port, type Settings } from './DeviceTypes';

export class DeviceChangeDispatcher extends ChangeDispatcher<[devices: DeviceObject[], makeDirty: boolean]> {}

interface DeviceEvents {
  DeviceDeleted: [type: DeviceType, ports: Port[]];
  DevicePortChanged: [type: DeviceType, oldPorts: Port[], newPorts: Port[]];
}

/** A stored record that no device type of the line fits, with its place in the stored list. */
interface KeptRecord {
  index: number;
  record: unknown;
}

export const configuration = {
  /** Every change makes a new list, so that a view can tell that it changed. */
  devices: [] as DeviceObject[],
  /** Written back with the project, so that a program that knows them loses nothing. */
  kept: [] as KeptRecord[],
  /** Default names are the Python ones. */
  isPython: false,
  deviceTypeList: [] as DeviceType[],
  adiDeviceTypeList: [] as DeviceType[],
  pelloDeviceTypeList: [] as DeviceType[],
  wheels: undefined as OptionTuple[] | undefined,
  maxPorts: 0,
  maxADIPorts: 0,
  dispatcher: new DeviceChangeDispatcher(),
  events: new EventTable<DeviceEvents>(),
};

export const ofClass = (...classes: string[]): DeviceObject[] =>
  configuration.devices.filter((device) => classes.includes(device.deviceType.class));

/** For queries that answer nothing where nothing is configured. */
export const orNull = <T>(list: T[]): T[] | null => (list.length > 0 ? list : null);

export const forceDeviceUpdate = (): void => configuration.dispatcher.onChange(configuration.devices, false);

export function updateConfiguration(makeDirty: boolean): void {
  configuration.dispatcher.onChange(configuration.devices, makeDirty);
  if (makeDirty) RCSettings.makeProjectDirtyFunc?.();
}

export const allDeviceTypes = (): DeviceType[] => [
  ...configuration.deviceTypeList,
  ...configuration.adiDeviceTypeList,
  ...configuration.pelloDeviceTypeList,
];

/** The line's device type of that name; for a stored device the one that fits its class and settings best. */
export function findDeviceType(
  name: string,
  deviceClass?: string,
  setting?: Settings,
): DeviceType | undefined {
  const named = allDeviceTypes().filter((type) => type.name === name);
  if (named.length < 2) return named[0];
  const sameClass = named.filter((type) => type.class === deviceClass);
  const fitting = sameClass.length > 0 ? sameClass : named;
  return fitting.find((type) => driveTypeMatches(type.defaultSettings, setting)) ?? fitting[0];
}
