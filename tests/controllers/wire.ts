/** Bytes as a device sees them. Only the protocol's numbers are shared with the program; all reading and checking is done here. */
import {
  CRC16_POLYNOMIAL,
  RAW_COMMAND_PREFIX,
  REPLY_HEADER,
  REQUEST_HEADER,
  TYPES,
} from '../../packages/device-link/protocol/values';

/** What eight steps make of each byte. Worked out bit by bit for every packet, the checks would slow the replies down. */
const afterEightSteps = (start: (byte: number) => number, step: (crc: number) => number) =>
  Int32Array.from({ length: 256 }, (_, byte) => Array.from({ length: 8 }).reduce(step, start(byte)));
const steps16 = afterEightSteps(
  (byte) => byte << 8,
  (crc) => (crc & 0x8000 ? (crc << 1) ^ CRC16_POLYNOMIAL : crc << 1) & 0xffff,
);
const steps32 = afterEightSteps(
  (byte) => byte,
  (crc) => (crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1),
);

export function crc16(bytes: ArrayLike<number>): number {
  let crc = 0;
  for (let at = 0; at < bytes.length; at++) crc = ((crc & 0xff) << 8) ^ steps16[(crc >> 8) ^ bytes[at]!]!;
  return crc;
}

export function crc32(bytes: ArrayLike<number>): number {
  let crc = -1;
  for (let at = 0; at < bytes.length; at++) crc = (crc >>> 8) ^ steps32[(crc ^ bytes[at]!) & 0xff]!;
  return ~crc >>> 0;
}

export const little = (value: number, width = 4): number[] =>
  Array.from({ length: width }, (_, at) => (value >>> (8 * at)) & 0xff);
export const readLittle = (bytes: Uint8Array, at: number, width = 4): number =>
  bytes.subarray(at, at + width).reduceRight((value, byte) => value * 256 + byte, 0);
export const textBytes = (text: string, size?: number): number[] => {
  const bytes = [...new TextEncoder().encode(text)];
  return size === undefined ? bytes : Array.from({ length: size }, (_, at) => bytes[at] ?? 0);
};
export const readText = (bytes: Uint8Array): string => new TextDecoder().decode(bytes).split('\0')[0]!;

export interface Request {
  form: 'simple' | 'extended' | 'raw';
  type: number;
  /** The extended or raw command; for a simple request its type. */
  command: number;
  data: Uint8Array;
  isDamaged?: boolean;
}

const startsWith = (bytes: Uint8Array, prefix: readonly number[]) =>
  prefix.every((byte, at) => at >= bytes.length || bytes[at] === byte);

/** Takes requests out of a stream of bytes, and passes over what is none. */
export class RequestReader {
  private held = new Uint8Array();

  *read(bytes: Uint8Array): Generator<Request> {
    const all = new Uint8Array(this.held.length + bytes.length);
    all.set(this.held);
    all.set(bytes, this.held.length);
    this.held = all;
    while (this.held.length >= 5) {
      const [size, request] = this.first();
      if (size > this.held.length) return;
      this.held = this.held.subarray(size);
      if (request) yield request;
    }
  }

  private first(): [size: number, request?: Request] {
    const { held } = this;
    const [type = 0, second = 0, third = 0, fourth = 0] = held.subarray(4, 8);
    if (startsWith(held, RAW_COMMAND_PREFIX))
      return [5, { form: 'raw', type, command: type, data: new Uint8Array() }];
    if (!startsWith(held, REQUEST_HEADER)) return [1];
    if (type !== TYPES.USER_CDC.cmd && type !== TYPES.CTRL_CDC.cmd) {
      return [6 + second, { form: 'simple', type, command: type, data: held.slice(6, 6 + second) }];
    }
    const [start, length] = third < 128 ? [7, third] : [8, (third - 128) * 256 + fourth];
    const end = start + length;
    const isDamaged = crc16(held.subarray(0, end)) !== held[end]! * 256 + held[end + 1]!;
    return [end + 2, { form: 'extended', type, command: second, data: held.slice(start, end), isDamaged }];
  }
}

const lengthField = (length: number) => (length < 128 ? [length] : [128 + (length >> 8), length & 0xff]);

export function replyTo({ form, type, command }: Request, data: number[]): number[] {
  if (form === 'raw') return [...RAW_COMMAND_PREFIX, ...data];
  if (form === 'simple') return [...REPLY_HEADER, type, ...lengthField(data.length), ...data];
  const frame = [...REPLY_HEADER, type, ...lengthField(data.length + 3), command, ...data];
  return [...frame, ...little(crc16(frame), 2).reverse()];
}

/** One of a device's two byte streams, whatever carries it: a serial port, the desktop shell, Bluetooth. */
export class Line {
  /** Whoever carries the line sets this while it is open. */
  onData?: (bytes: Uint8Array) => void;
  /** Milliseconds until something that the device says arrives. */
  latency = 2;
  /** It arrives in pieces of these sizes, in turn. */
  pieces = [3, 1, 64, 7, 509];
  private queue: { bytes: number[]; wait: number }[] = [];
  private timer?: ReturnType<typeof setTimeout>;
  private turn = 0;

  constructor(/** Bytes from the host to the device. */ readonly write: (bytes: Uint8Array) => void) {}

  /** What is said later never overtakes what was held up. */
  say(bytes: number[], delay = 0): void {
    const last = this.queue.at(-1);
    if (last && delay === 0) last.bytes = last.bytes.concat(bytes);
    else this.queue.push({ bytes, wait: this.latency + delay });
    this.timer ??= setTimeout(() => this.deliver(), this.queue[0]!.wait);
  }

  private deliver(): void {
    const { bytes } = this.queue.shift()!;
    this.timer = this.queue[0] && setTimeout(() => this.deliver(), this.queue[0].wait);
    for (let at = 0; at < bytes.length; ) {
      const size = this.pieces[this.turn++ % this.pieces.length]!;
      this.onData?.(Uint8Array.from(bytes.slice(at, at + size)));
      at += size;
    }
  }

  /** What was on its way is lost. */
  cut(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.queue = [];
  }
}
