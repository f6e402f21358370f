/** The steps through which a device of each type is configured. */
import { GyroTypes } from '../enumerations';
import type { DeviceType } from '../Manager/DeviceTypes';
import { presetOf } from '../Manager/ports';

/** Picks `count` places of the device's port list, from `index` on. The title is a text key. */
export interface PortStep {
  kind: 'ports';
  key: string;
  index: number;
  count: number;
  title?: string;
  /** For a part that the device can do without: the setting that switches it on and off. */
  switchKey?: string;
}

export type Step = PortStep | { kind: 'type' | 'gyro' | 'arm' | 'settings'; key: string };

export const typeStep: Step = { kind: 'type', key: 'device_select' };

const ports = (key: string, index: number, count: number, title?: string): PortStep => ({
  kind: 'ports',
  key,
  index,
  count,
  title,
});

const motorsPerSide = (type: DeviceType): number => (type.defaultSettings?.type === '4-motor' ? 2 : 1);

/** The gyro's place in a drivetrain's port list. */
export const gyroIndex = (type: DeviceType): number => 2 * motorsPerSide(type);

function getDrivetrainConfigSteps(type: DeviceType): Step[] {
  const count = motorsPerSide(type);
  const sides = [
    ports('port_select1', 0, count, count > 1 ? 'Left Motors' : 'Left Motor'),
    ports('port_select2', count, count, count > 1 ? 'Right Motors' : 'Right Motor'),
  ];
  if (!type.gyroKinds) return sides;
  // Where only one kind of gyro takes a port, "on" can mean no other.
  const switchKey = type.gyroKinds.includes(GyroTypes.smart) ? 'hasGyro' : undefined;
  return [
    ...sides,
    { kind: 'gyro', key: 'port_select3_a' },
    { ...ports('port_select3_b', gyroIndex(type), 1, 'Gyro'), switchKey },
  ];
}

function portSteps(type: DeviceType): Step[] {
  if (type.portRequirement === 0 || presetOf(type)) return [];
  if (type.class === 'smartdrive') return getDrivetrainConfigSteps(type);
  if (type.class === 'RoboticArm') return [{ kind: 'arm', key: 'config_select' }];
  if (type.class === 'motor_group') {
    return [ports('port_select_a', 0, 1, 'First Motor'), ports('port_select_b', 1, 1, 'Second Motor')];
  }
  return [ports('port_select', 0, type.portRequirement)];
}

/** A device with nothing to choose still has one step, on which it is confirmed. */
export function stepsOf(type: DeviceType): Step[] {
  const steps = portSteps(type);
  return type.settingComponent || steps.length === 0
    ? [...steps, { kind: 'settings', key: 'settings' }]
    : steps;
}
