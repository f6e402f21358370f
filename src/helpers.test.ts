/*
 * Pins down edge cases of the shared helpers, the version functions and the settings, mostly as
 * tables of input and expected result. `applySettings` writes to the one `settings` object that
 * the tests share, so a test sets or empties the fields it checks.
 */
import { expect, test, vi } from 'vitest';
import { formatAppVersionString, isNewerVersion } from './appVersionInfo';
import { cleanAction } from './GA';
import {
  didDeviceValueChange,
  ensureArrayBuffer,
  getAPIHost,
  getExtensionFromURI,
  getNameFromURI,
  safeLink,
} from './helpers';
import { getLogger } from './logger';
import { applySettings, servicesOf, settings } from './settings';

// The URL parser strips the leading space, so ' data:' is refused for its protocol. '' and
// '/home/' are refused because they do not parse without a base address.
test.each([
  ['https://example.org/help', 'https://example.org/help'],
  ['mailto:help@example.org', 'mailto:help@example.org'],
  ['javascript:alert(1)', undefined],
  ['file:///etc/passwd', undefined],
  [' data:text/html,x', undefined],
  // A service that has no address here.
  ['', undefined],
  ['/home/', undefined],
])('the address %s is opened only when it is a web or mail address', (address, expected) => {
  expect(safeLink(address)).toBe(expected);
});

test('a view becomes a buffer of just the bytes that it shows', () => {
  // The view covers bytes 2 to 5 of a ten-byte buffer. Handing out `view.buffer` itself would give
  // all ten.
  const view = new Uint8Array(Uint8Array.from([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]).buffer, 2, 4);
  expect([...new Uint8Array(ensureArrayBuffer(view))]).toEqual([2, 3, 4, 5]);
  expect(() => ensureArrayBuffer(5)).toThrow('Unable to convert data to ArrayBuffer');
});

// Missing or unreadable parts after the first become 0, but without a leading number there is no
// version to show.
test.each([
  ['4.67.0-6', '4.67.0'],
  ['5', '5.0.0'],
  ['4.x.2', '4.0.2'],
  ['beta', 'N/A'],
  ['', 'N/A'],
  [undefined, 'N/A'],
])('the version %s is shown as %s', (version, shown) => {
  expect(formatAppVersionString(version)).toBe(shown);
});

test('versions are compared number by number, without their build suffix', () => {
  // Compared as text, '4.10.0' would come before '4.9.9', since '1' sorts before '9'.
  expect(isNewerVersion('4.10.0', '4.9.9')).toBe(true);
  expect(isNewerVersion('4.67.0-9', '4.67.0-1')).toBe(false);
  expect(isNewerVersion('4.67.0', '0.0.0.0')).toBe(true);
});

test('names and extensions come from the last part of a path of any host', () => {
  expect(getNameFromURI('C:\\Users\\Mia\\my.square.dibbitblocks', 'dibbitblocks')).toBe('my.square');
  // The query is cut off first; otherwise the extension would be 'b'. The next path has no scheme,
  // so its '#' and '?' stay part of the names.
  expect(getExtensionFromURI('content://files/my.square.dibbitblocks?x=a.b')).toBe('dibbitblocks');
  expect(getNameFromURI('/class #2/why?/Robot #1.dibbitblocks', 'dibbitblocks')).toBe('Robot #1');
  expect(getExtensionFromURI('/folder.d/plain')).toBe('');
});

test('a device field counts as changed only from one device to another', () => {
  const block = { getFieldValue: () => 'Motor1' };
  // The same device, another device, and none: only the second is a change.
  expect(['Motor1', 'Motor2', ''].map((value) => didDeviceValueChange(block, 'MOTOR', value))).toEqual([
    false,
    true,
    false,
  ]);
  expect(didDeviceValueChange({ getFieldValue: () => null }, 'MOTOR', 'Motor2')).toBe(false);
});

test('a page from a classroom server uses that server', () => {
  applySettings({
    apiHost: 'https://api.example.org/',
    classroomServerSuffixes: ['.class.example'],
    unknown: 1,
    helpSite: 'javascript:x',
  });
  expect(settings.helpSite).toBe('');
  // The last two labels of the host are kept, so 'room4.class.example' leads to 'class.example'.
  // An unsupported browser or a host without the suffix gets `apiHost`, expected without its final
  // slash.
  expect(getAPIHost('room4.class.example', true)).toBe('https://api.class.example');
  expect(getAPIHost('room4.class.example', false)).toBe('https://api.example.org');
  expect(getAPIHost('localhost', true)).toBe('https://api.example.org');
});

// 'localhost.example' only begins like this computer's name, so plain http is refused for it.
test.each([
  ['http://content.example', ''],
  ['http://localhost.example', ''],
  ['http://localhost:8080', 'http://localhost:8080'],
  ['https://content.example/', 'https://content.example'],
])('firmware from %s is taken from "%s"', (contentServer, used) => {
  vi.spyOn(getLogger('settings'), 'error').mockReturnValue();
  // Emptied first, so that a refused address shows as '' and not as the value of the row before.
  settings.contentServer = '';
  applySettings({ contentServer });
  expect(settings.contentServer).toBe(used);
});

test('compiler and linter are reached over sockets, unencrypted only on this computer', () => {
  const opened = [
    'https://build.example/rpc/',
    'http://build.example',
    'wss://build.example',
    'http://localhost:81/c',
  ];
  // Plain http to another host is raised to wss, not refused; a final slash is dropped.
  expect(opened.map((compilerService) => servicesOf({ compilerService }).compilerService)).toEqual([
    'wss://build.example/rpc',
    'wss://build.example',
    'wss://build.example',
    'ws://localhost:81/c',
  ]);
});

test('the phone hosts get analytics names that they accept', () => {
  // The run ' - ' becomes a single underscore, not three.
  expect(cleanAction('Download Playground Image - Drawfield')).toBe('Download_Playground_Image_Drawfield');
});
