/** Values as the little-endian bytes of a payload, and back. A value wider than its field keeps its low bits. */
export type Bytes = Uint8Array | ArrayBuffer;

export const asBytes = (data: Bytes): Uint8Array => (ArrayBuffer.isView(data) ? data : new Uint8Array(data));
export const viewOf = (bytes: Uint8Array): DataView =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.length);

export const u16 = (value: number): number[] => [value & 0xff, (value >>> 8) & 0xff];
export const u32 = (value: number): number[] => [...u16(value), ...u16(value >>> 16)];
export const utf8 = (text: string): Uint8Array => new TextEncoder().encode(text);

export function join(...pieces: ArrayLike<number>[]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(pieces.reduce((size, piece) => size + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    bytes.set(piece, at);
    at += piece.length;
  }
  return bytes;
}

/** A text in a field of fixed size, filled up with zeros, of which there is always one. */
export function textField(text: string, size: number): Uint8Array {
  const field = new Uint8Array(size);
  field.set(utf8(text).subarray(0, size - 1));
  return field;
}

const untilZero = (bytes: Uint8Array) => (bytes.includes(0) ? bytes.subarray(0, bytes.indexOf(0)) : bytes);
export const readText = (bytes: Uint8Array): string => new TextDecoder().decode(untilZero(bytes));
/** One character for each byte, as the first-generation Mibo brain keeps names. */
export const readLatinText = (bytes: Uint8Array): string => String.fromCharCode(...untilZero(bytes));

/** The longest beginning of a text that has at most that many bytes and splits no character. */
export function cutToBytes(text: string, size: number): string {
  return text.slice(0, new TextEncoder().encodeInto(text, new Uint8Array(size)).read);
}

const byteDigits = Array.from({ length: 256 }, (_, byte) => byte.toString(16).toUpperCase().padStart(2, '0'));

export const hex2 = (value: number): string => byteDigits[value & 0xff]!;
export const hex8 = (value: number): string => (value >>> 0).toString(16).toUpperCase().padStart(8, '0');
export const dec2 = (value: number): string => String(value).padStart(2, '0');

export const convertBufferToHexString = (buffer?: Bytes | null): string =>
  buffer ? Array.from(asBytes(buffer), (byte) => `${hex2(byte)} `).join('') : 'error';

export const convertUint8ArrayToHexString = (bytes?: Uint8Array | null): string =>
  bytes ? Array.from(bytes, (byte, at) => hex2(byte) + (at % 4 === 3 ? ' ' : '')).join('') : 'error';

/** The beginning of what is written, for the log. */
export const hexForLog = (bytes: Uint8Array): string =>
  convertUint8ArrayToHexString(bytes.subarray(0, 64)).slice(0, 140) || 'no data';
