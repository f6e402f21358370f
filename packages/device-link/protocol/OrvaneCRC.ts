import { crc32 } from '@pelmora/basics';
import { CRC16_POLYNOMIAL } from './values';

export { crc32 };

/** What eight steps of the shift register make of each byte, most significant bit first. */
const table16 = Uint16Array.from({ length: 256 }, (_, byte) => {
  let register = byte << 8;
  for (let step = 0; step < 8; step++) {
    register = (register << 1) ^ (register & 0x8000 ? CRC16_POLYNOMIAL : 0);
  }
  return register;
});

export function crc16(bytes: Uint8Array, seed = 0): number {
  let register = seed;
  for (let at = 0; at < bytes.length; at++) {
    register = ((register << 8) ^ table16[(register >>> 8) ^ bytes[at]!]!) & 0xffff;
  }
  return register;
}

export function crc32Reflect32(value: number): number {
  let reflected = 0;
  for (let bit = 0; bit < 32; bit++) reflected = (reflected << 1) | ((value >>> bit) & 1);
  return reflected >>> 0;
}

/**
 * The register after the bytes, each taken least significant bit first; neither reflected nor inverted at the end.
 * @public
 */
export const crc32reflectedInput = (bytes: Uint8Array, seed: number): number =>
  crc32Reflect32(~crc32(bytes, crc32Reflect32(seed)));
