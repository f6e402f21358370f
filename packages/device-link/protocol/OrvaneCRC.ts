import { CRC16_POLYNOMIAL } from './values';

const CRC32_POLYNOMIAL = 0x04c11db7;

/** What eight steps of the shift register make of each byte, most significant bit first. */
function makeTable(polynomial: number, width: 16 | 32): Uint32Array {
  return Uint32Array.from({ length: 256 }, (_, byte) => {
    let register = byte << (width - 8);
    for (let step = 0; step < 8; step++) {
      register = (register << 1) ^ ((register >>> (width - 1)) & 1 ? polynomial : 0);
    }
    return register;
  });
}

export function crc32Reflect32(value: number): number {
  let reflected = 0;
  for (let bit = 0; bit < 32; bit++) reflected = (reflected << 1) | ((value >>> bit) & 1);
  return reflected >>> 0;
}

const table16 = makeTable(CRC16_POLYNOMIAL, 16);
const table32 = makeTable(CRC32_POLYNOMIAL, 32);
const reflectedBytes = Uint8Array.from({ length: 256 }, (_, byte) => crc32Reflect32(byte) >>> 24);

export function crc16(bytes: Uint8Array, seed = 0): number {
  let register = seed;
  for (let at = 0; at < bytes.length; at++) {
    register = ((register << 8) ^ table16[(register >>> 8) ^ bytes[at]!]!) & 0xffff;
  }
  return register;
}

/** The register after the bytes, each taken least significant bit first; neither reflected nor inverted at the end. */
export function crc32reflectedInput(bytes: Uint8Array, seed: number): number {
  let register = seed;
  for (let at = 0; at < bytes.length; at++) {
    register = (register << 8) ^ table32[(register >>> 24) ^ reflectedBytes[bytes[at]!]!]!;
  }
  return register >>> 0;
}

/** The CRC-32 of IEEE 802.3: the checksum of files and of the radio's flash. */
export const crc32 = (bytes: Uint8Array): number =>
  ~crc32Reflect32(crc32reflectedInput(bytes, 0xffffffff)) >>> 0;
