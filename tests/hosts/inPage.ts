/** Runs in a page before the program does: the host is `window.host`. */
import { type DesktopOptions, DesktopShell } from './desktop';
import { AndroidApp, IOSApp, type PhoneOptions } from './phone';

export type HostName = 'Android' | 'iOS' | 'desktop';

declare global {
  interface Window {
    hostName: HostName;
    hostOptions: PhoneOptions & DesktopOptions;
    host: AndroidApp & IOSApp & DesktopShell;
  }
}

const hosts = { Android: AndroidApp, iOS: IOSApp, desktop: DesktopShell };
window.host = new hosts[window.hostName](window as never, window.hostOptions).install() as never;
