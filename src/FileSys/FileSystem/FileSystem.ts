/** Makes the one file system of this run: the class that fits the host, loaded on first use. */
import { isInOtherPage } from '@pelmora/host-detection';
import { loadOnce } from '../../lateFiles';
import { getLogger } from '../../logger';
import { currentPlatform, Platform } from '../../platformInfo';
import type { FileSystemBase } from './FileSystemBase';
import { hasFilePickers } from './fileHandles';

const log = getLogger('FileSystem');

type FileSystemClass = new () => FileSystemBase;
type LoadClass = () => Promise<FileSystemClass>;

const desktop: LoadClass = () => import('./FileSystemDesktop').then((module) => module.FileSystemDesktop);

/** The host apps' own file systems. Every other host is served as a browser. */
const hostApps: Partial<Record<Platform, LoadClass>> = {
  [Platform.Android]: () => import('./FileSystemAndroid').then((module) => module.FileSystemAndroid),
  [Platform.iOS]: () => import('./FileSystemIOS').then((module) => module.FileSystemIOS),
  [Platform.DesktopMacOS]: desktop,
  [Platform.DesktopWindows]: desktop,
  [Platform.DesktopUnknown]: desktop,
};

/** Within the page of another site, the dialogs of writable files never open. */
const browser: LoadClass = () =>
  hasFilePickers() && !isInOtherPage()
    ? import('./FileSystemAccess').then((module) => module.FileSystemAccess)
    : import('./FileSystemWeb').then((module) => module.FileSystemWeb);

class FileSystemLoader {
  constructor(private readonly loadClass: LoadClass) {}

  /**
   * Every caller receives the same instance, or nothing when the host's class cannot be used. Fails when its files do not
   * arrive; the next call fetches them again.
   */
  readonly getInterface = loadOnce(async () => this.processInterfaceImport(await this.loadClass()));

  private processInterfaceImport(interfaceClass: FileSystemClass): FileSystemBase | undefined {
    try {
      return new interfaceClass();
    } catch (error) {
      log.warn('provided interfaceClass is not a constructor');
      log.debug(error);
      return undefined;
    }
  }
}

const loader = new FileSystemLoader(hostApps[currentPlatform] ?? browser);

export const { getInterface } = loader;
