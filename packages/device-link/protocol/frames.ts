/** The frames of the admin port: how a request is wrapped, and how a reply is found and checked. */

import { getLog } from '../log';
import { asBytes, type Bytes, dec2, hex2 } from './bytes';
import { crc16 } from './OrvaneCRC';
import { ANY_LENGTH, CDC2_ACK_TYPES, REPLY_HEADER, REQUEST_HEADER, TYPES } from './values';

const log = getLog('OrvaneCDC');

/** One request, ready to send. */
export class OrvaneCDCMessage {
  constructor(
    readonly data: Uint8Array,
    /** Size of the whole reply; 0 when none is expected. */
    readonly replyLength: number,
  ) {}
}

export const isExtendedType = (type?: number): boolean =>
  type === TYPES.USER_CDC.cmd || type === TYPES.CTRL_CDC.cmd;

/** Simple requests that have nothing to tell: the answer is an acknowledge code, in a frame of their own type or the general one. */
const acknowledged = new Set(
  Object.values(TYPES).flatMap(({ cmd, replyLength }) => (replyLength === TYPES.ACK.replyLength ? cmd : [])),
);
export const isAcknowledged = (type?: number): boolean => type !== undefined && acknowledged.has(type);

export const beginsWith = (bytes: Uint8Array, header: readonly number[]): boolean =>
  header.every((byte, at) => bytes[at] === byte);

/** Where a reply's body begins: a length from 128 on takes two bytes. */
export const bodyStart = (reply: Uint8Array): number => ((reply[3] ?? 0) & 0x80 ? 5 : 4);

function bodyLength(reply: Uint8Array): number {
  const [first = 0, second = 0] = reply.subarray(3, 5);
  return first & 0x80 ? ((first & 0x7f) << 8) | second : first;
}

export const frameSize = (reply: Uint8Array): number => bodyStart(reply) + bodyLength(reply);

export const isWholeReply = (reply: Uint8Array): boolean =>
  beginsWith(reply, REPLY_HEADER) && reply.length === frameSize(reply);

/** The CRC over a frame that ends with its own CRC, high byte first, is 0. */
export const isExtendedReply = (reply: Uint8Array, type: number): boolean =>
  isWholeReply(reply) && reply[2] === type && crc16(reply) === 0;

/** The acknowledge code of a valid reply. Replies that only tell something have none, and count as accepted. */
export function ackOf(reply: Uint8Array): number {
  if (!isWholeReply(reply)) return CDC2_ACK_TYPES.CDC2_NACK;
  if (isAcknowledged(reply[2])) return reply[4] ?? CDC2_ACK_TYPES.CDC2_NACK;
  if (!isExtendedType(reply[2])) return CDC2_ACK_TYPES.CDC2_ACK;
  return (crc16(reply) === 0 && reply[bodyStart(reply) + 1]) || CDC2_ACK_TYPES.CDC2_NACK;
}

/** The half of the codec that knows frames and nothing of commands. */
export class FrameCodec {
  static readonly HEADERS_LENGTH = REQUEST_HEADER.length;

  readonly hex2 = hex2;
  readonly dec2 = dec2;

  header(buffer: ArrayBuffer): Uint8Array {
    const frame = new Uint8Array(buffer);
    frame.set(REQUEST_HEADER);
    return frame;
  }

  cdcCommandWithData(type: number, data: ArrayLike<number>): Uint8Array {
    const frame = this.header(new ArrayBuffer(6 + data.length));
    frame.set([type, data.length], 4);
    frame.set(data, 6);
    return frame;
  }

  cdc2Command(type: number, ext: number): Uint8Array {
    return this.cdc2CommandWithData(type, ext, []);
  }

  cdc2CommandBufferLength(data: ArrayLike<number>): number {
    return FrameCodec.HEADERS_LENGTH + 3 + data.length + 2 + (data.length > 127 ? 1 : 0);
  }

  cdc2CommandWithData(type: number, ext: number, data: ArrayLike<number>): Uint8Array {
    const frame = this.header(new ArrayBuffer(this.cdc2CommandBufferLength(data)));
    const length = data.length > 127 ? [(data.length >> 8) | 0x80, data.length & 0xff] : [data.length];
    frame.set([type, ext, ...length], 4);
    frame.set(data, 6 + length.length);
    const crc = crc16(frame.subarray(0, -2));
    frame.set([crc >> 8, crc & 0xff], frame.length - 2);
    return frame;
  }

  validateHeaderAndLength(reply: Bytes): boolean {
    return isWholeReply(asBytes(reply));
  }
  cdcValidateMiboMessage(reply: Bytes): boolean {
    return this.validateHeaderAndLength(reply);
  }
  cdc2ValidateMessage(reply: Bytes): boolean {
    return isExtendedReply(asBytes(reply), TYPES.USER_CDC.cmd);
  }
  cdc2ValidateMessageCtrl(reply: Bytes): boolean {
    return isExtendedReply(asBytes(reply), TYPES.CTRL_CDC.cmd);
  }
  cdc2MessageGetLength(reply: Bytes): number {
    return bodyLength(asBytes(reply));
  }
  getReplyLengthFromCommand(type: number): number | undefined {
    return Object.values(TYPES).find(({ cmd }) => cmd === type)?.replyLength;
  }

  /** A line for the log. It warns of a reply that has another size than its type should have. */
  decode(bytes?: Bytes): string {
    if (!bytes) return 'orvanecdc: decode error';
    const reply = asBytes(bytes);
    if (!isWholeReply(reply)) return 'bad reply';
    const expected = this.getReplyLengthFromCommand(reply[2]!) ?? 0;
    if (expected > 0 && expected !== ANY_LENGTH && expected !== reply.length) {
      log.debug('reply length', reply.length, 'expected', expected);
      log.warn('orvanecdc: bad reply length');
    }
    switch (reply[2]) {
      case TYPES.ACK.cmd:
        return `orvanecdc: General ACK with status ${hex2(reply[4] ?? 0)}`;
      case TYPES.QUERY1.cmd:
        return this.decodeQuery1String(reply);
      case TYPES.SYSTEM_VERSION.cmd:
        return this.decodeSystemVersionString(reply);
      case TYPES.USER_CDC.cmd:
        TYPES.USER_CDC.replyLength = 0;
        return 'orvanecdc: cdc2 reply';
      default:
        return 'orvanecdc: unknown reply';
    }
  }

  decodeSystemVersionString(reply: Uint8Array): string {
    const [major, minor, build, , beta] = Array.from(reply.subarray(4, 9), dec2);
    const hardware = reply[7] === 1 ? 'V1' : 'V2';
    return `system version:\n  Version  ${major}.${minor}.${build}b${beta}\n  Hardware ${hardware}\n`;
  }

  decodeQuery1String(reply: Uint8Array): string {
    const version = (at: number) => reply.subarray(at, at + 2).join('.');
    return `status: controller ${version(4)}, brain ${version(6)}, boot ${version(10)}, bits ${hex2(reply[12] ?? 0)}`;
  }
}
