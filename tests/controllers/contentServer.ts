/** A stand-in for the content server: catalogs and firmware packages, served in place of the page's `fetch`. */
import { strToU8, zipSync } from 'fflate';
import type { Version } from './device';
import { radioImageSize } from './radio';

export const contentServerAddress = 'https://content.test';

/** Begins with its version, as the stand-in devices expect; no two stretches of it are alike. */
export function firmwareImage(version: Version, size: number): Uint8Array {
  const image = Uint8Array.from({ length: size }, (_, at) => (at * 31 + (at >> 8) * 7 + size) & 0xff);
  image.set(version);
  return image;
}

export interface Release {
  /** The folder's word, such as KELDA or MIBO2. */
  product: string;
  firmware: Version;
  golden?: Version;
  /** The handheld controller's processors. */
  atmel?: Version;
  radio?: Version;
  tree?: 'public' | 'public_beta' | 'private';
}

export class ContentServer {
  /** Every line asks for the one that is here from the start, to find out whether the internet can be reached. */
  readonly files = new Map<string, Uint8Array | string>([['/nimbrel/public/Kelda/catalog.txt', '']]);
  readonly requests: string[] = [];
  isOffline = false;

  /** Answers the package's files, to compare a device's flash with. `change` may spoil them first. */
  publish(release: Release, change: (files: Record<string, Uint8Array>) => void = () => {}) {
    const first: Version = [1, 0, 0, 0];
    const { product, firmware, golden = first, atmel = first, radio = first, tree = 'public' } = release;
    const images = {
      'golden.bin': firmwareImage(golden, 9000),
      'firmware.bin': firmwareImage(firmware, 40_000),
      'assets.bin': firmwareImage(firmware, 12_345),
      'cdc.bin': firmwareImage(atmel, 21_000),
      'radio.bin': firmwareImage(radio, radioImageSize(product === 'TORRA' ? 'CC2642' : 'CC2640')),
    };
    const entry = (file: keyof typeof images) => ({ file, version: images[file].subarray(0, 4).join('.') });
    const manifest = {
      brain: { golden: entry('golden.bin'), firmware: entry('firmware.bin'), assets: entry('assets.bin') },
      ctrl: { cdc: entry('cdc.bin'), radio: entry('radio.bin') },
    };
    const files = { ...images, 'manifest.json': strToU8(JSON.stringify(manifest)) };
    change(files);
    const name = `NIMBREL_${product}_${firmware.join('_')}`;
    const folder = `/nimbrel/${tree}/${product}`;
    this.files.set(`${folder}/${product === 'MIBO' ? 'catalog4' : 'catalog'}.txt`, `${name}\n`);
    this.files.set(`${folder}/${name}.nimbrel`, zipSync({ [name]: files }, { level: 0 }));
    return images;
  }

  /** Other addresses go on to `others`. */
  serve(others: typeof fetch): typeof fetch {
    return async (input, init) => {
      const address = input instanceof Request ? input.url : String(input);
      if (!address.startsWith(contentServerAddress)) return others(input, init);
      const { pathname } = new URL(address);
      this.requests.push(pathname);
      if (this.isOffline) throw new TypeError('Failed to fetch');
      const file = this.files.get(pathname);
      if (file === undefined) return new Response('<html>404 Not Found</html>', { status: 404 });
      const bytes = typeof file === 'string' ? strToU8(file) : file.slice();
      return new Response(bytes, { headers: { 'content-length': String(bytes.length) } });
    };
  }
}
