import {
  NimbrelFirmwareChannelType as Channel,
  FirmwarePackageError,
  OrvaneVersion,
} from '@pelmora/device-vocabulary';
import { getLog } from '../log';
import { type CatalogEntry, fetchFile, fetchText, parseCatalog, versionOf } from './catalog';
import { catalogFileOf, channelFolders, firmwareProducts, type ProductFolders } from './products';

const log = getLog('OrvaneFW');

export interface PackageFile {
  name: string;
  data: Uint8Array;
}

type Progress = (fraction: number) => void;

const olderArmFirmware = 'NIMBREL_WENDAL_1_0_0_32';

/** One product's firmware: its catalogs on the content server, and the files of one downloaded package. */
export class FirmwareSource {
  _urlPublic?: string;
  _urlBeta?: string;
  _urlPrivate?: string;
  /** Among the program's own files. */
  _urlLocal = 'resources/nimbrel/';
  _url_custom?: string;
  _catalog = 'catalog.txt';
  _versions: CatalogEntry[] = [];
  _nimbrel: PackageFile[] = [];
  _nimbrelblob?: Blob;
  /** The entry whose package is loaded. */
  _os_version: CatalogEntry | null = null;

  /** Without a server's address no request is made. */
  constructor(
    private readonly server = '',
    product?: ProductFolders,
  ) {
    if (!product) return;
    this._catalog = catalogFileOf(product);
    if (!server) return;
    const folders = Object.entries(channelFolders(product));
    this.setPath(Object.fromEntries(folders.map(([channel, folder]) => [channel, `${server}/${folder}`])));
  }

  get _os_loaded(): boolean {
    return this._nimbrel.length > 0;
  }

  setPath(paths: { public?: string; beta?: string; private?: string; local?: string }): void {
    this._urlPublic = paths.public || this._urlPublic;
    this._urlBeta = paths.beta || this._urlBeta;
    this._urlPrivate = paths.private || this._urlPrivate;
    this._urlLocal = paths.local || this._urlLocal;
  }

  private folderOf(channel: Channel): string | undefined {
    return {
      [Channel.PUBLIC]: this._urlPublic,
      [Channel.BETA]: this._urlBeta,
      [Channel.PRIVATE]: this._urlPrivate,
      [Channel.LOCAL]: this._urlLocal,
      [Channel.CUSTOM]: this._url_custom,
    }[channel];
  }

  /** Reads a channel's catalog again. If it cannot be fetched, the channel has no entries. */
  async getNimbrelVersions(channel = Channel.PUBLIC): Promise<void> {
    const folder = this.folderOf(channel);
    const text =
      folder && (await fetchText(folder + this._catalog, 'no-cache').catch((error) => log.info(error)));
    this._versions = [
      ...this._versions.filter(({ type }) => type !== channel),
      ...parseCatalog(text || '', channel),
    ];
  }

  /** The catalog's order decides, not the numbers: that is how a bad release is taken back. */
  getLatest(channel = Channel.PUBLIC): CatalogEntry | undefined {
    log.debug('latest of', Channel[channel]);
    return this._versions.findLast(({ type }) => type === channel);
  }

  /** False only when the channel is known to have something newer. */
  checkVersion(version?: readonly number[] | null, channel = Channel.PUBLIC): boolean {
    const latest = this.getLatest(channel);
    if (version?.length !== 4 || !latest) return true;
    return versionOf(latest).compare(OrvaneVersion.fromString(version.join('.'))) <= 0;
  }

  async downloadFirmware(name: string, channel = Channel.PUBLIC, progress?: Progress): Promise<void> {
    await this.loadPackage(this.folderOf(channel), name, progress);
    this._os_version =
      this._versions.findLast((entry) => entry.name === name && entry.type === channel) ?? null;
  }

  /** Answers the number of files; fails with 0. */
  async downgradeArmFirmware(progress?: Progress): Promise<number> {
    this._versions = parseCatalog(olderArmFirmware);
    this._os_version = this._versions[0]!;
    const folder = this.server && `${this.server}/${channelFolders(firmwareProducts.Wendal).public}`;
    return this.loadPackage(folder, olderArmFirmware, progress).catch(() => Promise.reject(0));
  }

  private async loadPackage(folder: string | undefined, name: string, progress?: Progress): Promise<number> {
    this._nimbrel = [];
    this._nimbrelblob = undefined;
    try {
      if (!folder) throw new Error('no content server is set');
      const blob = await this.getBlobFileFromServer(
        `${folder}${name}.nimbrel`,
        undefined,
        undefined,
        progress,
      );
      log.info(`nimbrel: process file ${name}`);
      const count = await this.openNimbrelFile(blob);
      log.info(`nimbrel: found ${count} files`);
      if (count > 0) this._nimbrelblob = blob;
      return count;
    } catch (error) {
      log.info('nimbrel: read error', error);
      throw new FirmwarePackageError(`${name} could not be loaded`);
    }
  }

  async getBlobFileFromServer(address: string, _user?: string, _password?: string, progress?: Progress) {
    return new Blob([await fetchFile(address, progress)]);
  }

  blobToArrayBuffer(blob: Blob): Promise<ArrayBuffer> {
    return blob.arrayBuffer();
  }

  /** Answers the number of files; fails with 0. They take the place of an earlier package's. */
  async openNimbrelFile(blob: Blob): Promise<number> {
    this._nimbrel = [];
    try {
      const { unzipSync } = await import('fflate');
      this._nimbrel = Object.entries(unzipSync(new Uint8Array(await this.blobToArrayBuffer(blob))))
        .map(([path, data]) => ({ name: path.slice(path.lastIndexOf('/') + 1), data }))
        .filter(({ data }) => data.length > 0);
      return this._nimbrel.length;
    } catch (error) {
      log.warn('nimbrel: unzip error', error);
      return Promise.reject(0);
    }
  }

  isLoaded(): boolean {
    return this._os_loaded;
  }

  getFile(name: string): PackageFile | undefined {
    return this._nimbrel.find((file) => file.name === name);
  }
}
