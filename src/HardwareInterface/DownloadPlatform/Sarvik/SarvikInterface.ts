import { GlobalEventSystem } from '../../../GlobalEventSystem';
import { getLogger } from '../../../logger';
import { notSupported } from '../../HWInterfaceBase';
import type { ProgramOptions } from '../../types/Download';
import { OrvaneDeviceType } from '../../types/HWEnums';
import { OrvaneVersion } from '../../types/OrvaneVersion';
import { type ControllerKind, DownloadPlatformInterface } from '../DownloadPlatformInterface';
import type { FileKind, RobotFile } from './sarvikFiles';

const log = getLogger('SarvikInterface');

const sarvik: ControllerKind = {
  deviceType: OrvaneDeviceType.ORVANESARVIK,
  catalog: 'Sarvik',
  catalogCache: 'no-cache',
  builtInVersion: new OrvaneVersion(1, 0, 0, 0),
  slots: 8,
};

/** Milliseconds between two questions to the camera. */
const visionInterval = 100;

type Progress = (fraction: number) => void;

/** The camera robot, whatever link it is reached over. A link adds those of the operations below that it can carry. */
export abstract class SarvikInterface extends DownloadPlatformInterface {
  /** A robot on a desk must not drive off on its cable. */
  protected override readonly downloadDefaults: ProgramOptions = { autoRun: false };
  override readonly deviceName = 'Robot';
  isScreenCaptureInProgress = false;
  private visionPoll?: ReturnType<typeof setInterval>;

  constructor() {
    super();
    void this.cacheServerFirmwareVersion();
  }

  get kind(): ControllerKind {
    return sarvik;
  }

  abstract setTagDetection(enabled: boolean): Promise<void>;
  abstract listFiles(kind: FileKind): Promise<RobotFile[]>;
  /** These two answer whether the robot has done it. */
  abstract writeFile(kind: FileKind, name: string, data: Uint8Array, progress?: Progress): Promise<boolean>;
  abstract deleteFile(kind: FileKind, name: string): Promise<boolean>;

  /** Until it is stopped, what the camera sees is told on the bus. One question is open at a time. */
  startPollingVisionObjects(): void {
    let isAsking = false;
    this.visionPoll ??= setInterval(async () => {
      if (isAsking || !this.isBrainConnected()) return;
      isAsking = true;
      const objects = await this.grabDetectedObjects().catch((error: unknown) => {
        log.debug('the camera has not said what it sees:', error);
      });
      isAsking = false;
      if (objects && this.visionPoll)
        GlobalEventSystem.fireEvent('HWInterface.SarvikVisionObjectsUpdate', objects);
    }, visionInterval);
  }
  stopPollingVisionObjects(): void {
    clearInterval(this.visionPoll);
    this.visionPoll = undefined;
  }

  listSoundFiles(): Promise<RobotFile[]> {
    return this.listFiles('sound');
  }
  listImageFiles(): Promise<RobotFile[]> {
    return this.listFiles('image');
  }
  writeSoundFile(name: string, data: Uint8Array, progress?: Progress): Promise<boolean> {
    return this.writeFile('sound', name, data, progress);
  }
  writeImageFile(name: string, data: Uint8Array, progress?: Progress): Promise<boolean> {
    return this.writeFile('image', name, data, progress);
  }
  deleteSoundFile(name: string): Promise<boolean> {
    return this.deleteFile('sound', name);
  }
  deleteImageFile(name: string): Promise<boolean> {
    return this.deleteFile('image', name);
  }

  canReadFiles(): boolean {
    return true;
  }
  /** Nothing when there is no such file. */
  abstract readFile(kind: FileKind, name: string, progress?: Progress): Promise<Uint8Array | undefined>;
  /** Answers whether the robot has begun to play. */
  playSoundFile(_name: string): Promise<boolean> {
    return notSupported('playSoundFile');
  }
  captureScreen(): Promise<Uint8Array> {
    return notSupported('captureScreen');
  }
  sendRemoteTouch(_x: number, _y: number): Promise<void> {
    return notSupported('sendRemoteTouch');
  }
}
