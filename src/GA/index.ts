/** Page analytics. Never disturbs the caller: an event that cannot be sent is dropped without a word. */
import { getLogger } from '../logger';
import { PlatformIsAndroid, PlatformIsIOS } from '../platformInfo';

type NativeAnalytics = (action: string, category: string, value: number, label?: string) => void;
type PageAnalytics = (command: 'event', action: string, details: Record<string, unknown>) => void;

const log = getLogger('GA');
let sendNative: NativeAnalytics | undefined;

/** The host bridge hands over its operation once it has loaded; until then events take the page's way. */
export function setNativeAnalytics(send: NativeAnalytics): void {
  sendNative = send;
}

/** The phone hosts take names without slashes, hyphens and blanks. */
export const cleanAction = (action: string): string =>
  action.replace(/[/-]/g, '').replace(/ {2}/g, ' ').replace(/ /g, '_');

export function sendGAEvent(action: string, category: string, value = 1, label?: string): void {
  log.debug('sendGAEvent', action, category, value, label);
  try {
    if ((PlatformIsIOS || PlatformIsAndroid) && sendNative) {
      sendNative(cleanAction(action), category, value, label);
      return;
    }
    const page = (globalThis as { gtag?: PageAnalytics }).gtag;
    page?.('event', action, { event_category: category, event_label: label, value });
  } catch {
    // Analytics are never worth an interruption.
  }
}
