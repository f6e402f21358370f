/*
 * Fits the host app's Bluetooth link to the competition controller: the answer to a play command
 * is passed on as it came, and an advertising error is both fired as an event and put before the
 * person.
 */
import { MODALCONTROL } from '../../../controls/dialogs';
import { inTurn } from '../../../controls/dialogs/inTurn';
import { DispatcherEvent } from '../../../dispatcher';
import { i18n } from '../../../i18n';
import type { NoticeOf } from '../../../nativeInterface';
import { overHostBluetooth } from '../overHostBluetooth';
import { KeldaInterface } from './KeldaInterface';

type AdvertisingError = NoticeOf<'onOrvaneBLEAdvertisingError'>;

/** The competition controller in the phone and tablet apps. */
export class KeldaNativeBLE extends overHostBluetooth(KeldaInterface) {
  readonly onBLEAdvertisingErrorEvent = new DispatcherEvent<AdvertisingError>();

  /** This controller's app says whether the program has started. */
  protected override readPlayAnswer(answer: unknown): unknown {
    return answer;
  }

  onOrvaneBLEAdvertisingError(error: AdvertisingError): void {
    this.onBLEAdvertisingErrorEvent.fire(error);
    // An empty message falls back to the translated text as well, which `??` would not do.
    const message = error.message || i18n.t('controller.advertisingError');
    void inTurn(() => MODALCONTROL.showAdvertisingError(message, error.code));
  }
}
