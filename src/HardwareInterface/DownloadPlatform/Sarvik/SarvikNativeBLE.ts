import { Mutex } from 'async-mutex';
import { fromBase64 } from '../../../helpers';
import { nativeInterface } from '../../../nativeInterface';
import { PlatformIsIOS } from '../../../platformInfo';
import { notSupported } from '../../HWInterfaceBase';
import { overHostBluetooth } from '../overHostBluetooth';
import { SarvikInterface } from './SarvikInterface';
import { type FileKind, type RobotFile, volumes } from './sarvikFiles';

/** The camera robot in the tablet apps. They write, list and erase its files, and the iOS app reads them. Neither plays one. */
export class SarvikNativeBLE extends overHostBluetooth(SarvikInterface) {
  protected override readonly keepsLockCodes = false;
  private readonly adminSemaphore = new Mutex();

  override onOrvaneBLEDeviceDisconnect(): void {
    this.BLEIsScanning = false;
    super.onOrvaneBLEDeviceDisconnect();
  }

  /** The app can only switch tags on. */
  setTagDetection(enabled: boolean): Promise<void> {
    return this.adminSemaphore.runExclusive(async () => {
      if (enabled && this.BLEIsConnected) await nativeInterface.orvaneBLEEnableAprilTagDetection();
    });
  }

  override grabDetectedObjects(): Promise<never> {
    return Promise.reject(new Error('Method not implemented.'));
  }

  async listFiles(kind: FileKind): Promise<RobotFile[]> {
    const listed = await this.adminSemaphore.runExclusive(() =>
      nativeInterface.orvaneBLEGetFileList(volumes[kind]),
    );
    if (!Array.isArray(listed)) throw new Error('the app has answered with no list of files');
    return listed.map((file) => ({ name: String(file?.name), size: Number(file?.size) || 0 }));
  }

  override canReadFiles(): boolean {
    return PlatformIsIOS;
  }
  async readFile(kind: FileKind, name: string): Promise<Uint8Array | undefined> {
    const read = kind === 'image' ? nativeInterface.ReadImageFromRobot : nativeInterface.ReadSoundFromRobot;
    const encoded = await this.adminSemaphore.runExclusive(() => read(name));
    return encoded ? fromBase64(encoded) : undefined;
  }

  /** The app finds the volume by the name's ending. */
  writeFile(_kind: FileKind, name: string, data: Uint8Array, progress?: (fraction: number) => void) {
    const [base = '', ending = ''] = name.split('.');
    return this.adminSemaphore.runExclusive(
      async () => (await this.DownloadFile(data, base, ending, progress)) !== false,
    );
  }

  deleteFile(kind: FileKind, name: string): Promise<boolean> {
    return this.adminSemaphore.runExclusive(
      async () => (await nativeInterface.orvaneBLEEraseFile(name, volumes[kind])) !== false,
    );
  }

  override forcePythonVMDownload(): Promise<boolean> {
    return notSupported('forcePythonVMDownload');
  }
}
