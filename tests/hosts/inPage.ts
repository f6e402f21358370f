/** Runs in a page before the program does: the host is `window.phone` or `window.shell`. */
import { type DesktopOptions, DesktopShell } from './desktop';
import { AndroidApp, IOSApp, type PhoneApp, type PhoneOptions } from './phone';

export type HostName = 'Android' | 'iOS' | 'desktop';

declare global {
  interface Window {
    hostName: HostName;
    hostOptions: PhoneOptions & DesktopOptions;
    phone: PhoneApp;
    shell: DesktopShell;
  }
}

const { hostName, hostOptions } = window;
const page = window as never;
if (hostName === 'desktop') window.shell = new DesktopShell(window, hostOptions).install();
else window.phone = new (hostName === 'iOS' ? IOSApp : AndroidApp)(page, hostOptions).install();
