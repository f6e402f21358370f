import {
  catalogFileOf,
  type FirmwareProduct,
  FirmwareSource,
  firmwareProducts,
  readCatalogVersion,
} from '@pelmora/device-link';

/** The host sets the address before it asks for firmware. Without one no request is made. */
export const firmwareSettings = { contentServer: '' };

export class OrvaneFW extends FirmwareSource {
  constructor(product?: FirmwareProduct) {
    super(firmwareSettings.contentServer, product && firmwareProducts[product]);
  }
}

const forProduct = (product: FirmwareProduct): (new () => OrvaneFW) => OrvaneFW.bind(null, product);

export const OrvaneFWKelda = forProduct('Kelda');
export const OrvaneFWTorra = forProduct('Torra');
export const OrvaneFWMibo = forProduct('Mibo');
export const OrvaneFWMibo2 = forProduct('Mibo2');
export const OrvaneFWAIVision = forProduct('AIVision');

/** The library reads the newest public version from a folder that is spelled like the product. */
export const readPublicVersion = (product: FirmwareProduct) =>
  readCatalogVersion(
    firmwareSettings.contentServer,
    `nimbrel/public/${product}/${catalogFileOf(firmwareProducts[product])}`,
  );
