/*
 * Gives `detect` hand-made page objects and `whyNoDevice` an error with the age of the list, one
 * table row per case, so no real browser is needed.
 */
import { describe, expect, it } from 'vitest';
import { detect, type HostWindow, OS, Platform, WebBrowsers, whyNoDevice } from './index';

/**
 * With 0 touch points the Mac agent stays a Mac; 5 is above the limit of 2 and makes it iOS.
 */
const agent = (userAgent: string, maxTouchPoints = 0): HostWindow => ({
  navigator: { userAgent, maxTouchPoints },
});
const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605 Version/16.1 Safari/605';

describe('host detection', () => {
  // A browser is named only while the platform is Unknown. An empty `chrome` has no runtime id, so
  // the Edge row stays Unknown.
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

// Times count only for NotFoundError: 9 ms is under the limit of 250, 1000 ms is over it.
it.each([
  ['notAllowed', 'SecurityError', 5],
  // A school's settings forbid the list.
  ['notAllowed', 'NotFoundError', 9],
  ['notChosen', 'NotFoundError', 1000],
  ['notOpened', 'NetworkError', 1000],
])('%s: %s after %i ms', (reason, name, time) => {
  expect(whyNoDevice(new DOMException('', name), Date.now() - time)).toBe(reason);
});
