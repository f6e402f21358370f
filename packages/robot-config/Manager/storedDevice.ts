import type { Port, Settings } from './DeviceTypes';

/** One device as a project file holds it. */
export interface StoredDevice {
  port: Port[];
  name: string;
  customName: boolean;
  deviceType: string;
  deviceClass: string;
  setting: Settings;
  /** Left out where a device has never had a 3-wire source. */
  triportSourcePort?: number | null;
  /** What this program does not know of the record. It is written back. */
  unknown?: Record<string, unknown>;
}

const readPort = (port: unknown): Port => {
  if (port === null || port === undefined || port === '') return null;
  const number = Number(port);
  return Number.isInteger(number) && number >= 0 ? number : null;
};

const readSetting = (value: unknown): string =>
  typeof value === 'object' ? JSON.stringify(value) : String(value);

/** A device of a project file, or null when the value is not one. Files of older programs may hold numbers and switches. */
export function readStoredDevice(value: unknown): StoredDevice | null {
  if (typeof value !== 'object' || value === null) return null;
  const { port, name, customName, deviceType, deviceClass, setting, triportSourcePort, ...unknown } =
    value as Record<string, unknown>;
  if (typeof deviceType !== 'string' || typeof name !== 'string') return null;
  const source = triportSourcePort === undefined ? {} : { triportSourcePort: readPort(triportSourcePort) };
  return {
    port: (Array.isArray(port) ? port : [port]).map(readPort),
    name,
    customName: customName === true,
    deviceType,
    deviceClass: typeof deviceClass === 'string' ? deviceClass : '',
    setting: Object.fromEntries(
      Object.entries(setting ?? {})
        .filter(([, each]) => each !== null && each !== undefined)
        .map(([key, each]) => [key, readSetting(each)]),
    ),
    ...source,
    unknown,
  };
}
