import { EventTable } from '../eventTable';
import { nextChance } from '../lateFiles';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import { PlatformIsAndroid, PlatformIsIOS } from '../platformInfo';
import type { HWInterfaceBase } from './HWInterfaceBase';

export {
  DeviceConnectionState,
  NimbrelFirmwareChannelType,
  OrvaneConnectionMethod,
  OrvaneProductTypes,
  orvaneDriveStickType,
  UpdateNeededOptions,
} from './types/HWEnums';

const log = getLogger('HWInterface');

export type InterfaceClass = new () => HWInterfaceBase;

/** Phone and tablet apps have no ports or Bluetooth of the browser's: there the host app reaches the robot. */
const findClass = () => currentLine.platform[PlatformIsAndroid || PlatformIsIOS ? 'app' : 'page'];

const events = new EventTable<{ interfaceLoaded: [] }>(log);
export const on = events.on.bind(events);
export const off = events.off.bind(events);

let actualInterface: HWInterfaceBase | undefined;
let interfaceIsLoaded = false;
let loadingInterface: Promise<HWInterfaceBase | undefined> | undefined;

export const isInterfaceLoaded = (): boolean => interfaceIsLoaded;

/**
 * The one object through which this run reaches its robot; nothing when this build or host has none. To open a
 * connection inside a click, get the object beforehand: browsers forget the click while it loads.
 */
export async function getInterface(): Promise<HWInterfaceBase | undefined> {
  if (interfaceIsLoaded) return actualInterface;
  loadingInterface ??= loadInterface().finally(() => {
    loadingInterface = undefined;
  });
  return loadingInterface;
}

/** For those who follow the robot from the start: a link that has not arrived is fetched again. */
export async function untilInterfaceIsLoaded(): Promise<void> {
  await getInterface();
  while (!interfaceIsLoaded) {
    await nextChance();
    await getInterface();
  }
}

async function loadInterface(load = findClass()): Promise<HWInterfaceBase | undefined> {
  try {
    return processInterfaceImport(await load?.());
  } catch (error) {
    log.warn('the robot interface could not be loaded; the next request tries again', error);
    return undefined;
  }
}

function processInterfaceImport(interfaceClass?: InterfaceClass): HWInterfaceBase | undefined {
  log.debug('interface class:', interfaceClass);
  try {
    if (interfaceClass) actualInterface = new interfaceClass();
  } catch (error) {
    log.warn('provided interfaceClass is not a constructor');
    log.debug(error);
  }
  interfaceIsLoaded = true;
  events.fireEvent('interfaceLoaded');
  return actualInterface;
}

/** A serial device makes its ports as it is constructed: whoever loads a class that holds one waits for this first. */
export async function loadOrvaneSerialPort() {
  return (await import('./ORVANESerial/OrvaneSerial')).getOrvaneSerialPortClass();
}
