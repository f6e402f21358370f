import { expect, test } from 'vitest';
import { safariRunsPython } from './browserCheck';
import { detect, findSafariVersion, type HostWindow, OS, Platform, WebBrowsers } from './platformInfo';

const agents = {
  ipadDesktopMode:
    'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1 Version/16.4 Safari/605.1',
  chromeWindows: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/126.0 Safari/537.36',
  edge: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/126.0 Safari/537.36 Edg/126.0',
  opera: 'Mozilla/5.0 (Windows NT 10.0) AppleWebKit/537.36 Chrome/126.0 Safari/537.36 OPR/110.0',
  linux: 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 Chrome/126.0 Safari/537.36',
  chromebook: 'Mozilla/5.0 (X11; CrOS x86_64 15633.69.0) AppleWebKit/537.36 Chrome/126.0 Safari/537.36',
};
const page = (userAgent: string, touch = 0, rest: Partial<HostWindow> = {}): HostWindow => ({
  navigator: { userAgent, maxTouchPoints: touch, platform: '', appVersion: userAgent },
  chrome: {},
  ...rest,
});

test.each<[string, HostWindow, OS, Platform, WebBrowsers]>([
  ['an iPad in desktop mode', page(agents.ipadDesktopMode, 5), OS.iOS, Platform.Unknown, WebBrowsers.Safari],
  ['a Mac', page(agents.ipadDesktopMode), OS.MacOS, Platform.Unknown, WebBrowsers.Safari],
  [
    'the iOS app',
    page(agents.ipadDesktopMode, 5, { webkit: { messageHandlers: { selectFileToOpen: {} } } }),
    OS.iOS,
    Platform.iOS,
    WebBrowsers.None,
  ],
  [
    'the Android app',
    page('Mozilla/5.0 (Linux; Android 14) Chrome/126.0', 5, { AndroidNativeInterface: {} }),
    OS.Android,
    Platform.Android,
    WebBrowsers.None,
  ],
  ['Chrome on Windows', page(agents.chromeWindows), OS.Windows, Platform.Unknown, WebBrowsers.Chrome],
  ['Edge, which also says Chrome', page(agents.edge), OS.Windows, Platform.Unknown, WebBrowsers.ChromiumEdge],
  [
    'Opera, which also says Chrome',
    page(agents.opera, 0, { opr: {} }),
    OS.Windows,
    Platform.Unknown,
    WebBrowsers.Opera,
  ],
  [
    'an Android tablet in desktop mode',
    page(agents.linux, 10),
    OS.Android,
    Platform.Unknown,
    WebBrowsers.Chrome,
  ],
  ['a Linux machine', page(agents.linux), OS.Unknow, Platform.Unknown, WebBrowsers.Chrome],
  [
    'a Chromebook with a touch screen',
    page(agents.chromebook, 10),
    OS.ChromeOS,
    Platform.Unknown,
    WebBrowsers.Chrome,
  ],
  [
    'the desktop shell',
    page(agents.chromeWindows, 0, { process: { type: 'renderer' } }),
    OS.Windows,
    Platform.DesktopWindows,
    WebBrowsers.None,
  ],
  ['nothing known at all', {}, OS.Unknow, Platform.Unknown, WebBrowsers.None],
])('%s is told apart', (_name, host, os, platform, browser) => {
  expect(detect(host)).toMatchObject({ os, platform, browser });
});

test('Python in the page starts with Safari 13.1', () => {
  expect(findSafariVersion({ userAgent: agents.ipadDesktopMode })).toBe('16.4');
  expect(findSafariVersion({ userAgent: agents.chromeWindows })).toBe(-1);
  expect(['9.1', '13.0', '13.1', '14', '16.4'].map(safariRunsPython)).toEqual([
    false,
    false,
    true,
    true,
    true,
  ]);
});
