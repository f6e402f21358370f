/**
 * Ports of the four-joint arm: the joints' motors on smart ports, then their potentiometers on the controller's own
 * 3-wire ports.
 */
import { BRAIN_TRIPORT } from '../enumerations';
import { isSet } from '../RCHelpers';
import { ofClass, orNull } from './configuration';
import type { DeviceObject } from './DeviceObject';
import { getAvailableADIPortsList, getAvailablePortsList } from './ports';

const joints = 4;

export const getConfiguredArm = (): DeviceObject[] | null => orNull(ofClass('RoboticArm'));

/** A stored arm whose first port is another one counts as wired by the user's own choice. */
export const defaultArmPorts = (): number[] => [1, 2, 3, 4, 1, 2, 3, 4];

/** The arm's ports when all eight are set, else none. */
export function getArmPortsFromDevice(device: DeviceObject | null | undefined): number[] {
  if (device?.deviceType.class !== 'RoboticArm') return [];
  const ports = device.port.filter(isSet);
  return ports.length === 2 * joints ? ports : [];
}

/** The ports that this arm could take, free ones first and then those it has already. */
function candidates(device: DeviceObject | null | undefined): { smart: number[]; adi: number[] } {
  const own = getArmPortsFromDevice(device);
  return {
    smart: [...new Set([...getAvailablePortsList(), ...own.slice(0, joints)])],
    adi: [...new Set([...getAvailableADIPortsList(BRAIN_TRIPORT), ...own.slice(joints)])],
  };
}

export function canUseDefaultArmPorts(device: DeviceObject | null | undefined): boolean {
  const { smart, adi } = candidates(device);
  const ports = defaultArmPorts();
  return ports.every((port, index) => (index < joints ? smart : adi).includes(port));
}

export function getNewArmPorts(device: DeviceObject | null | undefined): number[] {
  if (canUseDefaultArmPorts(device)) return defaultArmPorts();
  const { smart, adi } = candidates(device);
  return [...smart.slice(0, joints), ...adi.slice(0, joints)];
}
