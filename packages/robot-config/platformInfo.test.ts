import { describe, expect, it, vi } from 'vitest';
import { detect, type HostWindow, isOnline, OS, Platform, WebBrowsers } from './platformInfo';
import { RCSettings } from './settings';

const agent = (userAgent: string, maxTouchPoints = 0): HostWindow => ({
  navigator: { userAgent, maxTouchPoints },
});
const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605 Version/16.1 Safari/605';

describe('host detection', () => {
  it.each<[string, HostWindow, OS, Platform, WebBrowsers]>([
    ['a Mac', agent(mac), OS.MacOS, Platform.Unknown, WebBrowsers.Safari],
    ['an iPad in desktop mode', agent(mac, 5), OS.iOS, Platform.Unknown, WebBrowsers.Safari],
    [
      'the iOS app on that iPad',
      { ...agent(mac, 5), webkit: { messageHandlers: { selectFileToOpen: {} } } },
      OS.iOS,
      Platform.iOS,
      WebBrowsers.None,
    ],
    [
      'a browser named after two others',
      { ...agent('Mozilla/5.0 (Windows NT 10.0) Chrome/120 Safari/537 Edg/120'), chrome: {} },
      OS.Windows,
      Platform.Unknown,
      WebBrowsers.ChromiumEdge,
    ],
    [
      'the older desktop shell',
      { ...agent('Mozilla/5.0 (Windows NT 10.0) Chrome/90'), nw: {}, process: { platform: 'win32' } },
      OS.Windows,
      Platform.LegacyShellWindows,
      WebBrowsers.None,
    ],
  ])('knows %s', (_, host, os, platform, browser) => {
    expect(detect(host)).toEqual({ os, platform, browser });
  });
});

describe('the online check', () => {
  const online = (reachable: string[], onLine = true) => {
    const fetch = vi.fn(async (url: string) => {
      if (!reachable.includes(url)) throw new TypeError('unreachable');
      return { ok: true };
    });
    vi.stubGlobal('navigator', { onLine });
    vi.stubGlobal('fetch', fetch);
    RCSettings.onlineCheckUrls = { reference: 'https://first.test', backup: 'https://second.test' };
    return fetch;
  };

  it('asks nobody while the browser is offline', async () => {
    const fetch = online(['https://first.test'], false);
    expect(await isOnline(true)).toBe(false);
    expect(fetch).not.toHaveBeenCalled();
  });

  it('asks the backup only when told to', async () => {
    online(['https://second.test']);
    expect(await isOnline()).toBe(false);
    expect(await isOnline(true)).toBe(true);
  });
});
