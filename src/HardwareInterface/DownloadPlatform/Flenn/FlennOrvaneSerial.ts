/*
 * Drives the drone's controller over USB on top of what `overSerial` gives, and rejects the
 * operations that this link does not offer. Camera calls go to `AIVisionPort`, which is built on
 * the same serial device and semaphore. A download compares the project's files with the robot's
 * directory, sends those that differ and then the program; `readSlot` relies on the same
 * comparison.
 */
import { crc32 } from '@pelmora/device-link';
import { projectSlotSystems } from '../../../ProjectMedia/projectSlots';
import { DownloadState, NimbrelFirmwareChannelType, OrvaneConnectionMethod } from '../../types/HWEnums';
import { OperationNotSupportedError } from '../../types/HWErrors';
import type { ProgramTransfer } from '../DownloadPlatformInterface';
import { mapToAIConnectionState, OrvaneIntegratedVisionSerial } from '../OrvaneIntegratedVisionSerial';
import { OrvaneSerialDeviceFlenn } from '../OrvaneSerialDevices/OrvaneSerialDeviceFlenn';
import { overSerial } from '../overSerial';
import { FlennInterface } from './FlennInterface';

const { USB } = OrvaneConnectionMethod;

/** The drone's controller on a cable. */
export class FlennOrvaneSerial extends overSerial(FlennInterface, () => new OrvaneSerialDeviceFlenn()) {
  override readonly AIVisionPort: OrvaneIntegratedVisionSerial = new OrvaneIntegratedVisionSerial(
    this._serial,
    this.adminSemaphore,
    this,
  );

  protected override tellCamera(): void {
    this.AIVisionPort.fireEvent('connectionStateChange', mapToAIConnectionState(this.connectionStateUSB));
  }

  /** This controller is no relay to a brain: to the window it is the brain. */
  override get isControllerConnected(): boolean {
    return false;
  }
  override canUpdateFirmware(): boolean {
    return this.isUSBConnected;
  }

  /**
   * Without an argument the method is USB. Another one throws here, while `closeConnection` just
   * answers nothing for it.
   */
  protected override takesMethod(method = USB): boolean {
    if (method !== USB) throw new OperationNotSupportedError('Connection type not supported');
    return super.takesMethod(method);
  }
  override async closeConnection(method = USB): Promise<true | undefined> {
    return method === USB ? super.closeConnection(method) : undefined;
  }

  /**
   * Without a connection nothing is sent, and the promise still resolves.
   */
  override async setBrainName(name: string): Promise<void> {
    if (this.isUSBConnected) await super.setBrainName(name);
  }
  override async play(slot: number): Promise<boolean> {
    return this.isUSBConnected && super.play(slot);
  }
  /** A stop that was never sent must not count as done. */
  override async stop(): Promise<boolean> {
    return this.isUSBConnected && super.stop();
  }

  async setTagDetection(enabled: boolean): Promise<void> {
    await this.AIVisionPort.setTagDetection(enabled);
  }

  override grabDetectedObjects() {
    return this.AIVisionPort.grabDetectedObjects();
  }

  override setTeamNumber(): Promise<void> {
    return Promise.reject(new OperationNotSupportedError('setTeamNumber'));
  }
  override forcePythonVMDownload(): Promise<boolean> {
    return Promise.reject(new OperationNotSupportedError('forcePythonVMDownload'));
  }

  /**
   * The device is asked first: if it fails, the manifest channel stays as it was and no update is
   * announced. Every channel but BETA reads the 'prod' manifest.
   */
  override async setFirmwareChannel(channel: NimbrelFirmwareChannelType): Promise<void> {
    await this._serial.setFirmwareChannel(channel);
    this._serial.setSDKManifestChannel(channel === NimbrelFirmwareChannelType.BETA ? 'beta' : 'prod');
    this.triggerRobotInfoUpdate();
  }

  override filesBeside() {
    return projectSlotSystems.flatMap((system) => system.getFiles());
  }
  /**
   * A file counts as held only when both name and checksum match. One that is absent gives
   * undefined, which equals no checksum, so it is listed too.
   */
  private async missingFiles() {
    const held = await this._serial.getDirectory();
    return this.filesBeside().filter(
      ({ path, data }) => held.find((file) => file.name === path)?.crc32 !== crc32(data),
    );
  }

  /** All projects give their pictures and sounds the same names: another's may have taken their place. */
  override async readSlot(slot: number): Promise<number | null | undefined> {
    // A project without files spares the robot the directory request. A single file that is absent
    // or different makes the slot read as empty, even if its program is there.
    const isWhole = this.filesBeside().length === 0 || (await this.missingFiles()).length === 0;
    return isWhole ? super.readSlot(slot) : null;
  }

  /** The project's pictures and sounds go first, so that no program is there without them. What is there already stays. */
  protected override async downloadProgram(...[slot, name, language, image, progress]: ProgramTransfer) {
    const files = await this.missingFiles();
    // One bar covers files and program, weighted by bytes. With files of 300 and 100 bytes and an
    // image of 600 the total is 1000: halfway through the second file it shows (300 + 50) / 1000 =
    // 0.35, halfway through the program (400 + 300) / 1000 = 0.7.
    const total = files.reduce((sum, { data }) => sum + data.length, image.length);
    let sent = 0;
    for (const { path, data } of files) {
      const report = (part: number) =>
        progress?.({
          progress: (sent + part * data.length) / total,
          state: DownloadState.DownloadingProgram,
        });
      // Cancel is looked at before each file. Files that have arrived stay on the robot, and the
      // next attempt skips them because their checksums match.
      if (this.downloadCancelled || !(await this._serial.saveFileToRobot(path, data, report))) return false;
      sent += data.length;
    }
    // A negative progress is a signal, not a share, and passes unscaled: with 400 bytes sent and
    // an image of 100, -1 would turn into (400 - 100) / 500 = 0.6.
    return super.downloadProgram(slot, name, language, image, (record) =>
      progress?.(
        record.progress < 0
          ? record
          : { ...record, progress: (sent + record.progress * image.length) / total },
      ),
    );
  }
}
