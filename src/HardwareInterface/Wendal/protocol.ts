/**
 * The arm's own protocol, on its user port. A frame is the header, a message type, a command id, the payload's length, the
 * payload, and the CRC-16 of all that. Numbers are big-endian. The values are this project's choice.
 */

import { clamp } from '@pelmora/basics';
import { crc16, join, viewOf } from '@pelmora/device-link';
import { InvalidParameterError } from './errors';

export const HEADER = [0xa5, 0x57, 0x4e, 0x44] as const;

export const MESSAGE = {
  command: 0x43,
  /** Its payload begins with a `RESULT` and the CRC of the command that it answers; its data follow. */
  reply: 0x52,
  /** A status that nobody asked for: a move has ended, the arm has hit something, the tower's button has moved. */
  notice: 0x4e,
} as const;

const PAYLOAD_AT = 7;
const FRAME_OVERHEAD = 9;

/** With the payload of each. Lengths and angles travel as int32 hundredths of a millimetre or degree. */
export const COMMAND = {
  GET_STATUS: 0x10,
  /** Ends the move under way, and holds the arm where it is. The magnet keeps what it carries. */
  HALT: 0x11,
  /** `MOVE_FLAGS`, then x, y, z, yaw, roll, pitch. Answered when accepted; it takes over from a move under way. */
  MOVE_JOINT: 0x20,
  MOVE_LINEAR: 0x21,
  /** As a move, but only answers how the move would be answered. */
  TEST_MOVE: 0x22,
  /** Percent, as int16. */
  SET_SPEED: 0x30,
  SET_CONTROL_STOP: 0x31,
  SET_PEN_OFFSET: 0x32,
  SET_END_EFFECTOR: 0x33,
  SET_MAGNET: 0x34,
  /** The angle; then percent of speed as int16, where 0 says that the tool stands at this angle already. */
  SET_EE_ANGLE: 0x35,
  /** A state or `KEEP_LIGHT` for red, yellow, green, blue and white. */
  SET_TOWER: 0x40,
  ENABLE_PORT: 0x41,
  JOINT_STOP: 0x50,
  SPIN_JOINTS: 0x60,
  SET_POSITIONS: 0x61,
  /** 0 lets the arm be moved by hand, until its next move. */
  ENABLE_PROF: 0x62,
  SET_PROF_VEL: 0x63,
  VOLT_MOVE: 0x65,
  /** Answered with the firmware's four numbers and the arm's serial number as uint32. */
  GET_DETAILS: 0x6b,
  SAVE_ZERO: 0x6c,
  CLEAR_ZERO: 0x6e,
  BOOTLOAD: 0x70,
  ENABLE_CONSOLE: 0x72,
  TEST_FUNC: 0x88,
} as const;

/** The data of `failed` and `failedToStart` are the reason, as text. */
export const RESULT = {
  ok: 0,
  invalidPosition: 1,
  invalidPath: 2,
  controlStop: 3,
  zeroNeeded: 4,
  failed: 5,
  failedToStart: 6,
  invalidParameter: 7,
  invalidPoseTransition: 8,
} as const;

export const MOVE_FLAGS = { ignoreYPR: 1, ignoreXYZ: 2, relative: 4 } as const;

/** The bits of the status word. */
export const STATE = {
  moving: 1,
  controlStop: 2,
  zeroNeeded: 4,
  manual: 8,
  /** The latest move has ended short of its goal. */
  cutShort: 16,
  magnet: 32,
  towerEnabled: 64,
  towerConnected: 128,
  towerPressed: 256,
} as const;

export const KEEP_LIGHT = 0xff;
export const FACTORY_MARKER = 0xfa;
/** The pen offset that brings back the arm's own. */
export const PEN_OFFSET_RESET = -1000;

/**
 * Where the tool can be, in millimetres from the middle of the base on the table: above the table, outside the column,
 * within a ball around the shoulder, and not in the wedge behind the base, which cannot turn all the way.
 */
export const REACH = { shoulderHeight: 85, radius: 330, columnRadius: 50, baseDegrees: 170 } as const;

export function isWithinReach(x: number, y: number, z: number): boolean {
  const out = Math.hypot(x, y);
  return (
    z >= 0 &&
    out >= REACH.columnRadius &&
    Math.hypot(out, z - REACH.shoulderHeight) <= REACH.radius &&
    Math.abs((Math.atan2(y, x) * 180) / Math.PI) <= REACH.baseDegrees
  );
}

export type Pose = [x: number, y: number, z: number, yaw: number, roll: number, pitch: number];

export interface ArmStatus extends Record<'x' | 'y' | 'z' | 'yaw' | 'roll' | 'pitch', number> {
  /** Bits of `STATE`. */
  status: number;
  jointFlags: number[];
  /** Of the five joints that have a sensor; 0 is no error. */
  jointErrors: number[];
}

export const noStatus = (): ArmStatus => decodeStatus(new Uint8Array(STATUS_SIZE))!;

const STATUS_SIZE = 37;

/** The status word as uint16, the pose, a byte of flags for each joint, and an error code for each sensor. */
export function decodeStatus(data: Uint8Array): ArmStatus | undefined {
  if (data.length < STATUS_SIZE) return undefined;
  const view = viewOf(data);
  const at = (index: number) => view.getInt32(2 + index * 4) / 100;
  return {
    status: view.getUint16(0),
    ...{ x: at(0), y: at(1), z: at(2), yaw: at(3), roll: at(4), pitch: at(5) },
    jointFlags: [...data.subarray(26, 32)],
    jointErrors: [...data.subarray(32, 37)],
  };
}

/** A number that does not fit is refused: wrapped round, it would be another order. */
export function int16(value: number): number[] {
  const whole = Math.trunc(value);
  if (!(whole >= -0x8000 && whole <= 0x7fff)) throw new InvalidParameterError(`${value} is out of range`);
  return [(whole >> 8) & 0xff, whole & 0xff];
}

/** What does not fit is sent as the farthest that does, which is out of every arm's reach too. */
export function hundredths(value: number): number[] {
  if (Number.isNaN(value * 1)) throw new InvalidParameterError(`${value} is no number`);
  const whole = clamp(Math.round(value * 100), -0x7fffffff, 0x7fffffff);
  return [24, 16, 8, 0].map((shift) => (whole >> shift) & 0xff);
}

export const encodeMove = (pose: Pose, flags: number): number[] => [flags, ...pose.flatMap(hundredths)];

export function encodeCommand(commandId: number, payload: readonly number[] = []): Uint8Array {
  const body = join(HEADER, [MESSAGE.command, commandId, payload.length], payload);
  const crc = crc16(body);
  return join(body, [crc >> 8, crc & 0xff]);
}

export const crcOf = (frame: Uint8Array): number => viewOf(frame).getUint16(frame.length - 2);

export interface Frame {
  type: number;
  commandId: number;
  payload: Uint8Array;
}

/** The whole frames among the bytes, and the beginning of the next. Noise and damaged frames are passed over. */
export function readFrames(bytes: Uint8Array): { frames: Frame[]; rest: Uint8Array } {
  const frames: Frame[] = [];
  let rest = bytes;
  while (rest.length >= FRAME_OVERHEAD) {
    const begins = HEADER.every((byte, at) => rest[at] === byte);
    const size = FRAME_OVERHEAD + rest[PAYLOAD_AT - 1]!;
    if (begins && rest.length < size) break;
    const frame = rest.subarray(0, size);
    const isSound = begins && crc16(frame.subarray(0, -2)) === crcOf(frame);
    if (isSound) frames.push({ type: frame[4]!, commandId: frame[5]!, payload: frame.slice(PAYLOAD_AT, -2) });
    rest = rest.subarray(isSound ? size : 1);
  }
  return { frames, rest };
}
