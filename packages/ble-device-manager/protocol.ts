/**
 * The small robots' Bluetooth messages: values into bytes, and bytes into values. All numbers are little-endian.
 *
 * To the robot: command, sequence number, arguments. Every command is answered by an acknowledgement with its sequence
 * number. From the robot: kind of report, fields. Every report fits the smallest Bluetooth packet of 20 bytes, so that
 * nothing has to be negotiated or put together. Reports arrive in the order in which the robot wrote them.
 */

/** Where the robot offers its messages. A robot with other ids gets them through the manager's options. */
export interface GattIds {
  service: string;
  /** Written by the page: one command each time. */
  commands: string;
  /** Notifies the page of each report. */
  reports: string;
  /** Read once after each connection: who the robot is. */
  information: string;
}

export const defaultGattIds: GattIds = {
  service: '4f8a0001-2c1d-4b6e-9d37-6a51c08e7b24',
  commands: '4f8a0002-2c1d-4b6e-9d37-6a51c08e7b24',
  reports: '4f8a0003-2c1d-4b6e-9d37-6a51c08e7b24',
  information: '4f8a0004-2c1d-4b6e-9d37-6a51c08e7b24',
};

export enum Command {
  /** One line of the robot's script language. */
  runLine = 0x20,
  clearPortEvents = 0x21,
  /** Ends whatever the robot does, moves included. */
  stopEngine = 0x22,
  /** Several lines, parted by line feeds. */
  runLines = 0x23,
  sensorMode = 0x30,
  /** Makes the robot blink and beep, so that people see which one it is. */
  locate = 0x31,
  portPreset = 0x50,
  portConfig = 0x51,
  controllerButton = 0xa0,
  controllerValues = 0xa1,
  controllerSave = 0xa2,
  controllerSticks = 0xa3,
  updateBegin = 0xf0,
  updateData = 0xf1,
  updateFinish = 0xf2,
}

enum Report {
  acknowledgement = 1,
  status = 2,
  motion = 3,
  light = 4,
  port = 5,
}

export enum OrvaneAckValue {
  success = 0x76,
  lowBattery = 0xfe,
  refused = 0xff,
}

/** The images that a robot stores: the program that runs it, and the small one that starts that program. */
export enum FirmwareImage {
  firmware = 0,
  bootloader = 1,
}

/** What a slot of the robot (port 1 to 4, drivetrain, robot) is doing. */
export interface SlotStatus {
  /** How many commands the slot has begun since the connection was made, modulo 128. */
  commandCount: number;
  /** The newest of them has ended. */
  isDone: boolean;
}

export interface RobotStatus {
  /** Six slots. */
  slots: SlotStatus[];
  /** Heading in degrees, not wrapped; velocity in steps of two percent, so 50 is full speed; current in percent. */
  drivetrain: { heading: number; velocity: number; current: number };
  /** The button that is pressed, 0 for none. */
  button: number;
  /** Since the last status: each crash and each shake is reported once. */
  crashed: boolean;
  shaken: boolean;
  /** Now. */
  lineDetected: boolean;
  batteryLow: boolean;
  /** Percent. */
  battery: number;
}

export interface PortStatus {
  port: number;
  deviceType: number;
  isDone: boolean;
  isSpinning: boolean;
  /** Since the last report of this port. */
  bumperPressed: boolean;
  bumperCurrentlyPressed: boolean;
  /** Degrees. */
  position: number;
  /** Percent. */
  velocity: number;
  current: number;
}

export interface MotionData {
  /** 8192 is the pull of the earth. */
  AccX: number;
  AccY: number;
  AccZ: number;
  /** Degrees a second. */
  GyroX: number;
  GyroY: number;
  GyroZ: number;
  /** Degrees. */
  Pitch: number;
  Roll: number;
  Yaw: number;
}

export interface LightData {
  /** Percent. */
  Brightness: number;
  /** Degrees on the colour wheel. */
  Hue: number;
  /** 0 for nothing in front of the eye, up to 255 for an object that touches it. */
  Proximity: number;
  /** Light that the floor throws back, in percent. */
  Floor: number;
}

export type RobotReport =
  | { kind: 'acknowledgement'; command: number; sequence: number; status: number; data: Uint8Array }
  | { kind: 'status'; status: RobotStatus }
  | { kind: 'motion'; data: MotionData }
  | { kind: 'light'; data: LightData }
  | { kind: 'port'; port: PortStatus };

const statusFlag = { lowBattery: 1, crashed: 2, line: 4, shaken: 8 };
const portFlag = { done: 1, spinning: 2, bumperSince: 4, bumperNow: 8 };
const slotDone = 0x80;
const slotCount = 6;

const lengths: Record<Report, number> = {
  [Report.acknowledgement]: 4,
  [Report.status]: 16,
  [Report.motion]: 19,
  [Report.light]: 6,
  [Report.port]: 10,
};

/** One report, or nothing for unknown bytes: a newer robot may send reports that this program does not know. */
export function decodeReport(view: DataView): RobotReport | undefined {
  if (view.byteLength === 0) return undefined;
  const kind: Report = view.getUint8(0);
  if (view.byteLength < (lengths[kind] ?? Number.POSITIVE_INFINITY)) return undefined;
  const byte = (offset: number) => view.getUint8(offset);
  const word = (offset: number) => view.getInt16(offset, true);
  switch (kind) {
    case Report.acknowledgement:
      return {
        kind: 'acknowledgement',
        command: byte(1),
        sequence: byte(2),
        status: byte(3),
        data: new Uint8Array(view.buffer, view.byteOffset + 4, view.byteLength - 4),
      };
    case Report.status: {
      const flags = byte(14);
      return {
        kind: 'status',
        status: {
          slots: Array.from({ length: slotCount }, (_, slot) => ({
            commandCount: byte(1 + slot) & ~slotDone,
            isDone: (byte(1 + slot) & slotDone) !== 0,
          })),
          drivetrain: {
            heading: view.getInt32(7, true) / 10,
            velocity: view.getInt8(11),
            current: byte(12),
          },
          button: byte(13),
          crashed: (flags & statusFlag.crashed) !== 0,
          shaken: (flags & statusFlag.shaken) !== 0,
          lineDetected: (flags & statusFlag.line) !== 0,
          batteryLow: (flags & statusFlag.lowBattery) !== 0,
          battery: byte(15),
        },
      };
    }
    case Report.motion:
      return {
        kind: 'motion',
        data: {
          AccX: word(1),
          AccY: word(3),
          AccZ: word(5),
          GyroX: word(7),
          GyroY: word(9),
          GyroZ: word(11),
          Pitch: word(13),
          Roll: word(15),
          Yaw: word(17),
        },
      };
    case Report.light:
      return {
        kind: 'light',
        data: { Brightness: byte(1), Hue: view.getUint16(2, true), Proximity: byte(4), Floor: byte(5) },
      };
    case Report.port: {
      const flags = byte(3);
      return {
        kind: 'port',
        port: {
          port: byte(1),
          deviceType: byte(2),
          isDone: (flags & portFlag.done) !== 0,
          isSpinning: (flags & portFlag.spinning) !== 0,
          bumperPressed: (flags & portFlag.bumperSince) !== 0,
          bumperCurrentlyPressed: (flags & portFlag.bumperNow) !== 0,
          position: view.getInt32(4, true),
          velocity: view.getInt8(8),
          current: byte(9),
        },
      };
    }
  }
}

/** A version as the robot and the catalogue write it: 1.2.0, or 1.2.0b5 for a trial version. */
export class DeviceVersion {
  constructor(private readonly numbers: readonly [number, number, number, number]) {}
  getString(): string {
    const [major, minor, build, beta] = this.numbers;
    return `${major}.${minor}.${build}${beta ? `b${beta}` : ''}`;
  }
}

export interface DeviceInformation {
  name: string;
  /** The robot's serial. */
  deviceIDValue: string;
  productType: number;
  deviceMode: number;
  appVersion: DeviceVersion;
  bootloaderVersion: DeviceVersion;
  supportFWUpdate: boolean;
}

const informationLength = 16;

/** Who the robot is, or nothing when the bytes are too few to say. */
export function decodeInformation(view: DataView): DeviceInformation | undefined {
  if (view.byteLength < informationLength) return undefined;
  const version = (offset: number) =>
    new DeviceVersion([
      view.getUint8(offset),
      view.getUint8(offset + 1),
      view.getUint8(offset + 2),
      view.getUint8(offset + 3),
    ]);
  const name = new Uint8Array(
    view.buffer,
    view.byteOffset + informationLength,
    view.byteLength - informationLength,
  );
  return {
    productType: view.getUint16(0, true),
    deviceMode: view.getUint8(2),
    supportFWUpdate: (view.getUint8(3) & 1) !== 0,
    appVersion: version(4),
    bootloaderVersion: version(8),
    deviceIDValue: view.getUint32(12, true).toString(16).toUpperCase().padStart(8, '0'),
    name: new TextDecoder().decode(name).trim(),
  };
}

const utf8 = (text: string) => [...new TextEncoder().encode(text)];
const u16 = (value: number) => [value & 0xff, (value >> 8) & 0xff];
const u32 = (value: number) => [...u16(value), ...u16(value >>> 16)];

/** The arguments of each command, as bytes. `i8` values are written in two's complement. */
export const encodeArguments = {
  line: utf8,
  lines: (lines: readonly string[]) => utf8(lines.join('\n')),
  portConfig: (port: number, deviceType: number, flags: number, limitPct: number, limitMax: number) => [
    port,
    deviceType,
    flags,
    limitPct,
    ...u16(limitMax),
  ],
  controllerButton: (line: string, button: number, whenPressed: boolean) => [
    button,
    whenPressed ? 1 : 0,
    ...utf8(line),
  ],
  /** Stick values run from -100 to 100. */
  controllerValues: (leftX: number, leftY: number, rightX: number, rightY: number, buttons: number) => [
    ...[leftX, leftY, rightX, rightY].map((value) => Math.round(value) & 0xff),
    ...u16(buttons),
  ],
  milliseconds: u16,
  updateBegin: (image: FirmwareImage, size: number, checksum: number) => [
    image,
    ...u32(size),
    ...u32(checksum),
  ],
  updateData: (offset: number, bytes: Uint8Array) => [...u32(offset), ...bytes],
};

export const encodeCommand = (command: Command, sequence: number, args: readonly number[]): Uint8Array =>
  Uint8Array.from([command, sequence, ...args]);
