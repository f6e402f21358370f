import { OrvaneVersion, UpdateNeededOptions } from '@pelmora/device-vocabulary';
import { deviceLoggerName, getLog } from '../log';
import type { Bytes } from '../protocol/bytes';
import {
  decodeSysKVRead,
  readSystemFlags,
  readSystemStatus,
  readSystemVersion,
  type VersionNumbers,
} from '../protocol/replies';
import { BOOT_SOURCE, CONTROLLER_LINK, LOADER_FLAGS, STATUS } from '../protocol/values';
import { DeviceHandheld } from './DeviceHandheld';
import { OrvaneDeviceBootSource, type SerialDeviceInfo } from './deviceTypes';

const log = getLog(deviceLoggerName);

/** The key of each setting in the brain's store. */
const settingKeys = { deviceName: 'robotname', deviceTeamNumber: 'teamnumber' } as const;
type Setting = keyof typeof settingKeys;

const bootSources: Record<number, OrvaneDeviceBootSource> = {
  [BOOT_SOURCE.primary]: OrvaneDeviceBootSource.PRIMARY,
  [BOOT_SOURCE.golden]: OrvaneDeviceBootSource.GOLDEN,
  [BOOT_SOURCE.sdCard]: OrvaneDeviceBootSource.SDCARD,
};

/** Who is on the admin port: recognising it, and its name, team, versions and flags. */
export abstract class DeviceIdentity extends DeviceHandheld {
  uniqueId = 0;
  deviceName = '';
  deviceTeamNumber = '0000';
  battery = -1;
  /** 0: none runs; 1 to 8: a user program; 9: drive; 10: button coding; 11: interactive Python. */
  currentProgram = 0;
  sysFlags: Uint8Array = new Uint8Array(2);
  romBootloaderActive = false;
  ramBootloaderActive = false;
  _inDFUMode = false;

  versionSystem: VersionNumbers = [0, 0, 0, 0];
  versionSystemStr = '';
  brainVersionSystem: OrvaneVersion | null = null;
  brainVersionCPU0: OrvaneVersion | null = null;
  brainVersionCPU1: OrvaneVersion | null = null;
  /** The firmware that a brain falls back on when its own does not start. */
  brainVersionGolden: OrvaneVersion | null = null;
  _needsUpdateStateBrain = UpdateNeededOptions.Unsure;
  _needsUpdateStateController = UpdateNeededOptions.Unsure;

  readonly decodeSysKVRead = decodeSysKVRead;

  protected async recognise(): Promise<boolean> {
    const runsPrograms = this.isDeviceBrain || (this.isDeviceController && !this.isHandheld);
    const isOurs = () => this.isOrvaneAdminPort(runsPrograms, this.isDeviceArm, this.isDeviceAIVision);
    // One that kept silent is asked once more: the desktop shell offers a port only when it is plugged in. In a search
    // the next port comes first, since this one may be a running program's.
    const isSilent = () => this.lastStatus === STATUS.STATUS_TIMEOUT;
    if (!(await isOurs()) && (this.isSearching || !isSilent() || !(await isOurs()))) return false;
    if (runsPrograms) await this.fetchBrainInfo();
    if (!this.isHandheld) return true;
    if (this.isDeviceControllerWithFirmware) await this.fetchControllerInfo();
    await this.readBrainLink();
    if (this.controllerConnectedToBrain) await this.fetchLinkedBrain();
    return true;
  }

  /** Through a handheld controller no reply has told the brain's version yet. */
  async fetchLinkedBrain(): Promise<void> {
    await this.brainGetSystemVersion(true);
    await this.fetchBrainInfo();
  }

  protected forgetDevice(): void {
    this.forgetBrain();
    this.controllerVersionAtmel = this.controllerVersionRadio = null;
    this._needsUpdateStateController = UpdateNeededOptions.Unsure;
    this.controllerConnectionStatus = CONTROLLER_LINK.unknown;
  }

  /** Resets every field, so that nothing of this brain is taken for the next one's. */
  forgetBrain(): void {
    this.uniqueId = this.currentProgram = 0;
    this.deviceName = '';
    this.deviceTeamNumber = '0000';
    this.battery = -1;
    this.sysFlags = new Uint8Array(2);
    this.romBootloaderActive = this.ramBootloaderActive = this._inDFUMode = false;
    this.versionSystem = [0, 0, 0, 0];
    this.versionSystemStr = '';
    this.brainVersionSystem = this.brainVersionCPU0 = this.brainVersionCPU1 = this.brainVersionGolden = null;
    this._needsUpdateStateBrain = UpdateNeededOptions.Unsure;
  }

  isOrvaneAdminPort(isBrain: boolean, isArm: boolean, isAIVision: boolean): Promise<boolean> {
    if (isBrain) return this.isOrvaneBrainAdminPort();
    if (isArm) return this.isOrvaneArmAdminPort();
    return isAIVision ? this.isAIVisionPort() : this.isOrvaneControllerAdminPort();
  }

  async isOrvaneBrainAdminPort(): Promise<boolean> {
    return Boolean(await this.brainGetSystemVersion(true));
  }

  async isOrvaneArmAdminPort(): Promise<boolean> {
    this.checkRequiredConnection(true);
    return true;
  }

  async isAIVisionPort(): Promise<boolean> {
    const reply = await this.brainGetSystemVersion(true);
    if (!reply) log.error('isAIVisionPort: no reply received. this should never happen');
    return reply !== undefined && this.acceptsCamera(reply[10]);
  }

  /** There are two makes of the camera; the flags of its version reply tell which. */
  protected acceptsCamera(_productFlags?: number): boolean {
    return true;
  }

  async isOrvaneControllerAdminPort(): Promise<boolean> {
    this.checkRequiredConnection(true);
    return !this.isDeviceControllerWithFirmware || Boolean(await this.controllerAtmelStatus(true, true));
  }

  async brainGetSystemVersion(canBeConnecting = false): Promise<Uint8Array | undefined> {
    log.info('brainGetSystemVersion');
    this.checkRequiredConnection(canBeConnecting);
    const reply = await this.ask(this.cdc.systemVersion());
    if (reply) this.decodeSystemVersion(reply);
    return reply;
  }

  decodeSystemVersion(reply: Bytes): void {
    const numbers = readSystemVersion(reply);
    if (!numbers) return;
    this.versionSystem = numbers;
    this.brainVersionSystem = new OrvaneVersion(...numbers);
    this.updateSystemVersionString();
  }

  updateSystemVersionString(): void {
    this.versionSystemStr = new OrvaneVersion(...this.versionSystem).toInternalString();
  }

  async brainGetSystemFlags(canBeConnecting = false): Promise<Uint8Array | undefined> {
    this.checkRequiredConnection(canBeConnecting);
    log.debug('brainGetSystemFlags');
    return this.decodeSysFlagsRead(await this.ask(this.cdc.Kelda_Cdc2FlagsStatus()));
  }

  decodeSysFlagsRead(reply?: Bytes): Uint8Array | undefined {
    const read = readSystemFlags(reply);
    if (!read) return undefined;
    const loader = read.flags[1]!;
    this.sysFlags = read.flags;
    this.battery = read.battery;
    this.currentProgram = read.currentProgram;
    this.romBootloaderActive = Boolean(loader & LOADER_FLAGS.rom);
    this.ramBootloaderActive = Boolean(loader & LOADER_FLAGS.ram);
    this._inDFUMode = Boolean(loader & LOADER_FLAGS.updateMode);
    return read.flags;
  }

  async brainGetSystemStatus(canBeConnecting = false): Promise<Uint8Array | undefined> {
    this.checkRequiredConnection(canBeConnecting);
    log.debug('brainGetSystemStatus');
    this.uniqueId = 0;
    const reply = await this.ask(this.cdc.Kelda_Cdc2SystemStatus());
    this.decodeSysStatusRead(reply);
    return reply;
  }

  decodeSysStatusRead(reply?: Bytes): void {
    const status = readSystemStatus(reply);
    if (!status) return;
    this.uniqueId = status.uniqueId;
    this.brainVersionSystem = status.system;
    this.brainVersionCPU0 = status.cpu0;
    this.brainVersionCPU1 = status.cpu1;
    this.brainVersionGolden = status.golden;
  }

  getBrainName(canBeConnecting = false): Promise<string | undefined> {
    return this.readSetting('deviceName', canBeConnecting);
  }
  getBrainTeamNumber(canBeConnecting = false): Promise<string | undefined> {
    return this.readSetting('deviceTeamNumber', canBeConnecting);
  }
  /** Answers what the brain has kept of it; nothing when it was not taken. */
  setBrainName(name: string): Promise<string | undefined> {
    return this.writeSetting('deviceName', name);
  }
  setBrainTeamNumber(team: string): Promise<string | undefined> {
    return this.writeSetting('deviceTeamNumber', team);
  }

  private async readSetting(setting: Setting, canBeConnecting = false): Promise<string | undefined> {
    this.checkRequiredConnection(canBeConnecting);
    const reply = await this.withoutPolling(() =>
      this.ask(this.cdc.Kelda_Cdc2SysKVRead(settingKeys[setting])),
    );
    if (!reply) return undefined;
    this[setting] = decodeSysKVRead(reply) ?? '';
    // These lines go into support reports, and a robot's name may be a child's.
    log.debug(settingKeys[setting], 'has', this[setting].length, 'characters');
    return this[setting];
  }

  private async writeSetting(setting: Setting, value: string): Promise<string | undefined> {
    this.checkRequiredConnection();
    return this.withoutPolling(async () => {
      const saved = await this.ask(this.cdc.Kelda_Cdc2SysKVSave(settingKeys[setting], value), {
        timeout: 1000,
      });
      return saved && this.readSetting(setting);
    });
  }

  async fetchBrainInfo(): Promise<SerialDeviceInfo | null> {
    log.info('fetching brain information');
    if (!(await this.brainGetSystemFlags(true))) return null;
    await this.getBrainName(true);
    await this.getBrainTeamNumber(true);
    await this.brainGetSystemStatus(true);
    return this.getRobotInfo();
  }

  getRobotInfo(): SerialDeviceInfo {
    return {
      serial: this.uniqueId,
      deviceType: this.deviceType,
      isConnected: this.isConnected,
      isBrainConnected: this.isBrainConnected,
      connectionType: this.connectionMethod,
      updateNeededBrain: this._needsUpdateStateBrain === UpdateNeededOptions.NeedsUpdate,
      updateNeededController: this._needsUpdateStateController === UpdateNeededOptions.NeedsUpdate,
      brainVersion: this.brainVersionSystem,
      cpu0Version: this.brainVersionCPU0,
      cpu1Version: this.brainVersionCPU1,
      atmelVersion: this.controllerVersionAtmel,
      radioVersion: this.controllerVersionRadio,
      isDFUMode: this._inDFUMode,
      name: this.deviceName,
      team: this.deviceTeamNumber,
      battery: this.battery,
      hardwareRevision: '0',
    };
  }

  announceInfo(): void {
    this.fireEvent('deviceInfoUpdated', this.getRobotInfo());
  }

  checkBootSource(): OrvaneDeviceBootSource | undefined {
    if (!this.isSupported || !this.isConnected) return undefined;
    if (this.romBootloaderActive) return OrvaneDeviceBootSource.ROM_BL;
    if (this.ramBootloaderActive) return OrvaneDeviceBootSource.RAM_BL;
    return bootSources[this.sysFlags[0]!] ?? OrvaneDeviceBootSource.UNKNOWN;
  }

  async brainActivateScreen(id: number, port?: number): Promise<number | undefined> {
    return (await this.ask(this.cdc.Kelda_Cdc2DashSelect(id, port))) && id;
  }
}
