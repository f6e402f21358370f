import { whyNoDevice, whyNotAllowed } from '@pelmora/host-detection';
import type { TextKey } from '../textKeys';

/** Why the browser's list of ports, shown at that time, opened none, as the key of a text. Nothing if nobody chose one. */
export function whyNoPort<Busy extends TextKey>(error: unknown, shown: number, busy: Busy) {
  const reason = whyNoDevice(error, shown);
  if (reason === 'notChosen') return undefined;
  return reason === 'notAllowed' ? whyNotAllowed('controller.notAllowed') : busy;
}
