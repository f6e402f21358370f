import { type OrvaneConnectionMethod, UpdateNeededOptions } from '../../types/HWEnums';
import { ConnectionFailedError } from '../../types/HWErrors';
import type { RobotInfo } from '../../types/RobotInfo';
import { OrvaneSerialDeviceTorra } from '../OrvaneSerialDevices/OrvaneSerialDeviceTorra';
import { overSerial } from '../overSerial';
import { TorraInterface } from './TorraInterface';

/** The education controller on a cable, itself or through its handheld controller. */
export class TorraOrvaneSerial extends overSerial(TorraInterface, () => new OrvaneSerialDeviceTorra()) {
  override getRobotInfoUSB(): RobotInfo {
    const { NeedsUpdate, UpToDate } = UpdateNeededOptions;
    const robotNeedsFirmwareUpdate = this._serial.getRobotInfo().updateNeededBrain ? NeedsUpdate : UpToDate;
    return { ...super.getRobotInfoUSB(), robotNeedsFirmwareUpdate };
  }

  /** The browser's list offers the workcell's arm too. Its port must stay free for the arm's own link. */
  override async openConnection(connectionType?: OrvaneConnectionMethod): Promise<boolean> {
    const isOpen = await super.openConnection(connectionType);
    if (!this.isUSBConnected || !this._serial.isDeviceArm) return isOpen;
    await this._serial.closeConnection();
    throw new ConnectionFailedError('controller.isArm');
  }
}
