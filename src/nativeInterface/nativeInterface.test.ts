/*
 * Runs the bridge against a fake host app that records each request and answers only when a test
 * does so. `enterSilent` prepares the host's global objects, then loads the bridge and hands back
 * its exports together with the recorded calls. The tests follow a request from its arguments to
 * the host's call, and from the answer, refusal or silence back to its promise. The last one goes
 * the other way, from the host's notices to a receiver. Timers are faked, so that waiting for
 * hours costs no time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { enter } from '../../tests/hosts/entered';

type Bridge = typeof import('./index');
type Host = Bridge['nativeInterface'];

/**
 * One request as the host got it. On Android `args` is the list of values after the id; on iOS it
 * is the payload without its `promiseID`.
 */
interface Call {
  id: string;
  name: string;
  args: unknown;
}

/** A host that writes down every request of the page, whatever its name, and leaves the answers to the test. */
async function enterSilent(host: 'Android' | 'iOS' | 'browser') {
  enter(host);
  const calls: Call[] = [];
  // The proxy answers to any property name with a recorder for that name, so a test sees which
  // method or handler the bridge picked, even a wrong one.
  const record = (make: (name: string) => unknown) =>
    new Proxy({}, { get: (_, name) => make(String(name)), has: () => true });
  if (host === 'Android') {
    vi.stubGlobal(
      'AndroidNativeInterface',
      record(
        (name) =>
          (id: string, ...args: unknown[]) =>
            calls.push({ id, name, args }),
      ),
    );
  }
  if (host === 'iOS') {
    const postMessage = (name: string) => ({
      postMessage: ({ promiseID: id, ...args }: { promiseID: string }) => calls.push({ id, name, args }),
    });
    vi.stubGlobal('webkit', { messageHandlers: record(postMessage) });
  }
  // Loaded last, because `index` settles its host app once while loading; a host entered
  // afterwards would not be noticed.
  return { calls, ...(await import('./index')) };
}

const buttons = [true, false, false, true];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('each answer settles its own request, in whatever order they come', async () => {
  const { nativeInterface: host, calls, promises, resolveNativePromise } = await enterSilent('Android');
  // Requests reach the host before this line ends, so `calls[0]` to `calls[2]` belong to `first`
  // to `third`.
  const [first, second, third] = [host.doesFileExist('a'), host.doesFileExist('b'), host.readNativeFile('c')];
  // `third` fails while the test still awaits the other two. Without a handler by then, it would
  // count as an unhandled rejection; the later check still sees the failure.
  third.catch(() => {});
  resolveNativePromise(calls[2]!.id, 'no such file', true);
  resolveNativePromise(calls[1]!.id, true, false);
  // A second answer to the same id and one to an unknown id must both pass without effect:
  // `second` stays true.
  resolveNativePromise(calls[1]!.id, false, false);
  resolveNativePromise('never asked', 1);
  resolveNativePromise(calls[0]!.id, false, false);
  expect(await Promise.all([first, second])).toEqual([false, true]);
  // The host's own text, not an error made from it.
  await expect(third).rejects.toBe('no such file');
  expect(promises.size).toBe(0);
});

// Each row holds a title, the call, and what Android and iOS should receive; null leaves that host
// out. Android takes values by position, iOS takes named fields. In the row for what is left out,
// only 2 is given, and the defaults fill the second and third places with 50 and 25.
test.each<[string, (host: Host) => Promise<unknown>, unknown[] | null, [string, object] | null]>([
  [
    'a message without arguments',
    (host) => host.PelloDibbitBLEStopScriptEngine(),
    ['BLEStopScriptEngine'],
    ['BLEStopScriptEngine', {}],
  ],
  [
    'a command line',
    (host) => host.PelloDibbitBLESendAndExecuteDibbitCommand('DRIVE 50'),
    ['sendDibbitCommand', 'DRIVE 50'],
    ['sendDibbitCommand', { command: 'DRIVE 50' }],
  ],
  [
    'what is left out',
    (host) => host.PelloDibbitBLESendPelloControllerJoysticPreset(2),
    ['sendPelloControllerJoystick', 2, 50, 25],
    ['sendPelloControllerJoystick', { newType: 2, driveSensi: 50, turnSensi: 25 }],
  ],
  [
    'button states',
    (host) => host.PelloDibbitBLESendPelloControllerValues(1, 2, 3, 4, buttons),
    ['sendPelloControllerValues', 1, 2, 3, 4, JSON.stringify(buttons)],
    ['sendPelloControllerValues', { leftX: 1, leftY: 2, rightX: 3, rightY: 4, buttons }],
  ],
  [
    'a slot number',
    (host) => host.orvaneBLERunProgram(3),
    ['orvaneBLERunProgram', '3'],
    ['orvaneBLERunProgram', { slotNumber: 3 }],
  ],
  [
    'a download',
    (host) => host.orvaneBLEDownloadFile('RA==', 'N', 'E'),
    ['orvaneBLEDownloadFile', 'N', 'E', 'RA=='],
    ['orvaneBLEDownloadFile', { binData: 'RA==', name: 'N', ext: 'E' }],
  ],
  [
    "a file's text",
    (host) => host.writeNativeFile('file', 'Grüße'),
    ['writeFile', 'file', 'Grüße'],
    ['writeFile', { file: 'file', fileData: 'R3LDvMOfZQ==' }],
  ],
  [
    'a file to open',
    (host) => host.selectFileToOpen('dibbitblocks'),
    ['selectFileToOpen', 'dibbitblocks'],
    ['selectFileToOpen', {}],
  ],
  [
    "the app's own picture",
    (host) => host.readLocalImageResourceIOS('../static/img/a.png'),
    null,
    ['readLocalImageResource', { resourcePath: 'img/a.png' }],
  ],
])('%s crosses as each app takes it', async (_, call, android, ios) => {
  for (const [name, expected] of [
    ['Android', android],
    ['iOS', ios],
  ] as const) {
    if (!expected) continue;
    const { nativeInterface, calls } = await enterSilent(name);
    // Nobody answers here; the check is about the recorded request, so a failure of the promise
    // itself is swallowed.
    void call(nativeInterface).catch(() => {});
    const { name: asked, args } = calls[0] ?? {};
    expect(name === 'Android' ? [asked, ...(args as unknown[])] : [asked, args]).toEqual(expected);
  }
});

const common = 'not running on andriod or iOS';
// The refusals stand in the order browser, Android, iOS. An undefined or absent one means that
// this host is not checked, as with Android for `hasLocation`.
test.each<[keyof Host, browser: string, android?: string, ios?: string]>([
  ['PelloDibbitBLEConnectToDevice', common],
  ['PelloDibbitBLESendSensorMode', 'not running on android or iOS'],
  ['orvaneBLESendUserMessage', 'not running on iOS', 'not running on iOS'],
  ['orvaneBLEEraseFile', 'not running on iOS or Android'],
  ['orvaneBLEIsProgramRunning', 'not running on supported system', 'not running on supported system'],
  ['orvaneBLEEnableAprilTagDetection', 'not running on iOS', 'Not supported for Android'],
  ['hasLocation', 'not running on andriod', undefined, 'not running on andriod'],
  ['getProjectName', common, undefined, common],
  ['renameNativeFile', common, common],
  ['getFileSystemLog', 'not running on iOS', 'not running on iOS'],
  [
    'ReadImageFromRobot',
    'ReadImageFromRobot not running on Android or iOS',
    'ReadImageFromRobot not yet supported on Android',
  ],
])('%s is refused where no app carries it', async (name, ...refusals) => {
  for (const [index, host] of (['browser', 'Android', 'iOS'] as const).entries()) {
    if (refusals[index] === undefined) continue;
    const { nativeInterface, calls, promises } = await enterSilent(host);
    // A refusal is thrown as the bare string, hence `toBe` and an exact spelling. It comes before
    // the host is called, so neither a call nor a waiting promise may remain.
    await expect((nativeInterface[name] as () => Promise<unknown>)()).rejects.toBe(refusals[index]);
    expect([calls.length, promises.size]).toEqual([0, 0]);
  }
});

test('a silent app ends every wait but a choice; one that slept with the page gets its time anew', async () => {
  const { nativeInterface: host, calls, HostSilentError, resolveNativePromise } = await enterSilent('iOS');
  const ends: string[] = [];
  // Writes down how each request ends, in order of time. `HostSilentError` has to come from the
  // same load of the bridge as `host`, or `instanceof` would not know it.
  const follow = (what: string, call: Promise<unknown>) =>
    call.then(
      () => ends.push(`${what} answered`),
      (error) => ends.push(error instanceof HostSilentError ? `${what} given up` : String(error)),
    );
  void follow('picker', host.selectFileToOpen(''));
  void follow('write', host.writeNativeFile('file', 'text'));
  void follow('command', host.PelloDibbitBLESendAndExecuteDibbitCommand('END'));
  await vi.advanceTimersByTimeAsync(5000);
  expect(ends).toEqual(['command given up']);
  // Moves the clock on by an hour without running any timer, as when the device sleeps. The write
  // must not be given up for time in which the app could not answer.
  vi.setSystemTime(Date.now() + 3_600_000);
  await vi.advanceTimersByTimeAsync(40_000);
  expect(ends).toEqual(['command given up']);
  // This time the timers run through the hour, so the write's wait ends, while the picker still
  // waits for the person's choice.
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(ends).toEqual(['command given up', 'write given up']);
  resolveNativePromise(calls[0]!.id, 'file:///a', false);
  // Advancing by nothing lets the promise callbacks run before the result is read.
  await vi.advanceTimersByTimeAsync(0);
  expect(ends.at(-1)).toBe('picker answered');
});

test('an app that lacks a method says so on the screen, and the request fails', async () => {
  enter('Android');
  // With an empty object the bridge finds no method to call, and calling undefined throws the
  // TypeError expected below.
  vi.stubGlobal('AndroidNativeInterface', {});
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  const { nativeInterface, promises } = await import('./index');
  await expect(nativeInterface.PelloDibbitBLEStopScanning()).rejects.toThrow(TypeError);
  await expect(nativeInterface.getDeviceInformation()).rejects.toThrow(TypeError);
  // Both requests fail, yet one alert is counted: each operation chooses how it complains, and
  // alert is the default.
  expect([alert.mock.calls.length, promises.size]).toEqual([1, 0]);
});

test('notices reach the transport as what they mean; damaged ones are dropped', async () => {
  const { receiveNotices, pageEntries } = await enterSilent('Android');
  const heard: unknown[] = [];
  receiveNotices({
    onPelloDibbitBLEDeviceLost: (serial) => heard.push(serial),
    onPelloDibbitBLEDeviceBLUpdateProgress: (percent) => heard.push(percent),
    onPelloDibbitBLEDeviceConnected: (...told) => heard.push(told),
  });
  // Widened on purpose, since a host may pass values of any type or leave some out.
  const tell = pageEntries as unknown as Record<string, (...args: unknown[]) => void>;
  // The serial 42 arrives as text and '50' as a number. The undefined percentage cannot be read,
  // so that notice never reaches its handler; the unlock notice has no handler here and passes
  // silently.
  tell.onPelloDibbitBLEDeviceLost?.(42);
  tell.onPelloDibbitBLEDeviceBLUpdateProgress?.('50');
  tell.onPelloDibbitBLEDeviceBLUpdateProgress?.(undefined);
  tell.onOrvaneBLEDeviceUnlocked?.();
  // A robot that is there must not be lost over a version that is missing.
  tell.onPelloDibbitBLEDeviceConnected?.('Rosa', '42', null);
  // In the last entry the null version has become an empty string, and the mode, which was not
  // sent, has become 0.
  expect(heard).toEqual(['42', 50, ['Rosa', '42', '', 0]]);
});
