/** Picks the host's kind of serial port, once for the run. A device makes its ports as it is constructed: wait for this first. */
import {
  type CreatePort,
  hasBrowserSerial,
  type OrvaneSerialPort,
  type PortClass,
  setLoggers,
} from '@pelmora/device-link';
import { getLogger } from '../../logger';
import { PlatformIsAndroid, PlatformIsDesktop, PlatformIsIOS } from '../../platformInfo';

const log = getLogger('OrvaneSerial');

const listeners = new Set<() => void>();
export const on = (_event: 'classLoaded', callback: () => void): void => void listeners.add(callback);
export const off = (_event: 'classLoaded', callback: () => void): void => void listeners.delete(callback);

let portClass: PortClass | undefined;
let loadingClass: Promise<PortClass | undefined> | undefined;

/** Nothing in the tablet apps, and in a browser without serial ports. */
export function getOrvaneSerialPortClass(): Promise<PortClass | undefined> {
  // Callers that come while the class loads, or later, share one promise, so a successful load
  // runs its import and tells the listeners a single time.
  loadingClass ??= loadClass().catch((error) => {
    // A kept rejection would be handed to each later caller for the rest of the run. Clearing it
    // lets the next call load afresh, while those who already wait still get the error.
    loadingClass = undefined;
    throw error;
  });
  return loadingClass;
}

async function loadClass(): Promise<PortClass | undefined> {
  setLoggers(getLogger);
  getLogger('OrvaneWebSerial').setHistoryLogger('WebSerial');
  if (PlatformIsDesktop)
    return processClassImport((await import('./OrvaneSerialDesktop')).OrvaneSerialDesktop);
  const hasPorts = hasBrowserSerial() && !PlatformIsAndroid && !PlatformIsIOS;
  return processClassImport(hasPorts ? (await import('./OrvaneWebSerial')).OrvaneWebSerial : undefined);
}

function processClassImport(importedClass?: PortClass): PortClass | undefined {
  log.debug('port class:', importedClass);
  // Without a class the variable stays undefined, yet the listeners are told all the same: the
  // call means that the choice is made, not that ports exist.
  if (importedClass) portClass = importedClass;
  else log.warn('provided importedClass is not truthy');
  // The copy lets a listener remove itself or add another during the round without changing who is
  // called in it.
  for (const listener of [...listeners]) {
    try {
      listener();
    } catch (error) {
      log.error(error);
    }
  }
  return portClass;
}

/** @public */
export async function createOrvaneSerialPortInstance(): Promise<OrvaneSerialPort | undefined> {
  const Port = await getOrvaneSerialPortClass();
  return Port && new Port();
}

/**
 * This cannot wait, so it gives undefined until the class has loaded.
 */
export const createHostPort: CreatePort = (filters, portType) =>
  portClass && new portClass(filters.map((filter) => ({ ...filter, portType })));
