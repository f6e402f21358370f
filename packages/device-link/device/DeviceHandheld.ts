/*
 * Asks a handheld controller about itself over the admin port of the underlying connection, and
 * switches its processors into and out of their loaders. Replies about versions and the link to a
 * brain are kept in fields, and the getters answer from those fields and the device's table row
 * without asking the device. The link getters are therefore only as fresh as the last
 * `readBrainLink` that got a reply. Most commands first pass `checkForConnectedController`, which
 * throws, whereas a lost or refused reply mostly ends as undefined.
 */
import {
  NoControllerConnectedError,
  OrvaneConnectionMethod,
  OrvaneVersion,
} from '@pelmora/device-vocabulary';
import { deviceLoggerName, getLog } from '../log';
import { decodeControllerVersionsReply, decodeRadioStatusReply } from '../protocol/replies';
import {
  CDC2_ACK_TYPES,
  CONTROLLER_LINK,
  type Command,
  RADIO_IN_BOOTLOADER,
  RAW_COMMANDS,
} from '../protocol/values';
import { DeviceConnection } from './DeviceConnection';

const log = getLog(deviceLoggerName);
const { CDC2_ACK } = CDC2_ACK_TYPES;

/** What is said to a handheld controller itself. It has two processors: the main one ("atmel") and the radio. */
export abstract class DeviceHandheld extends DeviceConnection {
  controllerVersionAtmel: OrvaneVersion | null = null;
  controllerVersionRadio: OrvaneVersion | null = null;
  /** One of `CONTROLLER_LINK`. */
  controllerConnectionStatus: number = CONTROLLER_LINK.unknown;
  radioChipId?: number;

  readonly decodeControllerVersionsReply = decodeControllerVersionsReply;

  /** A controller that passes requests on to a brain. */
  get isHandheld(): boolean {
    return Boolean(this.deviceRow?.handheld);
  }
  get isDeviceControllerWithFirmware(): boolean {
    return Boolean(this.deviceRow?.handheld?.dfuProductId);
  }
  get controllerType() {
    return this.isDeviceController ? this.deviceType : null;
  }
  get controllerID(): number {
    return this.deviceRow?.handheld?.id ?? 0;
  }
  get controllerConnectedToBrain(): boolean {
    return this.controllerConnectionStatus > 0 && this.controllerConnectionStatus !== CONTROLLER_LINK.noBrain;
  }
  get controllerTethered(): boolean {
    return this.controllerConnectionStatus === CONTROLLER_LINK.tethered;
  }

  /** Something that runs programs can be reached. */
  get isBrainConnected(): boolean {
    // For a handheld controller the stored link status decides alone; the state of the port is not
    // consulted.
    if (this.isHandheld) return this.controllerConnectedToBrain;
    const isThere = this.isConnected || this.isConnecting || this.isUpdatingFirmware;
    // A controller that gets this far has no `handheld` entry in its row, so it counts like a
    // brain.
    return isThere && (this.isDeviceBrain || this.isDeviceController);
  }

  get connectionMethod(): OrvaneConnectionMethod {
    if (!this.isHandheld) return OrvaneConnectionMethod.USB;
    // Radio is the answer for every status but tethered, even when no brain is linked, so
    // `controllerConnectedToBrain` has to be asked separately.
    return this.controllerTethered ? OrvaneConnectionMethod.RC_Tethered : OrvaneConnectionMethod.RC_Radio;
  }

  /** `force` lets a command through to a controller that is in a loader. */
  checkForConnectedController(force = false, canBeConnecting = false): void {
    // With `canBeConnecting` the port is not tested here at all; without one, `writeDataAsync`
    // fails later with `RequestFailedError`.
    if (!canBeConnecting && !this.isConnected) throw new NoControllerConnectedError();
    if (!force && !this.isDeviceControllerWithFirmware) throw new NoControllerConnectedError();
  }

  async controllerVersionsGet(): Promise<OrvaneVersion[] | undefined> {
    // Connecting is enough, so versions can be read during recognition, before `isConnected` is
    // set. A failed check rejects, while a failed request gives undefined.
    this.checkForConnectedController(false, true);
    return this.writeDataAsync(this.cdc.Mibo2_Cdc2ControllerVersions()).then(
      decodeControllerVersionsReply,
      () => undefined,
    );
  }

  private sendRaw(command: Command): Promise<Uint8Array | undefined> {
    // Uses `writeDataAsync` and not `request`, because the callers look for the acknowledgement at
    // their own offsets, 9 or 4.
    return this.writeDataAsync(this.cdc.raw(command), { timeout: 200 }).catch(() => undefined);
  }

  async controllerAtmelStatus(force = false, canBeConnecting = false) {
    this.checkForConnectedController(force, canBeConnecting);
    const reply = await this.sendRaw(RAW_COMMANDS.atmelStatus);
    // A missing or short reply has no byte 9 and fails here too, so bytes 4 to 8 surely exist
    // below.
    if (reply?.[9] !== CDC2_ACK) return void log.debug('did not get expected response back for atmel status');
    return { version: new OrvaneVersion(reply[4]!, reply[5]!, reply[6]!, reply[7]!), status: reply[8]! };
  }

  controllerRadioBootloaderEntry(force = false): Promise<boolean | undefined> {
    return this.switchRadio(RAW_COMMANDS.radioBootloaderEntry, force);
  }
  controllerRadioBootloaderExit(force = false): Promise<boolean | undefined> {
    return this.switchRadio(RAW_COMMANDS.radioBootloaderExit, force);
  }
  private async switchRadio(command: Command, force: boolean): Promise<boolean | undefined> {
    this.checkForConnectedController(force);
    const reply = await this.sendRaw(command);
    // Undefined means that no reply came, false that one came without the acknowledgement.
    return reply && reply[4] === CDC2_ACK;
  }

  /** The controller leaves the bus without an answer, and comes back as a USB update device. */
  async controllerEnterDFU(force = false): Promise<true | undefined> {
    this.checkForConnectedController(force);
    return this.writeDataAsync(this.cdc.raw(RAW_COMMANDS.enterDFU), { timeout: 0 }).then(
      () => true,
      () => undefined,
    );
  }

  async fetchControllerInfo(): Promise<void> {
    if (!this.isDeviceController) throw new NoControllerConnectedError();
    let [atmel, radio] = (await this.controllerVersionsGet()) ?? [];
    if (!atmel) {
      log.warn('unable to get both versions from the controller. trying atmel only');
      const main = await this.controllerAtmelStatus(false, true);
      if (!main) log.error('unable to get any version info from the controller');
      if (main?.status === RADIO_IN_BOOTLOADER) log.info('controller radio stuck in bootload');
      // This fallback knows only the main processor, so a radio version that was not read stays
      // missing.
      atmel = main?.version;
    }
    // Both fields are overwritten even after a failed read, so older versions do not linger.
    this.controllerVersionAtmel = atmel ?? null;
    this.controllerVersionRadio = radio ?? null;
    log.info(
      'controller versions:',
      atmel?.toInternalString() ?? 'null',
      radio?.toInternalString() ?? 'null',
    );
  }

  async getControllerFirmwareVersions() {
    // One missing version is enough to read both again, so a radio that never reports its version
    // is asked about on each call.
    if (!this.controllerVersionAtmel || !this.controllerVersionRadio) await this.fetchControllerInfo();
    return { atmel: this.controllerVersionAtmel, radio: this.controllerVersionRadio };
  }

  /** Asks how the controller is linked to a brain. An answer that does not come changes nothing. */
  async readBrainLink(): Promise<void> {
    const reply = await this.ask(this.cdc.Kelda_Cdc2RadioStatus());
    if (reply) this.controllerConnectionStatus = decodeRadioStatusReply(reply).device;
  }
}
