/** The host app goes into the background, and comes back. */
import { DispatcherEvent } from '../dispatcher';
import { GlobalEventSystem } from '../GlobalEventSystem';

export const onAppSuspendedEvent = new DispatcherEvent();
export const onAppBecomeActiveEvent = new DispatcherEvent();

/** What drives a robot hears of it first: its last commands need the link, which closes on the second event. */
export function appSuspended(): void {
  try {
    GlobalEventSystem.fireEvent('NATIVE.appSuspend');
  } finally {
    onAppSuspendedEvent.fire();
  }
}

export const appBecameActive = (): void => onAppBecomeActiveEvent.fire();
