/**
 * The host that the page runs in, the operating system underneath and, in a plain browser, the browser: worked out once
 * when this module loads. `detect` is the same work on a given window, for tests.
 */
import { getLogger } from './logger';

export enum Platform {
  Android = 0,
  iOS = 1,
  ChromeOS = 2,
  LegacyShellmacOS = 3,
  LegacyShellWindows = 4,
  LegacyShellUnknown = 5,
  DesktopMacOS = 6,
  DesktopWindows = 7,
  DesktopUnknown = 8,
  /** A plain browser; also the fallback. */
  Unknown = 9,
}

export enum OS {
  Windows = 0,
  Android = 1,
  ChromeOS = 2,
  iOS = 3,
  MacOS = 4,
  Unknow = 5,
}

export enum WebBrowsers {
  Safari = 0,
  Firefox = 1,
  Chrome = 2,
  ChromiumEdge = 3,
  Edge = 4,
  InternetExplorer = 5,
  Opera = 6,
  Silk = 7,
  None = 8,
}
export { WebBrowsers as WebBrosers };

const log = getLogger('platformInfo');

/** What detection reads of the page. Everything is optional, since each host offers other parts of it. */
export interface HostWindow {
  navigator?: { userAgent?: string; appVersion?: string; platform?: string; maxTouchPoints?: number };
  process?: { type?: string; platform?: string; versions?: Record<string, string | undefined> };
  AndroidNativeInterface?: unknown;
  webkit?: { messageHandlers?: Record<string, unknown> };
  /** The older desktop shell's runtime object. */
  nw?: unknown;
  chrome?: { runtime?: { id?: string } };
  opr?: unknown;
}

export interface HostInfo {
  os: OS;
  platform: Platform;
  browser: WebBrowsers;
}

const detectOS = (host: HostWindow): OS => {
  const agent = (host.navigator?.userAgent ?? '').toLowerCase();
  const touchPoints = host.navigator?.maxTouchPoints ?? 0;
  if (agent.includes('win')) return OS.Windows;
  if (agent.includes('android')) return OS.Android;
  if (agent.includes('cros')) return OS.ChromeOS;
  if (/iPad|iPhone|iPod/.test(host.navigator?.platform ?? '')) return OS.iOS;
  // An iPad in desktop mode names itself a Mac, but no Mac has a touch screen.
  if (agent.includes('mac')) return touchPoints > 2 ? OS.iOS : OS.MacOS;
  // So does an Android tablet, which names itself a Linux machine.
  return agent.includes('linux') && touchPoints > 2 ? OS.Android : OS.Unknow;
};

export function isDesktop(host: HostWindow = globalThis as HostWindow): boolean {
  return (
    host.process?.type === 'renderer' ||
    Boolean(host.process?.versions?.electron) ||
    /electron/i.test(host.navigator?.userAgent ?? '')
  );
}

const detectPlatform = (host: HostWindow, os: OS): Platform => {
  if (host.navigator?.appVersion?.includes('Android') && host.AndroidNativeInterface) return Platform.Android;
  if (host.webkit?.messageHandlers?.selectFileToOpen) return Platform.iOS;
  if (isDesktop(host)) {
    if (os === OS.MacOS) return Platform.DesktopMacOS;
    return os === OS.Windows ? Platform.DesktopWindows : Platform.DesktopUnknown;
  }
  if (host.nw) {
    if (host.process?.platform === 'darwin') return Platform.LegacyShellmacOS;
    return host.process?.platform === 'win32' ? Platform.LegacyShellWindows : Platform.LegacyShellUnknown;
  }
  if (host.chrome?.runtime?.id) return Platform.ChromeOS;
  return Platform.Unknown;
};

const detectBrowser = (host: HostWindow, platform: Platform): WebBrowsers => {
  if (platform !== Platform.Unknown) return WebBrowsers.None;
  const agent = (host.navigator?.userAgent ?? '').toLowerCase();
  // The order matters: Edge and Opera also say "chrome", and Chrome also says "safari".
  if (agent.includes('silk')) return WebBrowsers.Silk;
  if (agent.includes('edge')) return WebBrowsers.Edge;
  if (agent.includes('edg')) return WebBrowsers.ChromiumEdge;
  if (agent.includes('opr') && host.opr) return WebBrowsers.Opera;
  if (agent.includes('chrome') && host.chrome) return WebBrowsers.Chrome;
  if (agent.includes('trident')) return WebBrowsers.InternetExplorer;
  if (agent.includes('firefox')) return WebBrowsers.Firefox;
  if (agent.includes('safari')) return WebBrowsers.Safari;
  return WebBrowsers.None;
};

export function detect(host: HostWindow): HostInfo {
  const os = detectOS(host);
  const platform = detectPlatform(host, os);
  log.debug('current platform is', Platform[platform]);
  return { os, platform, browser: detectBrowser(host, platform) };
}

/** The Safari version text after the word "version" (or "safari"), or -1 when the agent is another browser's. */
export function findSafariVersion(navigator = globalThis.navigator as HostWindow['navigator']): string | -1 {
  const agent = (navigator?.userAgent ?? '').toLowerCase();
  if (!agent.includes('safari') || agent.includes('chrome')) return -1;
  const word = agent.includes('version') ? 'version' : 'safari';
  const text = agent.slice(agent.indexOf(word) + word.length + 1);
  const version = (text.split(';')[0] ?? '').split(' ')[0] ?? '';
  const found = Number.isNaN(Number.parseInt(version, 10))
    ? String(Number.parseInt(navigator?.appVersion ?? '', 10))
    : version;
  log.debug('Safari', found);
  return found;
}

const current = detect(globalThis as HostWindow);

export const currentOS = current.os;
export const currentPlatform = current.platform;
export const currentBrowser = current.browser;

export const PlatformIsDesktop =
  currentPlatform === Platform.DesktopMacOS ||
  currentPlatform === Platform.DesktopWindows ||
  currentPlatform === Platform.DesktopUnknown;
export const PlatformIsIOS = currentPlatform === Platform.iOS;
export const PlatformIsAndroid = currentPlatform === Platform.Android;
export const OSisWindows = currentOS === OS.Windows;
export const OSisMac = currentOS === OS.MacOS;
export const OSisiOS = currentOS === OS.iOS;
export const OSisAndroid = currentOS === OS.Android;
export const OSisChromeOS = currentOS === OS.ChromeOS;

export const safariVersion = findSafariVersion();
export const isSafari = safariVersion !== -1;

const browserNames: Record<WebBrowsers, string> = {
  [WebBrowsers.Safari]: 'Safari',
  [WebBrowsers.Firefox]: 'Firefox',
  [WebBrowsers.Chrome]: 'Chrome',
  [WebBrowsers.ChromiumEdge]: 'Edge',
  [WebBrowsers.Edge]: 'Edge',
  [WebBrowsers.InternetExplorer]: 'Internet Explorer',
  [WebBrowsers.Opera]: 'Opera',
  [WebBrowsers.Silk]: 'Silk',
  [WebBrowsers.None]: 'Unknown',
};
export const browserName = browserNames[currentBrowser];

/** The browsers that the program is tested in. Robots need Chrome or Edge, since only those have Bluetooth. */
export const isSupportedBrowser = [
  WebBrowsers.Chrome,
  WebBrowsers.ChromiumEdge,
  WebBrowsers.Safari,
  WebBrowsers.Firefox,
].includes(currentBrowser);

/** Blocks that hold Python text need a keyboard and a large screen. */
export const isSwitchSupportedOnDevice = !OSisiOS && !OSisAndroid;

/** A plain browser on an Android or iOS device, as opposed to the host apps there. */
export function isMobileBrowser(): boolean {
  if (!OSisAndroid && !OSisiOS) {
    log.info('not android or ios');
    return false;
  }
  if (currentPlatform !== Platform.Unknown) return false;
  log.info('mobile browser detected');
  return true;
}

const osNames: Record<OS, string> = {
  [OS.Windows]: 'Windows',
  [OS.Android]: 'Android',
  [OS.ChromeOS]: 'ChromeOS',
  [OS.iOS]: 'iOS',
  [OS.MacOS]: 'macOS',
  [OS.Unknow]: 'Unknown',
};
export const getOSString = (): string => osNames[currentOS];
