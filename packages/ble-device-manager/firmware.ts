import { FirmwarePackageError } from '@pelmora/device-vocabulary';
import { DeviceVersion, FirmwareImage } from './protocol';

export enum OrvaneFirmwareType {
  Release = 0,
  Beta = 1,
  Development = 2,
}

/**
 * Gets a file of the content server. Nothing comes back when there is no server to ask, or when it keeps the file. It fails when
 * the server is out of reach.
 */
export type GetFile = <Kind extends 'text' | 'arraybuffer'>(
  path: string,
  kind: Kind,
) => Promise<(Kind extends 'text' ? string : ArrayBuffer) | undefined>;

export interface CatalogEntry {
  name: string;
  image: FirmwareImage;
  version: DeviceVersion;
  /** Of the image file: its length in bytes and its SHA-256 in hexadecimal. */
  size: number;
  sha256: string;
}

const folders: Record<OrvaneFirmwareType, string> = {
  [OrvaneFirmwareType.Release]: 'nimbrel/public',
  [OrvaneFirmwareType.Beta]: 'nimbrel/public_beta',
  [OrvaneFirmwareType.Development]: 'nimbrel/private',
};

/** Folder of each product, by the product type that the robot reports. */
const products: Record<number, string> = { 49: 'PELLO', 65: 'DIBBIT' };

const entryLine = /^(NIMBREL_[A-Z0-9]+_(BL_)?(\d+)_(\d+)_(\d+)_(\d+))\s+(\d+)\s+([0-9a-f]{64})$/i;

/**
 * A catalogue has a line for each image: its name, which ends in the version, its size and its SHA-256. The names of
 * bootloaders have "BL" before the version. The newest image of a kind stands last.
 */
function parseCatalog(text: string): CatalogEntry[] {
  return text.split(/\r?\n/).flatMap((line) => {
    const match = entryLine.exec(line.trim());
    if (!match) return [];
    const [, name = '', bootloader, major, minor, build, beta, size, sha256 = ''] = match;
    const version = new DeviceVersion([Number(major), Number(minor), Number(build), Number(beta)]);
    const image = bootloader ? FirmwareImage.bootloader : FirmwareImage.firmware;
    return [{ name, image, version, size: Number(size), sha256: sha256.toLowerCase() }];
  });
}

export class FirmwareSource {
  channel = OrvaneFirmwareType.Release;
  constructor(private readonly getFile: GetFile) {}

  /** The newest image that the content server has for a product; nothing when that is not known. */
  async newest(productType: number, image: FirmwareImage): Promise<CatalogEntry | undefined> {
    const folder = this.folder(productType);
    const text = folder && (await this.getFile(`${folder}/catalog.txt`, 'text'));
    return text ? parseCatalog(text).findLast((entry) => entry.image === image) : undefined;
  }

  /** The bytes of the newest image, as the catalogue names them: nothing else may reach a robot. */
  async download(productType: number, image: FirmwareImage): Promise<Uint8Array> {
    try {
      const entry = await this.newest(productType, image);
      if (!entry) throw new Error('no firmware is known for this robot');
      const file = await this.getFile(`${this.folder(productType)}/${entry.name}.bin`, 'arraybuffer');
      if (file?.byteLength !== entry.size) throw new Error(`${entry.name} has the wrong size`);
      const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', file));
      const sha256 = Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
      if (sha256 !== entry.sha256) throw new Error(`${entry.name} is damaged`);
      return new Uint8Array(file);
    } catch (error) {
      throw new FirmwarePackageError((error as Error).message);
    }
  }

  private folder(productType: number): string | undefined {
    const product = products[productType];
    return product && `${folders[this.channel]}/${product}`;
  }
}
