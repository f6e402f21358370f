/** Which ports the configured devices hold, and what still fits. */
import { BRAIN_TRIPORT, type PortType, PortTypes } from '../enumerations';
import { getSubPortTypeMap, gyroPortType, gyroTakesPort, isSet } from '../RCHelpers';
import { RCSettings } from '../settings';
import { configuration, ofClass, orNull } from './configuration';
import type { DeviceObject } from './DeviceObject';
import { type DeviceType, lineDevices, type Port, type Settings } from './DeviceTypes';

/** A drivetrain's gyro comes after its motors, and not every kind of gyro takes a port. */
const gyroPlace = (device: DeviceObject): number =>
  device.deviceType.class === 'smartdrive' ? getSubPortTypeMap(null, device).length - 1 : -1;

/** The kind of port that each place of a device's port list takes; null where nothing is plugged in. */
function portKinds(device: DeviceObject): (PortType | null)[] {
  const { class: deviceClass, isADI } = device.deviceType;
  if (deviceClass === 'RoboticArm')
    return device.port.map((_, index) => (index < 4 ? PortTypes.smart : PortTypes.adi));
  if (deviceClass === 'smartdrive') {
    const kinds = getSubPortTypeMap(null, device);
    return gyroTakesPort(device.setting) ? kinds : kinds.slice(0, -1);
  }
  return device.port.map(() => (isADI ? PortTypes.adi : PortTypes.smart));
}

const portsHeld = (device: DeviceObject, kind: PortType): number[] => {
  const kinds = portKinds(device);
  return device.port.filter((port, index): port is number => isSet(port) && kinds[index] === kind);
};

/** An arm's potentiometers are always on the controller itself. */
const sourceOf = (device: DeviceObject): number =>
  device.deviceType.class === 'RoboticArm' ? BRAIN_TRIPORT : device.triportSourcePort || BRAIN_TRIPORT;

const occupiedPorts = (): number[] =>
  configuration.devices.flatMap((device) => portsHeld(device, PortTypes.smart));

const occupiedADIPorts = (source: number): number[] =>
  configuration.devices
    .filter((device) => sourceOf(device) === source)
    .flatMap((device) => portsHeld(device, PortTypes.adi));

const freePorts = (count: number, occupied: number[]): number[] =>
  Array.from({ length: count }, (_, index) => index + 1).filter((port) => !occupied.includes(port));

export const getOccupiedPorts = (): string[] => occupiedPorts().map(String);
export const getOccupiedPortsADIPorts = (source: number): string[] => occupiedADIPorts(source).map(String);
export const getAvailablePortsList = (): number[] => freePorts(configuration.maxPorts, occupiedPorts());
export const getAvailablePorts = (): number => getAvailablePortsList().length;
export const getAvailableADIPortsList = (source: number): number[] =>
  freePorts(configuration.maxADIPorts, occupiedADIPorts(source));

export const getConfiguredExpanders = (): DeviceObject[] | null => orNull(ofClass('triport'));
export const isExpanderConfigured = (): boolean => ofClass('triport').length > 0;

/** The kind of port that a drivetrain's gyro is on; null for a built-in one, for one of the Mibo line and for none. */
export function drivetrainGyroPortType(setting: Settings): PortType | null {
  if (setting.gyroType) return gyroPortType(setting.gyroType);
  return setting.hasGyro === 'true' ? PortTypes.adi : null;
}

export const isSmartDriveConfiged = (): boolean =>
  ofClass('smartdrive').some(({ setting }) => drivetrainGyroPortType(setting) !== null);

/**
 * The devices on 3-wire ports. On the way it gives drivetrains and arms the 3-wire source that their ports need, so it
 * must not be called while drawing.
 */
export function getConfiguredADIDevices(): DeviceObject[] {
  return configuration.devices.filter((device) => {
    const { isADI, class: deviceClass } = device.deviceType;
    if (isADI) return true;
    if (!RCSettings.targetIsKeldaOrTorra) return false;
    if (deviceClass !== 'smartdrive' && deviceClass !== 'RoboticArm') return false;
    const usesADI = deviceClass === 'RoboticArm' || drivetrainGyroPortType(device.setting) === PortTypes.adi;
    if (usesADI) device.triportSourcePort ||= BRAIN_TRIPORT;
    else if (device.triportSourcePort) device.triportSourcePort = null;
    return usesADI;
  });
}

/** How many 3-wire ports the configuration needs, set or not. */
export function adiPortsConfigured(): number {
  const needs = ({ deviceType, port, setting }: DeviceObject): number => {
    if (deviceType.isADI) return port.length;
    if (deviceType.class === 'RoboticArm') return 4;
    return deviceType.class === 'smartdrive' && drivetrainGyroPortType(setting) === PortTypes.adi ? 1 : 0;
  };
  return configuration.devices.reduce((sum, device) => sum + needs(device), 0);
}

/** Whether one more 3-wire device fits. */
export function isADIDeviceSelectorEnabled(): boolean {
  if (configuration.devices.length === 0) return true;
  return adiPortsConfigured() < configuration.maxADIPorts * (ofClass('triport').length + 1);
}

/** Whether a drivetrain with these ports can still be given a gyro port. */
export function checkDrivetrainGyroAvailability(ports: Port[]): boolean {
  const free = getAvailablePorts();
  return free >= 3 || ports.filter(isSet).length !== free;
}

const underLimit = ({ name, allowedInstanceCount }: DeviceType): boolean =>
  !allowedInstanceCount ||
  configuration.devices.filter(({ deviceType }) => deviceType.name === name).length < allowedInstanceCount;

/** The construction kit's single devices that can still be added. */
export function getAvailablePelloDeviceTypes(): DeviceType[] {
  if (configuration.devices.length === 0) return configuration.pelloDeviceTypeList;
  const free = getAvailablePorts();
  return configuration.pelloDeviceTypeList.filter((type) => underLimit(type) && type.portRequirement <= free);
}

/** The smart ports that a new device cannot do without. A drivetrain works without a gyro, an arm's other ports are 3-wire. */
function smartPortsNeeded({ class: deviceClass, portRequirement, minPortRequirement }: DeviceType): number {
  if (minPortRequirement) return minPortRequirement;
  if (deviceClass === 'RoboticArm') return 4;
  return deviceClass === 'smartdrive' ? portRequirement - 1 : portRequirement;
}

const isPresetBuild = (): boolean =>
  lineDevices()?.presets?.some((preset) => ofClass(preset.class).length > 0) ?? false;

/** Whether any device can still be added. A preset build is complete as it stands. */
export function isCreationAvailable(): boolean {
  if (isPresetBuild()) return false;
  if (RCSettings.targetIsPello) return getAvailablePelloDeviceTypes().length > 0;
  const free = getAvailablePorts();
  const armFits = getAvailableADIPortsList(BRAIN_TRIPORT).length >= 4;
  return [...configuration.deviceTypeList, ...configuration.adiDeviceTypeList].some((type) => {
    if (!underLimit(type)) return false;
    if (type.isADI) return isADIDeviceSelectorEnabled();
    return smartPortsNeeded(type) <= free && (type.class !== 'RoboticArm' || armFits);
  });
}

/** Devices that lack a port they need, as an unfinished edit leaves them. */
export const orphans = (): DeviceObject[] =>
  configuration.devices.filter((device) => {
    const gyro = gyroPlace(device);
    const gyroCounts = gyroTakesPort(device.setting);
    return device.port.some((port, index) => !isSet(port) && (index !== gyro || gyroCounts));
  });
