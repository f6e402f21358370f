import { waitms } from '@pelmora/basics';
import {
  NoControllerConnectedError,
  OrvaneControllerUpdateStates as Step,
  WebUSBUnsupportedError,
} from '@pelmora/device-vocabulary';
import { DFUTargetDevice, OrvaneDFU } from '../dfu/OrvaneDFU';
import {
  progressReporter,
  type ReconnectCallback,
  type UpdateProgress,
  weightedSteps,
} from '../firmware/progress';
import { OrvaneSerialDeviceRawSerialPort, type RawWrite } from '../link/OrvaneSerialPort';
import { cc264xdfu } from '../radio/cc264xdfu';
import { CC2640, CC2642, cc2640_errors, programAreaSize } from '../radio/values';
import { lookFor } from '../waits';
import { type AskForDevice, DeviceBrainUpdate } from './DeviceBrainUpdate';
import { isDue } from './DeviceUpdateChecks';
import { deviceTypes } from './deviceTypes';

/** The handheld controllers that take new firmware. */
const updatable = {
  TorraController: { dfu: DFUTargetDevice.TorraController, radio: CC2642 },
  Mibo2Controller: { dfu: DFUTargetDevice.Mibo2Controller, radio: CC2640 },
};
const isUpdatable = (type: string): type is keyof typeof updatable => type in updatable;

const controllerSteps = weightedSteps(
  {
    [Step.LoadingFirmwareFile]: [0, 5],
    [Step.EnteringDFU]: [5, 5],
    [Step.UpdatingAtmel]: [10, 25],
    [Step.WaitingForReboot]: [35, 5],
    [Step.UpdatingRadio]: [40, 50],
    [Step.WaitingForRadio]: [90, 10],
    [Step.done]: [100, 0],
  },
  100,
);

const radioFailure = (code: unknown) => new Error(`Radio update failed. error code: ${code}`);

/**
 * The host's end of one device on USB: a brain, a handheld controller, the arm or the camera. Its layers are, from
 * below: connection, files, handheld controller, identity, programs, update checks, brain update, and here the update
 * of a handheld controller.
 */
export abstract class OrvaneDevice extends DeviceBrainUpdate {
  /** Whether a radio image shorter than the chip's program area is filled up. Otherwise it is refused. */
  protected readonly padsRadioImage: boolean = false;

  /**
   * Updates whichever processor of the handheld controller is behind, or both with `force`. Without a connection it
   * looks for a controller that is stuck in its update mode.
   */
  async controllerUpdate(
    progressCallback?: UpdateProgress<Step>,
    force = false,
    reconnectCallback?: ReconnectCallback,
  ): Promise<void> {
    this.checkSupported();
    const type = this.knownTypes().find(isUpdatable);
    if (!type || (this.isConnected && this.deviceType !== type)) throw new NoControllerConnectedError();
    const report = progressReporter(Step, controllerSteps, progressCallback);

    const update = async (askForDevice: AskForDevice) => {
      const { atmel, radio } = await this.getControllerFirmwareData(report, deviceTypes[type].product);
      if (!this.padsRadioImage && radio.bin.length < programAreaSize(updatable[type].radio)) {
        throw radioFailure(cc2640_errors.FLASH_CHECKSUM_ERROR);
      }
      if (this.isConnected) await this.fetchControllerInfo();
      if (force || isDue(atmel, this.controllerVersionAtmel)) {
        await this.controllerUpdateAtmel(report, atmel.bin, new OrvaneDFU(updatable[type].dfu), askForDevice);
      }
      if (force || isDue(radio, this.controllerVersionRadio))
        await this.controllerUpdateRadio(report, radio.bin);
      await this.fetchControllerInfo();
      if (isDue(atmel, this.controllerVersionAtmel) || isDue(radio, this.controllerVersionRadio)) {
        throw new Error('the controller does not run the new firmware');
      }
    };
    await this.runUpdate(reconnectCallback, update, type);
    report(Step.done, 1, 'Update Complete');
  }

  private async controllerUpdateAtmel(
    report: UpdateProgress<Step>,
    image: Uint8Array,
    dfu: OrvaneDFU,
    askForDevice: AskForDevice,
  ): Promise<void> {
    // Without the USB interface nothing could bring the controller out of its update mode again.
    if (!dfu.isSupported) throw new WebUSBUnsupportedError();
    report(Step.EnteringDFU, 0, 'Entering DFU');
    if (this.isConnected) {
      const connection = this.connectionNumber;
      await this.controllerEnterDFU(true);
      if (!(await this.waitUntilGone(connection)))
        throw new Error('the controller did not enter its update mode');
    }
    try {
      report(Step.EnteringDFU, 0.5, 'Waiting For Reconnect');
      if (!(await lookFor(() => dfu.connectToGrantedDevice(), 2000, 250))) {
        await askForDevice(true, () => dfu.openConnection());
      }
      report(Step.UpdatingAtmel, 0, 'Updating Firmware');
      await dfu.updateDevice(image, (done, total) =>
        report(Step.UpdatingAtmel, done / total, 'Updating Firmware'),
      );
    } finally {
      await dfu.closeConnection();
    }
    report(Step.WaitingForReboot, 0, 'Rebooting');
    await this.waitUntilBack(askForDevice);
    report(Step.WaitingForReboot, 1, 'Rebooting');
  }

  /** After a failure the radio stays in its bootloader, where the next try finds it. */
  async controllerUpdateRadio(
    progressCallback: UpdateProgress<Step> | undefined,
    image: Uint8Array,
  ): Promise<void> {
    progressCallback?.(Step.UpdatingRadio, 0, 'Entering Radio Update Mode');
    await this.controllerRadioBootloaderEntry(true);
    await waitms(1300);
    await this.withRawPort((write) =>
      new cc264xdfu(write, undefined, this.radioChipId, { padsImage: this.padsRadioImage })
        .radioUpdate(image, (fraction) => progressCallback?.(Step.UpdatingRadio, fraction, 'Updating Radio'))
        .catch((code) => {
          this.controllerVersionRadio = null;
          throw radioFailure(code);
        }),
    );
    const waiting = (fraction: number) =>
      progressCallback?.(Step.WaitingForRadio, fraction, 'Waiting For Radio Reboot');
    waiting(0);
    await waitms(2000);
    waiting(0.3);
    await this.controllerRadioBootloaderExit(true);
    waiting(0.6);
    await waitms(1000);
    waiting(1);
  }

  private async withRawPort(work: (write: RawWrite) => Promise<void>): Promise<void> {
    const port = new OrvaneSerialDeviceRawSerialPort(this.adminPort);
    try {
      await this.channel.lend(() => work(port.createWriteDataFunction()));
    } finally {
      port.destroy();
    }
  }
}

/** What the additions for one kind of device are put on. */
// biome-ignore lint/suspicious/noExplicitAny: TypeScript demands this form of a class that a mixin extends
export type DeviceClass = abstract new (...args: any[]) => OrvaneDevice;
