import { getLogger, LoggerLevels } from '../../../logger';
import { WendalGenericSerial } from './WendalGenericComs';

const log = getLogger('WendalDummySerial');
log.setHistoryLogger('WENDAL').setLevel(LoggerLevels.INFO);

/** The driver's link until the real one has loaded, and for good on a host without serial ports. It never connects. */
export class WendalDummySerial extends WendalGenericSerial {
  readonly isWendalSupported = false;

  async open(): Promise<void> {
    log.info('there is no port to open');
  }
  async openEstablished(): Promise<void> {}
  async close(): Promise<void> {}
  send(): void {
    log.info('there is no port to send on');
  }
}
