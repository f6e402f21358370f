import { waitms } from '@pelmora/basics';
import { Mutex } from 'async-mutex';
import { deviceLoggerName, getLog } from '../log';
import { asBytes, type Bytes, cutToBytes, hex8 } from '../protocol/bytes';
import * as replies from '../protocol/replies';
import * as values from '../protocol/values';
import type { DeviceConnection } from './DeviceConnection';

const log = getLog(deviceLoggerName);
const { FILE_TARGETS: targets, FILE_FUNCTIONS, OPTIONS, VID } = values;

/** `progressValue` is the share of the bytes that have arrived; it is 0 while the device programs its flash. */
export type TransferProgress = (progressValue: number, current: number, total: number) => void;

/** Where a file goes. What is not said is the device's `downloadTarget` and `downloadAddress`, on the user volume. */
export interface Placement {
  target?: number;
  address?: number;
  vid?: number;
  extType?: string;
  version?: number;
  /** Ends the transfer before its next piece. */
  signal?: AbortSignal;
}

const addressWindows = [
  [values.USER_FLASH_START, values.USER_FLASH_END],
  [values.USER_FLASH_START_B, values.USER_FLASH_END_B],
  [values.USER_FLASH_START_C, values.USER_FLASH_END_C],
] as const;

const firmwareTargets: number[] = [targets.FILE_TARGET_A1, targets.FILE_TARGET_B1, targets.FILE_TARGET_B2];
/** Milliseconds that erasing a program may take. */
const eraseTimeout = 5000;

const flashTargets: number[] = [targets.FILE_TARGET_FLASH, targets.FILE_TARGET_RADIO];

function targetName(target: number): string {
  const name = Object.entries(targets)
    .find(([, code]) => code === target)?.[0]
    .slice('FILE_TARGET_'.length);
  return name && /^(DDR|FLASH|RADIO|QSPI)/.test(name) ? name : 'SYS';
}

export const chunkSizeFor = (packetSize: number): number =>
  packetSize > 0 && packetSize <= values.USER_PROG_CHUNK_SIZE ? packetSize : values.USER_PROG_CHUNK_SIZE;

/** Short enough for a name field with its ending: cut later, a program's files would all have one name. */
const baseNameOf = (name: string): string =>
  cutToBytes(name.replace(/(.)\.[^.]*$/, '$1'), values.NAME_FIELD_SIZE - 1 - '.bin'.length);

/** What the parts of a device ask it through. */
export type DeviceLink = Pick<
  DeviceConnection,
  | 'cdc'
  | 'isConnected'
  | 'isFull'
  | 'lastStatus'
  | 'checkRequiredConnection'
  | 'writeDataAsync'
  | 'request'
  | 'ask'
  | 'checkAck'
>;

/** What differs between devices when a file is written. */
export interface FileRules {
  acceptsAddress(address: number): boolean;
  /** It erases flash before it answers the beginning of a transfer. */
  erasesSlowly(): boolean;
}

export const isProgramAddress = (address: number): boolean =>
  addressWindows.some(([start, end]) => address >= start && address <= end);

/** Files on a device: writing, erasing, and what is known of them. */
export class DeviceFiles {
  downloadTarget: number = targets.FILE_TARGET_QSPI;
  downloadAddress: number = values.USER_FLASH_USR_CODE_START;
  /** A device has one file open at a time. Single requests, such as Stop, still get in between the chunks. */
  readonly fileLock = new Mutex();

  constructor(
    private readonly link: DeviceLink,
    private readonly rules: FileRules,
  ) {}

  downloadAddressSet(address: number): void {
    log.debug('downloadAddressSet', hex8(address));
    if (this.rules.acceptsAddress(address)) this.downloadAddress = address;
  }

  downloadTargetSet(target: number): void {
    if (Object.values<number>(targets).includes(target)) this.downloadTarget = target;
    log.debug('downloadTargetSet:', target, this.downloadTarget);
  }

  downloadData(
    name: string,
    bytes: Bytes,
    progressCallback?: TransferProgress,
    doneCallback?: (status: boolean) => void,
    vid?: number,
    extType?: string,
  ): void {
    void this.downloadDataAsync(name, bytes, progressCallback, vid, extType).then(doneCallback);
  }

  downloadDataAsync(
    name: string,
    bytes: Bytes,
    progressCallback?: TransferProgress,
    vid?: number,
    extType?: string,
  ) {
    return this.writeFile(name, bytes, { vid, extType }, progressCallback);
  }

  /** Writes a file that the person has chosen, under its own name. */
  downloadFile(
    file: File,
    doneCallback?: (status: boolean) => void,
    progressCallback?: TransferProgress,
  ): void {
    const write = (bytes: ArrayBuffer) => {
      log.debug('file read complete');
      return this.link.isConnected && this.downloadDataAsync(file.name, bytes, progressCallback);
    };
    void file
      .arrayBuffer()
      .then(write, () => false)
      .then(doneCallback);
  }

  downloadProgramData(
    basename: string,
    binfile: Bytes | null | undefined,
    inifile?: Bytes | null,
    prjfile?: Bytes | null,
    progressCallback?: TransferProgress,
    doneCallback?: (status: boolean) => void,
    extType?: string,
  ): void {
    const files = { bin: binfile, ini: inifile, prj: prjfile };
    void this.writeProgramFiles(basename, files, { extType }, progressCallback).then(doneCallback);
  }

  /** The description first, then the image and the project; the progress counts the bytes of all. */
  async writeProgramFiles(
    name: string,
    files: Partial<Record<'ini' | 'bin' | 'prj', Bytes | null>>,
    placement: Placement,
    progress?: TransferProgress,
  ): Promise<boolean> {
    const base = baseNameOf(name);
    if (!files.bin || !base) return false;
    const total = Object.values(files).reduce((sum, file) => sum + (file?.byteLength ?? 0), 0);
    let done = 0;
    for (const ending of ['ini', 'bin', 'prj'] as const) {
      const file = files[ending];
      if (!file) continue;
      log.debug(`download ${ending} file`, `${base}.${ending}`);
      const extType = ending === 'bin' ? placement.extType : ending;
      const report: TransferProgress = (value, current) =>
        progress?.(value && (done + value * file.byteLength) / total, done + current, total);
      if (!(await this.writeFile(`${base}.${ending}`, file, { ...placement, extType }, report))) return false;
      done += file.byteLength;
    }
    return true;
  }

  /** One transfer to the device. It never fails: it answers whether the file has arrived. */
  async writeFile(
    name: string,
    data: Bytes,
    placement: Placement,
    progress?: TransferProgress,
  ): Promise<boolean> {
    const bytes = asBytes(data);
    const { target = this.downloadTarget, address = this.downloadAddress, ...file } = placement;
    const isTooLarge = target === targets.FILE_TARGET_QSPI && bytes.length > values.USER_FLASH_MAX_FILE_SIZE;
    const chosen = { ...file, address, target: isTooLarge ? targets.FILE_TARGET_DDR : target };
    // A firmware target serves one transfer, however that ends: the next program must not land there.
    if (firmwareTargets.includes(target)) this.downloadTarget = targets.FILE_TARGET_QSPI;
    try {
      await this.fileLock.runExclusive(() => this.transfer(name, bytes, chosen, progress));
      return true;
    } catch (error) {
      log.warn('download failed:', name, error);
      return false;
    }
  }

  private async transfer(
    name: string,
    bytes: Uint8Array,
    {
      target,
      address,
      vid = VID.USER,
      extType,
      version,
      signal,
    }: Placement & { target: number; address: number },
    progress?: TransferProgress,
  ): Promise<void> {
    const { cdc } = this.link;
    const total = bytes.length;
    const programsFlash = firmwareTargets.includes(target);
    await this.link.writeDataAsync(cdc.query1());
    log.debug('download to', hex8(address), 'with', total, 'bytes');
    log.debug(`download target is ${targetName(target)}`);

    const save = FILE_FUNCTIONS.FILE_FUNC_SAVE;
    const overwrite = OPTIONS.FILE_OVERWRITE;
    const begin = cdc.Kelda_Cdc2FileInitialize(
      save,
      target,
      vid,
      overwrite,
      bytes,
      address,
      name,
      extType,
      version,
    );
    const begun = replies.decodeFileInitReply(
      await this.link.request(begin, { timeout: this.initTimeout(target) }),
    );
    const chunkSize = chunkSizeFor(begun.packetSize);
    log.debug('download chunk size is', chunkSize);

    for (let at = 0; at < total; at += chunkSize) {
      signal?.throwIfAborted();
      const chunk = bytes.subarray(at, at + chunkSize);
      await this.link.request(cdc.Kelda_Cdc2FileDataWrite(address + at, chunk));
      const sent = at + chunk.length;
      // Programming the flash fills the second half of the scale.
      progress?.(sent / total, programsFlash ? sent / 2 : sent, total);
    }
    await this.link.request(cdc.Kelda_Cdc2FileExit(OPTIONS.EXIT_NONE), { timeout: 1000 });
    if (programsFlash)
      await this.waitForFlash((percent) => progress?.(0, (total / 200) * (100 + percent), total));
  }

  private initTimeout(target: number): number {
    if (!this.rules.erasesSlowly()) return 1000;
    if (firmwareTargets.includes(target)) return 30_000;
    return flashTargets.includes(target) ? 15_000 : 1000;
  }

  /** Lasts while the device says that it is at work; ends when it is done, fails, refuses or keeps silent. */
  private async waitForFlash(report: (percent: number) => void): Promise<void> {
    log.debug('download - programming flash');
    for (;;) {
      const reply = await this.link.writeDataAsync(this.link.cdc.Kelda_Cdc2FactoryStatus(), {
        timeout: 5000,
      });
      const { ack, status, percent } = replies.decodeFactoryStatusReply(reply);
      this.link.checkAck(ack);
      if (percent === values.FLASH_FAILED_PERCENT) this.link.checkAck(values.STATUS.STATUS_FAIL);
      if (status === 0) return;
      report(percent);
      await waitms(500);
    }
  }

  deleteFile(name: string, vid: number = VID.USER): Promise<boolean> {
    return this.erase(vid, 0, name);
  }

  /** Erases a program: every file with that base name. */
  async delete(baseName: string): Promise<number> {
    return (await this.erase(VID.USER, OPTIONS.ERASE_AL_BNAME, baseName))
      ? values.SUCCESS
      : values.ERROR_DELETE;
  }

  /** Makes room for another program of that name. Fails unless the old one is gone, or there was none. */
  clearProgram(baseName: string): Promise<void> {
    const { cdc } = this.link;
    return this.fileLock.runExclusive(async () => {
      await this.link.writeDataAsync(cdc.query1());
      const erase = cdc.Kelda_Cdc2FileErase(VID.USER, OPTIONS.ERASE_AL_BNAME, baseName);
      await this.link.request(erase, { timeout: eraseTimeout }).catch((error) => {
        if (this.link.lastStatus !== values.CDC2_ACK_TYPES.CDC2_NACK_NO_FILE) throw error;
      });
      await this.link.writeDataAsync(cdc.Kelda_Cdc2FileExit(OPTIONS.EXIT_NONE));
    });
  }

  private erase(vid: number, options: number, name: string): Promise<boolean> {
    return this.fileLock
      .runExclusive(async () => {
        await this.link.writeDataAsync(this.link.cdc.query1());
        await this.link.request(this.link.cdc.Kelda_Cdc2FileErase(vid, options, name));
        await this.link.request(this.link.cdc.Kelda_Cdc2FileExit(OPTIONS.EXIT_NONE), { timeout: 1000 });
        return true;
      })
      .catch(() => false);
  }

  /** A folder of four characters before the name, such as "user/", is dropped. */
  async getProgramMetadata(name: string, vid: number = VID.USER): Promise<replies.FileMetadata | undefined> {
    if (!(await this.link.ask(this.link.cdc.query1()))) return undefined;
    const reply = await this.link.ask(
      this.link.cdc.Kelda_Cdc2FileMetadataGet(vid, 0, name.replace(/^.{4}\//, '')),
    );
    log.debug('metadataResp:', reply);
    return replies.decodeFileGetMetadataReply(reply);
  }
}
