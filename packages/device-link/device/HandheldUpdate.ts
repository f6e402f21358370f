/*
 * Brings a handheld controller's two processors up to date: first the one written over USB in DFU
 * mode, then the radio, written through its bootloader over the admin serial port.
 * `controllerUpdate` loads both images, compares their versions with those the device object
 * holds, runs the parts that are due and reads the versions back. The order matters, because the
 * radio is reached over the serial link, which the first part drops and waits to regain.
 * Connection state and versions live in the shared device object, while `FirmwareUpdate` supplies
 * the waiting and the prompting for a device.
 */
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
import type { DeviceIdentity } from './DeviceIdentity';
import { type DeviceType, deviceTypes } from './deviceTypes';
import { type FirmwareChecks, isDue } from './FirmwareChecks';
import type { AskForDevice, FirmwareUpdate } from './FirmwareUpdate';

/** The handheld controllers that take new firmware. */
const updatable = {
  TorraController: { dfu: DFUTargetDevice.TorraController, radio: CC2642 },
  Mibo2Controller: { dfu: DFUTargetDevice.Mibo2Controller, radio: CC2640 },
};
/**
 * Narrows a type name so that it can index `updatable`. KeldaController has no entry there, so it
 * fails this test although it is a handheld too.
 */
const isUpdatable = (type: string): type is keyof typeof updatable => type in updatable;

/**
 * Each pair reads as a start and a share of 100, and each start is the sum of the shares before
 * it: UpdatingAtmel begins at 10 and takes 25, so WaitingForReboot begins at 35. Changing one
 * share means moving every later start.
 */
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

/**
 * The code is `unknown` because it is either a constant from `cc2640_errors` or whatever the radio
 * writer rejected with.
 */
const radioFailure = (code: unknown) => new Error(`Radio update failed. error code: ${code}`);

type UpdatedHandheld = Pick<
  DeviceIdentity,
  | 'adminPort'
  | 'channel'
  | 'checkSupported'
  | 'connectionNumber'
  | 'controllerEnterDFU'
  | 'controllerRadioBootloaderEntry'
  | 'controllerRadioBootloaderExit'
  | 'controllerVersionAtmel'
  | 'controllerVersionRadio'
  | 'deviceType'
  | 'fetchControllerInfo'
  | 'isConnected'
  | 'radioChipId'
> & {
  /**
   * The first of these that has an entry in `updatable` decides which images and which DFU target
   * are used.
   */
  knownTypes(): DeviceType[];
  /** Whether a radio image shorter than the chip's program area is filled up. Otherwise it is refused. */
  readonly padsRadioImage: boolean;
};

/** The update of a handheld controller's two processors. */
export class HandheldUpdate {
  constructor(
    private readonly device: UpdatedHandheld,
    private readonly updates: FirmwareUpdate,
    private readonly checks: FirmwareChecks,
  ) {}

  /**
   * Updates whichever processor of the handheld controller is behind, or both with `force`. Without a connection it
   * looks for a controller that is stuck in its update mode.
   */
  async controllerUpdate(
    progressCallback?: UpdateProgress<Step>,
    force = false,
    reconnectCallback?: ReconnectCallback,
  ): Promise<void> {
    this.device.checkSupported();
    const type = this.device.knownTypes().find(isUpdatable);
    // A connected device must be of exactly the updatable type. Without a connection the class's
    // own type is enough, which is what lets a controller already in DFU mode through.
    if (!type || (this.device.isConnected && this.device.deviceType !== type))
      throw new NoControllerConnectedError();
    const report = progressReporter(Step, controllerSteps, progressCallback);

    const update = async (askForDevice: AskForDevice) => {
      // Both images are fetched before the controller is touched, so a failed load leaves it
      // running as it was.
      const { atmel, radio } = await this.checks.getControllerFirmwareData(report, deviceTypes[type].product);
      // This check comes before either processor is written, so a refused radio image cannot leave
      // the controller half updated.
      if (!this.device.padsRadioImage && radio.bin.length < programAreaSize(updatable[type].radio)) {
        throw radioFailure(cc2640_errors.FLASH_CHECKSUM_ERROR);
      }
      // Refreshes the versions that the comparisons below rely on. A controller in DFU mode has no
      // serial link to ask over.
      if (this.device.isConnected) await this.device.fetchControllerInfo();
      if (force || isDue(atmel, this.device.controllerVersionAtmel)) {
        await this.controllerUpdateAtmel(report, atmel.bin, new OrvaneDFU(updatable[type].dfu), askForDevice);
      }
      // Judged only once the first part is through, with the radio version that the device object
      // holds by then.
      if (force || isDue(radio, this.device.controllerVersionRadio))
        await this.controllerUpdateRadio(report, radio.bin);
      // A finished transfer does not prove that the new firmware runs, so the versions are read
      // again and compared, also after a forced update or when neither part was due.
      await this.device.fetchControllerInfo();
      if (
        isDue(atmel, this.device.controllerVersionAtmel) ||
        isDue(radio, this.device.controllerVersionRadio)
      ) {
        throw new Error('the controller does not run the new firmware');
      }
    };
    await this.updates.run(reconnectCallback, update, type);
    report(Step.done, 1, 'Update Complete');
  }

  /** Whether a handheld controller is in its update mode, as after an update that broke off, and the browser may tell. */
  async isWaiting(): Promise<boolean> {
    const type = this.device.knownTypes().find(isUpdatable);
    // Without WebUSB the answer is false, which means "cannot tell" as much as "not waiting".
    if (!type || !globalThis.navigator?.usb) return false;
    return Boolean(await new OrvaneDFU(updatable[type].dfu).findGrantedDevice());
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
    // Without a connection the controller is taken to be in DFU mode already, and the search for
    // it starts at once.
    if (this.device.isConnected) {
      // Noted before the command is sent, because the link may drop while the command is still
      // being awaited, and the wait needs to know which connection is meant to end.
      const connection = this.device.connectionNumber;
      await this.device.controllerEnterDFU(true);
      if (!(await this.updates.waitUntilGone(connection)))
        throw new Error('the controller did not enter its update mode');
    }
    try {
      report(Step.EnteringDFU, 0.5, 'Waiting For Reconnect');
      // A device that the browser has already granted is tried first; the user is asked only when
      // none of the attempts connects.
      if (!(await lookFor(() => dfu.connectToGrantedDevice(), 2000, 250))) {
        await askForDevice(true, () => dfu.openConnection());
      }
      report(Step.UpdatingAtmel, 0, 'Updating Firmware');
      await dfu.updateDevice(image, (done, total) =>
        report(Step.UpdatingAtmel, done / total, 'Updating Firmware'),
      );
    } finally {
      // Runs after a failed connection or transfer as well, so the USB device is not kept open;
      // the original error then carries on to the caller.
      await dfu.closeConnection();
    }
    report(Step.WaitingForReboot, 0, 'Rebooting');
    await this.updates.waitUntilBack(askForDevice);
    report(Step.WaitingForReboot, 1, 'Rebooting');
  }

  /** After a failure the radio stays in its bootloader, where the next try finds it. */
  async controllerUpdateRadio(
    progressCallback: UpdateProgress<Step> | undefined,
    image: Uint8Array,
  ): Promise<void> {
    progressCallback?.(Step.UpdatingRadio, 0, 'Entering Radio Update Mode');
    await this.device.controllerRadioBootloaderEntry(true);
    // Gives the radio time to get into its bootloader before raw bytes are sent to it.
    await waitms(1300);
    await this.withRawPort((write) =>
      new cc264xdfu(write, undefined, this.device.radioChipId, { padsImage: this.device.padsRadioImage })
        .radioUpdate(image, (fraction) => progressCallback?.(Step.UpdatingRadio, fraction, 'Updating Radio'))
        .catch((code) => {
          // After a broken write the remembered version no longer describes what is on the chip,
          // so it is dropped before the error is passed on.
          this.device.controllerVersionRadio = null;
          throw radioFailure(code);
        }),
    );
    const waiting = (fraction: number) =>
      progressCallback?.(Step.WaitingForRadio, fraction, 'Waiting For Radio Reboot');
    waiting(0);
    // Reached only after a successful write, so the exit request is never sent to a radio whose
    // update failed. The pauses on either side of that request leave the radio time to settle.
    await waitms(2000);
    waiting(0.3);
    await this.device.controllerRadioBootloaderExit(true);
    waiting(0.6);
    await waitms(1000);
    waiting(1);
  }

  /**
   * Lends the device's channel to raw traffic while `work` runs. The raw port is destroyed on
   * failure too, and the error from `work` still reaches the caller.
   */
  private async withRawPort(work: (write: RawWrite) => Promise<void>): Promise<void> {
    const port = new OrvaneSerialDeviceRawSerialPort(this.device.adminPort);
    try {
      await this.device.channel.lend(() => work(port.createWriteDataFunction()));
    } finally {
      port.destroy();
    }
  }
}
