/**
 * What the host app tells of its own accord about Bluetooth devices. It calls a function of the page that bears the
 * notice's name; the notice goes to the one transport of this run, if that has a handler of the name.
 */
import { getLogger } from '../logger';

const log = getLogger('nativeInterface');

type Read<Value> = (value: unknown) => Value;

/** A notice with another kind of value is dropped as a whole. */
class UnreadableNoticeError extends Error {
  override readonly name = 'UnreadableNoticeError';
}

const text: Read<string> = (value) => {
  if (typeof value === 'string' || typeof value === 'number') return String(value);
  throw new UnreadableNoticeError(`${value} is no text`);
};
const number: Read<number> = (value) => {
  const read = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  if (typeof read === 'number' && Number.isFinite(read)) return read;
  throw new UnreadableNoticeError(`${value} is no number`);
};
const flag: Read<boolean> = (value) => value === true || value === 1 || value === 'true';

type Shape = Record<string, Read<unknown>>;
type Shaped<Fields extends Shape> = { [Name in keyof Fields]: ReturnType<Fields[Name]> };

const record =
  <Fields extends Shape>(fields: Fields): Read<Shaped<Fields>> =>
  (value) =>
    Object.fromEntries(
      Object.entries(fields).map(([name, read]) => [name, read(Object(value)[name])]),
    ) as Shaped<Fields>;

const list =
  <Item>(read: Read<Item>): Read<Item[]> =>
  (value) => {
    if (Array.isArray(value)) return value.map(read);
    throw new UnreadableNoticeError(`${value} is no list`);
  };

const anything: Read<unknown> = (value) => value;

/** For what a robot can be used without. */
const or =
  <Value>(read: Read<Value>, fallback: Value): Read<Value> =>
  (value) => {
    try {
      return read(value);
    } catch {
      return fallback;
    }
  };
const mode = or(number, 0);

/** Each notice's arguments. */
const noticeTable = {
  // Small robots
  /** Name, serial, product, mode, firmware version, signal in dBm, battery in percent, takes updates. */
  onPelloDibbitBLEDeviceDiscovered: [
    text,
    text,
    number,
    mode,
    or(text, ''),
    or(number, -200),
    or(number, -1),
    flag,
  ],
  /** Name, serial, firmware version, mode. */
  onPelloDibbitBLEDeviceConnected: [or(text, ''), or(text, ''), or(text, ''), mode],
  onPelloDibbitBLEDeviceDisconnected: [],
  /** Serial. */
  onPelloDibbitBLEDeviceLost: [text],
  /** Percent. */
  onPelloDibbitBLEDeviceFWUpdateProgress: [number],
  onPelloDibbitBLEDeviceBLUpdateProgress: [number],
  /** 0 done, 1 failed, 2 link lost. */
  onPelloDibbitBLEDeviceFWUpdateComplete: [number],
  onPelloDibbitBLEDeviceBLUpdateComplete: [number],
  /** Name, serial, bootloader version, mode, takes updates. */
  onPelloDibbitBLEDeviceBLUpdated: [text, text, text, mode, flag],
  onPelloDibbitBLESensorUpdate: [
    record({
      brightness: number,
      hue: number,
      proximity: number,
      accX: number,
      accY: number,
      accZ: number,
      gyroX: number,
      gyroY: number,
      gyroZ: number,
      pitch: number,
      roll: number,
      yaw: number,
      floor: number,
    }),
  ],
  /** The robot's own report, some ten times a second. */
  onPelloDibbitBLEStatusUpdate: [
    record({
      slots: list(record({ commandCount: number, isDone: flag })),
      drivetrain: record({ heading: number, velocity: number, current: number }),
      button: number,
      crashed: flag,
      shaken: flag,
      lineDetected: flag,
      batteryLow: flag,
      battery: number,
    }),
  ],
  /** Number of the port, and what the construction kit says of it. */
  onPelloDibbitBLEPortUpdate: [
    number,
    record({
      deviceType: number,
      isDone: flag,
      isSpinning: flag,
      bumperPressed: flag,
      bumperCurrentlyPressed: flag,
      position: number,
      velocity: number,
      current: number,
    }),
  ],

  // Controllers, and the camera robot
  onOrvaneBLEDeviceDiscovered: [record({ name: text, serial: text })],
  /** Comes again whenever the app has learnt more of the controller. The battery is in percent. */
  onOrvaneBLEDeviceConnected: [
    record({
      name: or(text, ''),
      serial: or(number, 0),
      team: or(text, ''),
      version: or(text, ''),
      battery: or(number, -1),
      isLocked: flag,
    }),
  ],
  /** What the running program prints. */
  onOrvaneBLEUserData: [text],
  /** Serial. */
  onOrvaneBLEDeviceLost: [text],
  onOrvaneBLEDeviceDisconnect: [],
  onOrvaneBLEDeviceUnlocked: [],
  onOrvaneBLEDownloadProgress: [
    record({ progress: number, retry: anything, limit: anything, quality: anything }),
  ],
  onOrvaneBLEAdvertisingError: [record({ message: or(text, ''), code: or(text, '') })],
} satisfies Record<string, [] | [Read<unknown>, ...Read<unknown>[]]>;

type NoticeName = keyof typeof noticeTable;
type ValuesOf<Reads extends readonly Read<unknown>[]> = {
  [Index in keyof Reads]: Reads[Index] extends Read<infer Value> ? Value : never;
};

/** The handlers by which a transport hears of its devices. */
export type DeviceNotices = {
  [Name in NoticeName]?: (...args: ValuesOf<(typeof noticeTable)[Name]>) => void;
};

/** The first argument of a notice. */
export type NoticeOf<Name extends NoticeName> = ValuesOf<(typeof noticeTable)[Name]>[0];

let receiver: DeviceNotices = {};

/** The transport that this run reaches its robots through takes the notices from now on. */
export function receiveNotices(transport: DeviceNotices): void {
  receiver = transport;
}

function deliver(name: NoticeName, given: unknown[]): void {
  try {
    const args = noticeTable[name].map((read: Read<unknown>, index) => read(given[index]));
    (receiver as Record<string, ((...args: unknown[]) => void) | undefined>)[name]?.(...args);
  } catch (error) {
    log.warn(`the notice ${name} was not taken:`, error);
  }
}

/** The functions that the host calls. */
export const notices = Object.fromEntries(
  (Object.keys(noticeTable) as NoticeName[]).map((name) => [
    name,
    (...given: unknown[]) => deliver(name, given),
  ]),
);
