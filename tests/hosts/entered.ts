/** For unit tests: the page finds itself in a host. What is imported afterwards is loaded anew, inside that host. */
import { vi } from 'vitest';
import { type DesktopOptions, DesktopShell } from './desktop';
import { AndroidApp, IOSApp, type PhoneOptions } from './phone';

const agents = {
  Android: 'Mozilla/5.0 (Linux; Android 14; Tablet) AppleWebKit/537.36 Chrome/126.0 Safari/537.36',
  iOS: 'Mozilla/5.0 (iPad; CPU OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
  desktop: 'Mozilla/5.0 (Windows NT 10.0) AppleWebKit/537.36 Chrome/126.0 Electron/31.0 Safari/537.36',
  browser: 'Mozilla/5.0 (Windows NT 10.0) AppleWebKit/537.36 Chrome/126.0 Safari/537.36',
};

export function enter(host: keyof typeof agents): void {
  vi.resetModules();
  vi.stubGlobal('navigator', { userAgent: agents[host], appVersion: agents[host], onLine: true });
  // Whatever a host puts into the page is taken away again after the test.
  for (const name of ['AndroidNativeInterface', 'webkit', 'desktopAPI']) vi.stubGlobal(name, undefined);
}

export function enterPhone(app: 'Android' | 'iOS', options?: PhoneOptions): AndroidApp | IOSApp {
  enter(app);
  const page = globalThis as never;
  return new (app === 'Android' ? AndroidApp : IOSApp)(page, options).install();
}

export function enterDesktop(options?: DesktopOptions): DesktopShell {
  enter('desktop');
  return new DesktopShell(globalThis, options).install();
}
