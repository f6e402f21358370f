/**
 * The host that the page runs in, the operating system underneath and, in a plain browser, the browser: worked out once
 * when this module loads. `detect` is the same work on a given window, for tests.
 */
import {
  detect as detectHost,
  type HostInfo,
  type HostWindow,
  OS,
  Platform,
  WebBrowsers,
} from '@pelmora/host-detection';
import { getLogger } from './logger';

export {
  type HostWindow,
  isDesktop,
  OS,
  Platform,
  WebBrowsers,
  /** @public */ WebBrowsers as WebBrosers,
} from '@pelmora/host-detection';

const log = getLogger('platformInfo');

/** An Android tablet in desktop mode names itself a Linux machine, but few of those have a touch screen. */
const isTabletInDisguise = ({ navigator }: HostWindow): boolean =>
  /linux/i.test(navigator?.userAgent ?? '') && (navigator?.maxTouchPoints ?? 0) > 2;

export function detect(host: HostWindow): HostInfo {
  const found = detectHost(host);
  log.debug('current platform is', Platform[found.platform]);
  return found.os === OS.Unknow && isTabletInDisguise(host) ? { ...found, os: OS.Android } : found;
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

/** Where nothing but fingers points at the page there is rarely a keyboard either, and nobody is told of keys. */
export const showsKeys = (): boolean => !globalThis.matchMedia?.('(any-hover: none)').matches;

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

/** A plain browser on an Android or iOS device, as opposed to the host apps there. @public */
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
