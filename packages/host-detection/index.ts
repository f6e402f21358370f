/** Tells the hosts, the operating systems and the browsers apart by what a page sees of them. */

export enum Platform {
  Android = 0,
  iOS = 1,
  /** The browser-app runtime. */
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

const detectOS = ({ navigator }: HostWindow): OS => {
  const agent = (navigator?.userAgent ?? '').toLowerCase();
  if (agent.includes('win')) return OS.Windows;
  if (agent.includes('android')) return OS.Android;
  if (agent.includes('cros')) return OS.ChromeOS;
  if (/iPad|iPhone|iPod/.test(navigator?.platform ?? '')) return OS.iOS;
  // An iPad in desktop mode names itself a Mac, but no Mac has a touch screen.
  if (agent.includes('mac')) return (navigator?.maxTouchPoints ?? 0) > 2 ? OS.iOS : OS.MacOS;
  return OS.Unknow;
};

export const isDesktop = (host: HostWindow = globalThis as HostWindow): boolean =>
  host.process?.type === 'renderer' ||
  Boolean(host.process?.versions?.electron) ||
  /electron/i.test(host.navigator?.userAgent ?? '');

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
  return host.chrome?.runtime?.id ? Platform.ChromeOS : Platform.Unknown;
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
  return agent.includes('safari') ? WebBrowsers.Safari : WebBrowsers.None;
};

export function detect(host: HostWindow): HostInfo {
  const os = detectOS(host);
  const platform = detectPlatform(host, os);
  return { os, platform, browser: detectBrowser(host, platform) };
}

/** Another site's page holds this one in a frame. Much that browsers forbid it there, they allow it in a tab of its own. */
export function isInOtherPage(): boolean {
  try {
    return Boolean(globalThis.top) && !globalThis.top?.document;
  } catch {
    return true;
  }
}

/** Browsers let only pages with a secure address reach robots: on others, the reason for a missing way is not the browser. */
export function whyNoRobots<Key extends string>(
  ofBrowser: Key,
): Key | 'Address without https' | 'robot.inOtherPage' {
  if (globalThis.isSecureContext !== false) return ofBrowser;
  // The page around it has an address without https.
  return location.protocol === 'https:' && isInOtherPage() ? 'robot.inOtherPage' : 'Address without https';
}

/** Why a page may not reach robots although its browser could. `otherwise` is for its settings, and those of its server. */
export const whyNotAllowed = <Key extends string>(otherwise: Key): Key | 'robot.inOtherPage' =>
  isInOtherPage() ? 'robot.inOtherPage' : otherwise;

/** Nobody reads a list and leaves it within so many milliseconds. */
const fastestAnswer = 250;

/**
 * Why a browser's list of devices, shown at that time, brought none. Where its settings forbid the list, it says that nobody has
 * chosen, and says so at once.
 */
export function whyNoDevice(error: unknown, shown = 0): 'notAllowed' | 'notChosen' | 'notOpened' {
  const name = Object(error).name;
  if (name === 'SecurityError' || name === 'NotAllowedError') return 'notAllowed';
  if (name !== 'NotFoundError') return 'notOpened';
  return Date.now() - shown < fastestAnswer ? 'notAllowed' : 'notChosen';
}
