/** Questions about a device's settings, answered the same way by the wizard, the declarations and the generators. */
import { type GyroType, GyroTypes, type PortType, PortTypes } from './enumerations';
import { log } from './log';
import type { ConfigurationBuffer, DeviceTypeRecord, Port, Settings } from './Manager/DeviceTypes';
import { RCSettings } from './settings';

/** As much of a device as these questions need. */
export interface DeviceSettings {
  setting?: Settings;
  deviceType?: Pick<DeviceTypeRecord, 'defaultSettings'>;
}
type Buffer = ConfigurationBuffer | null | undefined;
type Device = DeviceSettings | null | undefined;

/** The pending value, else the device's, else its type's default; an empty text counts as missing. */
export const getComputedSetting = <Fallback = null>(
  buffer: Buffer,
  device: Device,
  key: string,
  fallback: Fallback = null as Fallback,
): string | Fallback =>
  buffer?.setting?.[key] || device?.setting?.[key] || device?.deviceType?.defaultSettings?.[key] || fallback;

export const keyNotInSettings = (buffer: Buffer, device: Device, key: string): boolean =>
  !(key in (buffer?.setting ?? {})) && !(key in (device?.setting ?? {}));

/** The gyro kind of a drivetrain being edited. Projects saved before there were kinds only say `hasGyro`. */
export function getComputedDrivetrainGyroSetting(buffer: Buffer, device: Device): string {
  const kind = getComputedSetting(buffer, device, 'gyroType');
  if (kind && !keyNotInSettings(buffer, device, 'gyroType')) return kind;
  return getComputedSetting(buffer, device, 'hasGyro') === 'true' ? GyroTypes.threewire : GyroTypes.none;
}

const gyroPortTypes: Record<string, PortType> = {
  [GyroTypes.inertial]: PortTypes.smart,
  [GyroTypes.gps]: PortTypes.smart,
  [GyroTypes.threewire]: PortTypes.adi,
};

export const gyroPortType = (kind: string): PortType | null => gyroPortTypes[kind] ?? null;

export const getDrivetrainGyroPortType = (buffer: Buffer, device: Device): PortType | null =>
  gyroPortType(getComputedDrivetrainGyroSetting(buffer, device));

/** The kind of port that each place of a drivetrain's port list takes: its motors, then the gyro. */
export function getSubPortTypeMap(buffer: Buffer, device: Device): (PortType | null)[] {
  const motors = device?.deviceType?.defaultSettings?.type === '4-motor' ? 4 : 2;
  const gyro = RCSettings.targetIsKelda ? getDrivetrainGyroPortType(buffer, device) : PortTypes.smart;
  return [...Array<PortType>(motors).fill(PortTypes.smart), gyro];
}

/** The gyro kind of a stored drivetrain. The older key wins, since merging over the defaults leaves both. */
export function getGyroType(setting: Settings | null | undefined): GyroType {
  if (!setting) {
    log.warn('getGyroType(): Setting dictionary is undefined');
    return GyroTypes.none;
  }
  if ('hasGyro' in setting) {
    if (setting.hasGyro !== 'true') return GyroTypes.none;
    return RCSettings.targetIsKelda ? GyroTypes.threewire : GyroTypes.smart;
  }
  return (setting.gyroType || GyroTypes.none) as GyroType;
}

/** Whether the drivetrain's gyro is plugged into a port of its own. */
export const gyroTakesPort = (setting: Settings): boolean =>
  ![GyroTypes.none, GyroTypes.integrated].includes(getGyroType(setting) as 'none' | 'integrated');

/** The settings with exactly the keys that the device's type knows; missing and empty ones take the default. */
export function sanitizeSettingDict(setting: Settings, device: Device): Settings {
  const defaults = device?.deviceType?.defaultSettings;
  if (!setting || !defaults) return setting;
  return Object.fromEntries(Object.entries(defaults).map(([key, value]) => [key, setting[key] || value]));
}

export const isSet = (port: Port | undefined): port is number => Boolean(port);
