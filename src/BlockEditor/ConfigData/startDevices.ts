import { type ConfigurableLine, type LineDevices, loadLineDevices } from '@pelmora/robot-config';

const configData = {
  Kelda: async () => (await import('./Kelda_ConfigData')).Kelda_ConfigData,
  Torra: async () => (await import('./Torra_ConfigData')).Torra_ConfigData,
  Mibo: async () => (await import('./Mibo_ConfigData')).Mibo_ConfigData,
  Pello: async () => (await import('./Pello_ConfigData')).Pello_ConfigData,
};

/** Lets the line's blocks follow its configuration, and answers the devices that its robot can have. */
export async function startDevices(line: ConfigurableLine): Promise<LineDevices> {
  const [devices, data] = await Promise.all([loadLineDevices(line), configData[line]()]);
  data.init();
  return devices;
}
