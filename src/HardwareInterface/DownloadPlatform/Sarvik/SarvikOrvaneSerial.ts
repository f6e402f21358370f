import { BrainChannel } from '@pelmora/ble-device-manager';
import { USB_PRODUCT } from '@pelmora/device-link';
import type { DetectedObject } from '@pelmora/device-vocabulary';
import { getLogger } from '../../../logger';
import { withScaledCodeAngles } from '../../CameraOnDevice';
import { notSupported } from '../../HWInterfaceBase';
import {
  type NimbrelFirmwareChannelType,
  OrvaneConnectionMethod,
  UpdateNeededOptions,
} from '../../types/HWEnums';
import { NoBrainConnectedError, OperationNotSupportedError } from '../../types/HWErrors';
import type { RobotInfo } from '../../types/RobotInfo';
import { mapToAIConnectionState, OrvaneIntegratedVisionSerial } from '../OrvaneIntegratedVisionSerial';
import { OrvaneSerialDeviceSarvik } from '../OrvaneSerialDevices/OrvaneSerialDeviceSarvik';
import { overSerial } from '../overSerial';
import { overWebBluetooth } from '../overWebBluetooth';
import { LiveChannel } from './LiveChannel';
import { SarvikInterface } from './SarvikInterface';
import { CAPTURE_SIZE, type FileKind, type RobotFile, volumes } from './sarvikFiles';

const log = getLogger('SarvikOrvaneSerial');
log.setHistoryLogger('Hardware');

const { USB } = OrvaneConnectionMethod;

const SarvikOnCable = overSerial(SarvikInterface, () => new OrvaneSerialDeviceSarvik());

/** The camera robot on a cable, over the browser's Bluetooth, or both. Only Bluetooth carries live commands. */
export class SarvikOrvaneSerial extends overWebBluetooth(SarvikOnCable, {
  usbProductId: USB_PRODUCT.Sarvik,
  createDevice: (createPort) => new OrvaneSerialDeviceSarvik(createPort),
}) {
  override readonly AIVisionPort: OrvaneIntegratedVisionSerial = new OrvaneIntegratedVisionSerial(
    this._serial,
    this.adminSemaphore,
    this,
  );
  readonly live: LiveChannel = new LiveChannel({
    isConnected: () => this.isBLEConnected,
    write: (bytes) => this.deviceManager.write(BrainChannel.live, bytes),
  });

  override async openEstablishedConnection(method = USB): Promise<true | undefined> {
    if (!this.connectionMethods.includes(method))
      throw new OperationNotSupportedError('Connection type not supported');
    return super.openEstablishedConnection(method);
  }

  protected override onBluetoothData(channel: BrainChannel, bytes: Uint8Array): void {
    if (channel === BrainChannel.live) this.live.receive(bytes);
    else super.onBluetoothData(channel, bytes);
  }
  protected override onBLEDeviceDisconnected(): void {
    super.onBLEDeviceDisconnected();
    this.live.endWaits();
  }

  /** A cable to the same robot, such as for its screen, leaves the Bluetooth link open. One to another robot replaces it. */
  protected override get keepsBluetooth(): boolean {
    return this._radio.isConnected && this._radio.uniqueId === this._serial.uniqueId;
  }

  protected override tellCamera(): void {
    // This robot's camera always looks for objects. It learns so with the next switch that is sent.
    if (this.isUSBConnected) this._serial._FlagObjectDetectionEnabled = true;
    // Its switches may have been changed over the cable.
    this._radio.flagsSentSinceConnection = false;
    this.AIVisionPort.fireEvent('connectionStateChange', mapToAIConnectionState(this.connectionStateUSB));
  }
  protected override onBLEDeviceConnected(brain: RobotInfo): void {
    this._radio._FlagObjectDetectionEnabled = true;
    super.onBLEDeviceConnected(brain);
  }

  override getRobotInfoUSB(): RobotInfo {
    const info = super.getRobotInfoUSB();
    const isHalfUpdated = this._serial.checkCPUVersionMismatch();
    return isHalfUpdated ? { ...info, robotNeedsFirmwareUpdate: UpdateNeededOptions.NeedsUpdate } : info;
  }

  override getRobotInfoBLE(): RobotInfo | undefined {
    const info = super.getRobotInfoBLE();
    return (
      info && {
        ...info,
        robotFirmwareVersionCPU0: this._radio.brainVersionCPU0 ?? undefined,
        robotFirmwareVersionCPU1: this._radio.brainVersionCPU1 ?? undefined,
      }
    );
  }

  /** The new channel is always checked and announced. */
  override setFirmwareChannel(channel: NimbrelFirmwareChannelType): Promise<void> {
    return super.setFirmwareChannel(channel);
  }

  /** One at a time, over whichever link is up when its turn has come. */
  private command<Result>(work: (robot: OrvaneSerialDeviceSarvik) => Promise<Result>): Promise<Result> {
    return this.adminSemaphore.runExclusive(() => {
      if (!this.isBrainConnected()) throw new NoBrainConnectedError();
      return work(this.isUSBConnected ? this._serial : this._radio);
    });
  }

  override get canSetName(): boolean {
    return this.isBrainConnected();
  }

  /** Over each link that is up: each keeps the name that it has read. */
  override setBrainName(name: string): Promise<void> {
    return this.adminSemaphore.runExclusive(async () => {
      if (this.isUSBConnected) await this._serial.setBrainName(name);
      const kept = this._radio.isConnected && (await this._radio.setBrainName(name));
      if (kept && this.BLETargetDevice) this.BLETargetDevice.name = kept;
      this.triggerRobotInfoUpdate();
    });
  }

  /** A program may have switched the tags off. */
  override async stop(): Promise<boolean> {
    try {
      return await super.stop();
    } finally {
      this._serial.flagsSentSinceConnection = this._radio.flagsSentSinceConnection = false;
      this.setTagDetection(true).catch((error: unknown) => log.info('tags stay as they are:', error));
    }
  }

  async setTagDetection(enabled: boolean): Promise<void> {
    if (this.isBrainConnected()) await this.command((robot) => robot.AISetTagDetection(enabled));
  }

  /** An update has the link to itself. */
  override async grabDetectedObjects(): Promise<DetectedObject[] | null> {
    if (this._serial.isUpdatingFirmware) return null;
    const objects = await this.command((robot) => robot.AIGetDetectedObjects());
    return objects && withScaledCodeAngles(objects);
  }

  listFiles(kind: FileKind): Promise<RobotFile[]> {
    return this.command((robot) => robot.getDirectory(volumes[kind]));
  }
  writeFile(kind: FileKind, name: string, data: Uint8Array, progress?: (fraction: number) => void) {
    return this.command((robot) =>
      robot[kind === 'image' ? 'downloadImageFile' : 'downloadSoundFile'](name, data, progress),
    );
  }
  deleteFile(kind: FileKind, name: string): Promise<boolean> {
    return this.command((robot) => robot.deleteFile(name, volumes[kind]));
  }
  readFile(kind: FileKind, name: string, progress?: (fraction: number) => void) {
    return this.command((robot) => robot.readFileFromRobot(name, progress, volumes[kind]));
  }
  override playSoundFile(name: string): Promise<boolean> {
    return this.command((robot) => robot.playSound(name));
  }
  override sendRemoteTouch(x: number, y: number): Promise<void> {
    return this.command((robot) => robot.sendRemoteTouch(x, y));
  }

  /** Only the cable is fast enough. Touches get in between its chunks. */
  override async captureScreen(): Promise<Uint8Array> {
    this.isScreenCaptureInProgress = true;
    try {
      return await this._serial.captureScreenData(CAPTURE_SIZE);
    } finally {
      this.isScreenCaptureInProgress = false;
    }
  }

  override forcePythonVMDownload(): Promise<boolean> {
    return notSupported('forcePythonVMDownload');
  }
}
