import { clamp } from '@pelmora/basics';
import {
  type Bytes,
  FILE_TARGETS,
  optionalImage,
  progressReporter,
  type ReconnectCallback,
  requiredImage,
  type UpdateProgress,
  VID,
  weightedSteps,
} from '@pelmora/device-link';
import {
  ErrorUpdatingBrainBoot,
  ErrorUpdatingSarvikRadioApplication,
  ErrorUpdatingSarvikRadioBootloader,
  ErrorUpdatingSarvikRadioPartitionTable,
} from '@pelmora/device-vocabulary';
import { SCREEN_SIDE } from '../Sarvik/sarvikFiles';
import {
  type DeviceType,
  serialDeviceLog as log,
  OrvaneSerialDevice,
  OrvaneSarvikUpdateStates as Step,
  VmCheckError,
  type VmCheckResult,
} from './OrvaneSerialDevice';

const sarvikSteps = weightedSteps(
  {
    [Step.LoadingFirmwareFile]: [0, 1],
    [Step.ApplicationUpdate]: [1, 60],
    [Step.RadioApplicationUpdate]: [61, 20],
    [Step.RadioPartitionUpdate]: [81, 1],
    [Step.RadioBootloaderUpdate]: [82, 1],
    [Step.done]: [87, 1],
  },
  88,
);

/** The images of the manifest's group "radio", and their places in the radio's flash. A package may leave each out. */
const radioParts = [
  ['application', 0x2_0000, Step.RadioApplicationUpdate, ErrorUpdatingSarvikRadioApplication],
  ['partitions', 0x9000, Step.RadioPartitionUpdate, ErrorUpdatingSarvikRadioPartitionTable],
  ['bootloader', 0, Step.RadioBootloaderUpdate, ErrorUpdatingSarvikRadioBootloader],
] as const;

function onScreen(coordinate: number): number {
  const kept = clamp(coordinate, 0, SCREEN_SIDE - 1);
  if (kept !== coordinate) log.warn('a touch beside the screen:', coordinate);
  return Math.round(kept);
}

/** The camera robot. Python is part of its firmware. */
export class OrvaneSerialDeviceSarvik extends OrvaneSerialDevice {
  knownTypes(): DeviceType[] {
    return ['Sarvik'];
  }

  async sendRemoteTouch(x: number, y: number): Promise<void> {
    this.checkRequiredConnection();
    await this.request(this.cdc.cdc2_SARVIK_RemoteTouch(onScreen(x), onScreen(y))).catch((error) =>
      log.warn('error sending remote touch command:', error),
    );
  }

  /** Answers whether the robot has begun to play its file. */
  async playSound(fileName: string): Promise<boolean> {
    try {
      this.checkRequiredConnection();
      await this.request(this.cdc.Kelda_Cdc2FileLoadAndRun(VID.SARVIK_SOUND, 0, fileName));
      return true;
    } catch (error) {
      log.warn('error playing sound:', error);
      return false;
    }
  }

  downloadSoundFile(filename: string, data: Bytes, progress?: (fraction: number) => void): Promise<boolean> {
    return this.saveFileToRobot(filename, data, progress, VID.SARVIK_SOUND);
  }
  downloadImageFile(filename: string, data: Bytes, progress?: (fraction: number) => void): Promise<boolean> {
    return this.saveFileToRobot(filename, data, progress, VID.SARVIK_IMAGE);
  }

  /** An update that was cut short leaves the two processors with different firmware. */
  checkCPUVersionMismatch(): boolean {
    const { brainVersionCPU0: first, brainVersionCPU1: second } = this;
    log.debug('processors:', first?.toInternalString(), second?.toInternalString());
    return Boolean(first && second && first.compare(second) !== 0);
  }

  override async checkAndInstallPythonVm(): Promise<VmCheckResult> {
    return { err: VmCheckError.none, msg: 'no VM  check', data: null };
  }
  protected override async preparePython(): Promise<void> {}

  /** The robot takes all images into use when it restarts. */
  override async updateFirmware(progressCallback?: UpdateProgress, reconnectCallback?: ReconnectCallback) {
    this.checkRequiredConnection();
    const report = progressReporter(Step, sarvikSteps, progressCallback);
    await this.updates.run(reconnectCallback, async (askForDevice) => {
      const loading = (fraction: number) =>
        report(Step.LoadingFirmwareFile, fraction, 'Loading Firmware File');
      loading(0);
      const source = await this.loadFirmware(loading);
      const { bin, version } = requiredImage(source, 'brain', 'firmware');
      // A package that lacks an image fails before anything is written.
      const radioImages = radioParts.map(([name]) => optionalImage(source, 'radio', name)?.bin);
      const write = (step: Step, image: Uint8Array, target: number, address: number) =>
        this.files.writeFile('null.bin', image, { target, address }, (fraction) =>
          report(step, fraction, 'Updating Firmware'),
        );

      if (!(await write(Step.ApplicationUpdate, bin, FILE_TARGETS.FILE_TARGET_FLASH, 0)))
        throw new ErrorUpdatingBrainBoot(`status ${this.lastStatus}`);
      for (const [index, [, address, step, Failure]] of radioParts.entries()) {
        const image = radioImages[index];
        if (image && !(await write(step, image, FILE_TARGETS.FILE_TARGET_RADIO, address)))
          throw new Failure(`status ${this.lastStatus}`);
      }
      report(Step.RadioBootloaderUpdate, 1, 'Rebooting');
      const isBack = await this.updates.restart(askForDevice);
      if (!isBack || this.brainVersionSystem?.compare(version) !== 0)
        throw new ErrorUpdatingBrainBoot('the new firmware did not start');
    });
    report(Step.done, 1, 'Update Complete');
  }
}
