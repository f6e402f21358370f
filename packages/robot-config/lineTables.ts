/** Each line's table of devices is loaded only by the line that has them. */
import type { LineDevices } from './Manager/DeviceTypes';

const tables = {
  Kelda: () => import('./Kelda/KeldaDeviceTypes'),
  Torra: () => import('./Torra/TorraDeviceTypes'),
  Mibo: () => import('./Mibo/MiboDeviceTypes'),
  Pello: () => import('./Pello/PelloDeviceTypes'),
};

export type ConfigurableLine = keyof typeof tables;

export const loadLineDevices = async (line: ConfigurableLine): Promise<LineDevices> =>
  (await tables[line]()).devices;
