/*
 * Starts one line: its devices and its configuration data load side by side, then the data is
 * initialised and the shared RCSettings learn which names are taken. Those settings are global, so
 * a later start overwrites them. If either load fails, nothing is initialised or set.
 */
import { type ConfigurableLine, type LineDevices, loadLineDevices, RCSettings } from '@pelmora/robot-config';
import { reservedWords } from '../Core/programChecks';
import { getMainWorkspace } from '../Core/registry';

/**
 * Each module is imported when its function is called, so starting one line does not load the
 * others from here.
 */
const configData = {
  Kelda: async () => (await import('./Kelda_ConfigData')).Kelda_ConfigData,
  Torra: async () => (await import('./Torra_ConfigData')).Torra_ConfigData,
  Mibo: async () => (await import('./Mibo_ConfigData')).Mibo_ConfigData,
  Pello: async () => (await import('./Pello_ConfigData')).Pello_ConfigData,
};

/**
 * Case is ignored, so a variable "claw" also takes the name "Claw". Without a main workspace no
 * name is taken.
 */
const doesVariableExist = (name: string): boolean =>
  (getMainWorkspace()?.getVariableMap().getAllVariables() ?? []).some(
    (variable) => variable.getName().toLowerCase() === name.toLowerCase(),
  );

/** Lets the line's blocks follow its configuration, and answers the devices that its robot can have. */
export async function startDevices(line: ConfigurableLine): Promise<LineDevices> {
  const [devices, data] = await Promise.all([loadLineDevices(line), configData[line]()]);
  data.init();
  RCSettings.ReservedWords = reservedWords;
  RCSettings.doesVariableExist = doesVariableExist;
  return devices;
}
