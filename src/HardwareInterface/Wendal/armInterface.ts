/** The program's one driver of the workcell's arm, and its one updater. Both can be used before there is any link. */
import { loadOrvaneSerialPort } from '../HWInterface';
import { ArmPrivatePM } from './ArmPrivatePM';
import { WendalDummySerial } from './genericComs/WendalDummySerial';
import { log } from './log';
import { WendalUpdater } from './WendalUpdater';

/** Milliseconds between two requests for the status: a moving position reads smoothly. */
const STATUS_INTERVAL = 50;

export const armInterface = new ArmPrivatePM(new WendalDummySerial(), STATUS_INTERVAL);
export const armUpdater = new WendalUpdater(armInterface);

let loading: Promise<void> | undefined;

/** Gives the driver its real link, where the host has serial ports. Never fails; after a failure the next call tries again. */
export function loadArmLink(): Promise<void> {
  loading ??= attachLink().catch((error: unknown) => {
    loading = undefined;
    log.warn('the link of the arm could not be loaded:', error);
  });
  return loading;
}

async function attachLink(): Promise<void> {
  log.info('loading WendalOrvaneSerial interface');
  if (!(await loadOrvaneSerialPort())) return;
  const { WendalOrvaneSerial } = await import('./genericComs/WendalOrvaneSerial');
  log.debug('finished async import for WendalOrvaneSerial');
  const link = new WendalOrvaneSerial();
  armInterface.setConnectionInstance(link);
  armUpdater.attach(link.device);
}
