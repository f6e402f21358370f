/** Which ports the configured devices hold, and what still fits. */
import { BRAIN_TRIPORT, GyroTypes, type PortType, PortTypes } from '../enumerations';
import { getGyroType, getSubPortTypeMap, gyroPortType, gyroTakesPort, isSet } from '../RCHelpers';
import { allDeviceTypes, configuration, ofClass, orNull } from './configuration';
import type { DeviceObject } from './DeviceObject';
import { type DeviceType, lineDevices, type PelloPreset, type Port, type Settings } from './DeviceTypes';
import { readStoredDevice } from './storedDevice';

/** A drivetrain's gyro comes after its motors, and not every kind of gyro takes a port. */
const gyroPlace = (device: DeviceObject): number =>
  device.deviceType.class === 'smartdrive' ? getSubPortTypeMap(null, device).length - 1 : -1;

/** The kind of port that each place of a device's port list takes; null where nothing is plugged in. */
export function portKinds(device: DeviceObject): (PortType | null)[] {
  const { class: deviceClass, isADI } = device.deviceType;
  if (deviceClass === 'RoboticArm')
    return device.port.map((_, index) => (index < 4 ? PortTypes.smart : PortTypes.adi));
  if (deviceClass === 'smartdrive') {
    const kinds = getSubPortTypeMap(null, device);
    return gyroTakesPort(device.setting) ? kinds : kinds.slice(0, -1);
  }
  return device.port.map(() => (isADI ? PortTypes.adi : PortTypes.smart));
}

/** An arm's potentiometers are always on the controller itself. */
const sourceOf = (device: DeviceObject): number =>
  device.deviceType.class === 'RoboticArm' ? BRAIN_TRIPORT : device.triportSourcePort || BRAIN_TRIPORT;

export interface Plug {
  name: string;
  port: number;
  /** The 3-wire group that the port belongs to; none for a smart port. */
  source?: number;
}

/**
 * Where every device is plugged in, each drivetrain and arm in several places. `except` is the device being edited, whose own
 * ports it may take again.
 */
export const getPlugs = (except?: DeviceObject): Plug[] =>
  configuration.devices.flatMap((device) => {
    if (device === except) return [];
    const kinds = portKinds(device);
    return device.port.flatMap((port, index) => {
      if (!isSet(port) || !kinds[index]) return [];
      const source = kinds[index] === PortTypes.adi ? sourceOf(device) : undefined;
      return [{ name: device.name, port, source }];
    });
  });

/**
 * The ports of the devices that are kept aside, which are still plugged in: smart ones, or those of a 3-wire source. Their
 * types are unknown, so the records have to tell.
 */
const keptPorts = (source?: number): number[] =>
  configuration.kept.flatMap(({ record }) => {
    const { port = [], deviceClass, triportSourcePort } = readStoredDevice(record) ?? {};
    const sourceAt = (index: number): number | undefined => {
      if (deviceClass === 'RoboticArm') return index < 4 ? undefined : BRAIN_TRIPORT;
      if (deviceClass === 'smartdrive' && index < port.length - 1) return undefined;
      return triportSourcePort || undefined;
    };
    return port.filter((each, index): each is number => isSet(each) && sourceAt(index) === source);
  });

/** Smart ports, or those of a 3-wire source. */
const portsHeld = (source?: number, except?: DeviceObject): number[] => [
  ...getPlugs(except).flatMap((plug) => (plug.source === source ? [plug.port] : [])),
  ...keptPorts(source),
];

export const occupiedPorts = (except?: DeviceObject): number[] => portsHeld(undefined, except);
export const occupiedADIPorts = (source: number, except?: DeviceObject): number[] =>
  portsHeld(source, except);

const freePorts = (count: number, occupied: number[]): number[] =>
  Array.from({ length: count }, (_, index) => index + 1).filter((port) => !occupied.includes(port));

/** @public */
export const getOccupiedPorts = (): string[] => occupiedPorts().map(String);
/** @public */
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

/** Unlike the question above, this counts a gyro of any kind: with one, the drivetrain knows its heading. */
export const drivetrainHasGyro = (): boolean =>
  ofClass('smartdrive').some(({ setting }) => getGyroType(setting) !== GyroTypes.none);

/**
 * The devices on 3-wire ports. On the way it gives drivetrains and arms the 3-wire source that their ports need, so it
 * must not be called while drawing.
 * @public
 */
export function getConfiguredADIDevices(): DeviceObject[] {
  return configuration.devices.filter((device) => {
    const { isADI, class: deviceClass } = device.deviceType;
    if (isADI) return true;
    if (configuration.maxADIPorts === 0) return false;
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

/** Whether a smart port is left for a gyro beside the motors on these ports. `edited` may take its own ports again. */
export const checkDrivetrainGyroAvailability = (motorPorts: Port[], edited?: DeviceObject): boolean =>
  freePorts(configuration.maxPorts, occupiedPorts(edited)).some((port) => !motorPorts.includes(port));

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

export const presetOf = ({ class: deviceClass }: DeviceType): PelloPreset | undefined =>
  lineDevices()?.presets?.find((preset) => preset.class === deviceClass);

/** Whether a device of this type can still be added. A preset build is a whole robot: it stands alone. */
export function canAdd(type: DeviceType): boolean {
  if (presetOf(type)) return configuration.devices.length === 0;
  if (!underLimit(type) || configuration.devices.some(({ deviceType }) => presetOf(deviceType))) return false;
  if (configuration.pelloDeviceTypeList.includes(type)) return getAvailablePelloDeviceTypes().includes(type);
  if (type.isADI) {
    const sources = [BRAIN_TRIPORT, ...ofClass('triport').map(({ port }) => port[0] ?? 0)];
    // A device with two plugs takes A and B, C and D, and so on.
    const fits = (port: number, _: number, free: number[]) =>
      type.portRequirement === 1 || (port % 2 === 1 && free.includes(port + 1));
    return (
      isADIDeviceSelectorEnabled() && sources.some((source) => getAvailableADIPortsList(source).some(fits))
    );
  }
  const armFits = type.class !== 'RoboticArm' || getAvailableADIPortsList(BRAIN_TRIPORT).length >= 4;
  return armFits && smartPortsNeeded(type) <= getAvailablePorts();
}

export const isCreationAvailable = (): boolean => allDeviceTypes().some(canAdd);

/** Devices that lack a port they need, as a file that was written by hand may hold them. */
export const getOrphanDevices = (): DeviceObject[] =>
  configuration.devices.filter((device) => {
    const gyro = gyroPlace(device);
    const gyroCounts = gyroTakesPort(device.setting);
    return device.port.some((port, index) => !isSet(port) && (index !== gyro || gyroCounts));
  });
