/*
 * Ties each firmware product to its folders on the content server, as a source class or as a
 * direct look at the catalog. Both ways go through `foldersOf`, so they agree on where a product
 * lies.
 */
import {
  catalogFileOf,
  channelFolders,
  type FirmwareProduct,
  FirmwareSource,
  firmwareProducts,
  readCatalogVersion,
} from '@pelmora/device-link';
import { currentLine } from '../../../lines';
import { settings } from '../../../settings';
import type { OrvaneVersion } from '../../types/OrvaneVersion';

/**
 * The spread makes a copy, so the shared `firmwareProducts` table keeps its own camera folder for
 * lines without `ownCamera`.
 */
const foldersOf = (product: FirmwareProduct) =>
  product === 'AIVision' && currentLine.ownCamera
    ? { ...firmwareProducts.AIVision, folder: 'MIBOAIVision' }
    : firmwareProducts[product];

/** A product's firmware on the content server of the settings. */
export class OrvaneFW extends FirmwareSource {
  /**
   * The server address is read at construction: after a change of settings, a new instance is
   * needed.
   */
  constructor(product?: FirmwareProduct) {
    super(settings.contentServer, product && foldersOf(product));
  }
}

/**
 * Fixes the product in a constructor without arguments, as `firmwareSources` requires of its
 * classes.
 */
const sourceOf = (product: FirmwareProduct) =>
  class extends OrvaneFW {
    constructor() {
      super(product);
    }
  };

export class OrvaneFWKelda extends sourceOf('Kelda') {}
export class OrvaneFWTorra extends sourceOf('Torra') {}
export class OrvaneFWMibo extends sourceOf('Mibo') {}
export class OrvaneFWMibo2 extends sourceOf('Mibo2') {}
export class OrvaneFWSarvik extends sourceOf('Sarvik') {}
export class OrvaneFWFlenn extends sourceOf('Flenn') {}
export class OrvaneFWWendal extends sourceOf('Wendal') {}
export class OrvaneFWAIVision extends sourceOf('AIVision') {}

/**
 * The `Record` type makes the compiler demand an entry for each `FirmwareProduct`.
 */
export const firmwareSources: Record<FirmwareProduct, new () => OrvaneFW> = {
  Kelda: OrvaneFWKelda,
  Torra: OrvaneFWTorra,
  Mibo: OrvaneFWMibo,
  Mibo2: OrvaneFWMibo2,
  Sarvik: OrvaneFWSarvik,
  Flenn: OrvaneFWFlenn,
  Wendal: OrvaneFWWendal,
  AIVision: OrvaneFWAIVision,
};

/** The newest released version; nothing without a content server, or when what it sends is no catalog. */
export function fetchCatalogVersion(
  product: FirmwareProduct,
  { cache }: { cache?: RequestCache } = {},
): Promise<OrvaneVersion | null> {
  const folders = foldersOf(product);
  return readCatalogVersion(
    settings.contentServer,
    channelFolders(folders).public + catalogFileOf(folders),
    cache,
  );
}
