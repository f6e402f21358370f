import { DownloadState, OperationNotSupportedError } from '@pelmora/device-vocabulary';
import type { ReconnectCallback, UpdateProgress } from '../firmware/progress';
import { deviceLoggerName, getLog } from '../log';
import { BinFileHeaderMibo } from '../protocol/BinFileHeaderMibo';
import { asBytes, type Bytes, readLatinText } from '../protocol/bytes';
import type { DownloadInfo } from '../protocol/OrvaneINI';
import { readSlotAddresses, simpleData } from '../protocol/replies';
import { MIBO1 } from '../protocol/values';
import type { DownloadProgressCallback } from './DevicePrograms';
import type { DeviceType, SerialDeviceInfo } from './deviceTypes';
import type { DeviceClass } from './OrvaneDevice';

const log = getLog(deviceLoggerName);

/** Milliseconds that erasing the whole user flash may take. */
const eraseTimeout = 10_000;

/** Mibo: the second generation speaks the common protocol; the first has simple requests and one flat flash. */
export function withMibo<Base extends DeviceClass>(base: Base) {
  abstract class MiboDevice extends base {
    readonly classIdent = 'Orvane Mibo serial';
    versionJoystick = [0, 0];
    versionBrain = [0, 0];
    versionBoot = [0, 0];
    /** Where each slot begins, by its number from 1. */
    catalogAddresses: number[] = [];
    readonly catalogHeader = new BinFileHeaderMibo();

    override knownTypes(): DeviceType[] {
      return ['Mibo', 'Mibo2', 'Mibo2Controller'];
    }

    get isGen1(): boolean {
      return this.deviceType === 'Mibo';
    }

    override fetchBrainInfo(): Promise<SerialDeviceInfo | null> {
      return this.isGen1 ? this.fetchBrainInfoMibo1() : super.fetchBrainInfo();
    }
    override getBrainName(canBeConnecting = false): Promise<string | undefined> {
      return this.isGen1 ? this.getBrainNameMibo1(canBeConnecting) : super.getBrainName(canBeConnecting);
    }
    override async getBrainTeamNumber(canBeConnecting = false): Promise<string | undefined> {
      this.checkRequiredConnection(canBeConnecting);
      if (this.isGen1) throw new Error('Method not implemented.');
      return super.getBrainTeamNumber(canBeConnecting);
    }
    override brainGetSystemStatus(canBeConnecting = false): Promise<Uint8Array | undefined> {
      return this.isGen1
        ? this.brainGetSystemStatusMibo1(canBeConnecting)
        : super.brainGetSystemStatus(canBeConnecting);
    }
    override play(slot: number): Promise<true> {
      return this.isGen1 ? this.playMibo1(slot) : super.play(slot);
    }
    override stop(): Promise<true> {
      return this.isGen1 ? this.stopMibo1() : super.stop();
    }
    override downloadProgram(
      data: Bytes | null | undefined,
      info: DownloadInfo,
      progress?: DownloadProgressCallback,
    ) {
      return this.isGen1
        ? this.downloadProgramMibo1(data, info, progress)
        : this.downloadProgramMibo2(data, info, progress);
    }
    override async updateFirmware(progress?: UpdateProgress, reconnect?: ReconnectCallback): Promise<void> {
      if (this.isGen1)
        throw new OperationNotSupportedError('a first-generation brain has no request that takes firmware');
      return super.updateFirmware(progress, reconnect);
    }

    /** A second-generation brain shows neither devices nor controllers of a program. */
    downloadProgramMibo2(
      data: Bytes | null | undefined,
      info: DownloadInfo,
      progress?: DownloadProgressCallback,
    ) {
      const bare = { ...info, ports: [], triports: [], controller1: null, controller2: null };
      return super.downloadProgram(data, bare, progress);
    }

    async fetchBrainInfoMibo1(): Promise<SerialDeviceInfo | null> {
      // It has neither, and those of a second-generation brain that was here before are not its own.
      this.deviceTeamNumber = '0000';
      this.battery = -1;
      await this.getBrainNameMibo1(true);
      await this.brainGetSystemStatusMibo1(true);
      await this.brainGetSystemVersion(true);
      return this.uniqueId !== 0 || this.versionSystem[0] !== 0 ? this.getRobotInfo() : null;
    }

    async getBrainNameMibo1(canBeConnecting = false): Promise<string> {
      log.info('getBrainName');
      this.checkRequiredConnection(canBeConnecting);
      this.decodeBrainName(await this.ask(this.cdc.brinName()));
      return this.deviceName;
    }

    async brainGetSystemStatusMibo1(canBeConnecting = false): Promise<Uint8Array | undefined> {
      this.checkRequiredConnection(canBeConnecting);
      this.uniqueId = 0;
      const reply = await this.ask(this.cdc.query1());
      this.decodeQuery1(reply);
      return reply;
    }

    async playMibo1(slot: number): Promise<true> {
      this.checkRequiredConnection();
      await this.request(this.cdc.playSlot(slot + 1));
      return true;
    }

    async stopMibo1(): Promise<true> {
      this.checkRequiredConnection();
      await this.request(this.cdc.stopProgram(), { always: true });
      return true;
    }

    decodeBrainName(reply?: Bytes): void {
      const data = simpleData(reply);
      if (data) this.deviceName = readLatinText(data);
    }

    decodeQuery1(reply?: Bytes): void {
      const data = simpleData(reply);
      if (!data || data.length < 8) return;
      this.versionJoystick = [...data.subarray(0, 2)];
      this.versionBrain = [...data.subarray(2, 4)];
      this.versionBoot = [...data.subarray(6, 8)];
    }

    decodeGetUserSlot(reply: Bytes): void {
      this.catalogAddresses = readSlotAddresses(reply) ?? this.catalogAddresses;
    }

    /** False when the whole user flash has to be erased before the image in `catalogHeader` can be written. */
    validateCatalogAddress(): boolean {
      if (this.catalogAddresses[MIBO1.USER_PROG_2] === MIBO1.USER_FLASH_SCRIPTOR) return false;
      return this.catalogHeader.nUserAddress === this.catalogAddresses[this.catalogHeader.nSLOT];
    }

    /** The image's own header says where it goes. */
    async downloadProgramMibo1(
      data: Bytes | null | undefined,
      info: DownloadInfo,
      progress?: DownloadProgressCallback,
    ) {
      this.checkRequiredConnection();
      const bytes = asBytes(data ?? new Uint8Array());
      this.catalogHeader.readHeader(bytes);
      log.debug(this.catalogHeader.debugString());
      if (
        !this.catalogHeader.validate() ||
        this.catalogHeader.nUserAddress + bytes.length > MIBO1.USER_FLASH_END
      ) {
        log.warn('Download error: bad catalog');
        return false;
      }
      return !info.signal?.aborted && this.downloadDataMibo1(bytes, progress);
    }

    async downloadDataMibo1(bytes: Uint8Array, progress?: DownloadProgressCallback): Promise<boolean> {
      const state = DownloadState.DownloadingProgram;
      try {
        await this.files.fileLock.runExclusive(async () => {
          await this.makeRoomMibo1(bytes.length);
          // From the end to the header: a download that breaks off leaves nothing that looks like a program.
          const chunks = Math.ceil(bytes.length / MIBO1.CHUNK_SIZE);
          for (let done = 1; done <= chunks; done++) {
            const at = (chunks - done) * MIBO1.CHUNK_SIZE;
            const chunk = bytes.subarray(at, at + MIBO1.CHUNK_SIZE);
            await this.request(this.cdc.flashWrite(this.catalogHeader.nUserAddress + at, chunk));
            progress?.({ progress: done / chunks, state });
          }
        });
      } catch (error) {
        log.warn('download failed:', error);
        progress?.({ progress: -1, state });
        return false;
      }
      progress?.({ progress: 1, state: DownloadState.DownloadCompleted });
      return true;
    }

    private async makeRoomMibo1(size: number): Promise<void> {
      const { nSLOT, nUserAddress } = this.catalogHeader;
      const erase = (address: number, length: number) =>
        this.request(this.cdc.flashErase(address, Math.ceil(length / MIBO1.BLOCK_SIZE)), {
          timeout: eraseTimeout,
        });
      const slots = await this.request(this.cdc.userProgramSlotsGet());
      if (!readSlotAddresses(slots)) throw new Error('the slot addresses came cut short');
      this.decodeGetUserSlot(slots);
      if (this.validateCatalogAddress()) return void (await erase(nUserAddress, size));
      await erase(MIBO1.USER_FLASH_START, MIBO1.USER_FLASH_END - MIBO1.USER_FLASH_START);
      await this.request(this.cdc.userProgramSlotsSet(nSLOT, nUserAddress));
    }
  }
  return MiboDevice;
}
