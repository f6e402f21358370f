import type { FirmwareProduct } from '@pelmora/device-link';

/** The Python VM that a brain must hold. */
export interface VmMeta {
  /** CRC-32 of the image. */
  crc: number;
  /** Major, minor, build and beta number, one byte each. */
  version: number;
  userVersion: string;
}

export const metaKelda: VmMeta = { crc: 0x2b959e4e, version: 0x01000119, userVersion: '1.0.1.25' };
export const metaTorra: VmMeta = { crc: 0x8f9b6eaf, version: 0x01000015, userVersion: '1.0.0.21' };
export const metaMibo2: VmMeta = { crc: 0xc8817575, version: 0x01000015, userVersion: '1.0.0.21' };

export const vmMetas: Partial<Record<FirmwareProduct, VmMeta>> = {
  Kelda: metaKelda,
  Torra: metaTorra,
  Mibo2: metaMibo2,
};

/** Among the program's own files. */
export const vmImagePath = (product: FirmwareProduct): string =>
  `resources/${product.toLowerCase()}/vm/python_vm.bin`;
