/** A stand-in's volumes, and the transfers to and from them. */
import { FILE_FUNCTIONS, FILE_TARGETS, OPTIONS } from '../../packages/device-link/protocol/values';
import { type Handlers, ok, refusals } from './device';
import { crc32, little, readLittle, readText, textBytes } from './wire';

/**
 * Keeps files by volume and name, and answers the transfer commands with arrays of reply bytes.
 * FILE_INIT sets up the one open file, FILE_WRITE or FILE_READ work on its bytes, and FILE_EXIT
 * closes it. A file sent this way reaches the list, or the memory given to the constructor, only
 * at FILE_EXIT, once its checksum fits. Directory entries come from a snapshot that FILE_DIR
 * takes.
 */
export interface StoredFile {
  vid: number;
  name: string;
  bytes: Uint8Array;
  target: number;
  address: number;
  type: string;
  timestamp: number;
  version: number;
}

export const nameBlock = (data: Uint8Array) => ({
  vid: data[0]!,
  options: data[1]!,
  name: readText(data.subarray(2, 26)),
});

export class Volumes {
  files: StoredFile[] = [];
  /** The largest chunk that it takes; 0 leaves that to the host. */
  packetSize = 1024;
  /** How many bytes the file system holds. */
  capacity = Number.POSITIVE_INFINITY;
  /**
   * Only a write has a crc here; that is how the end of a transfer tells it from a read.
   */
  private open?: { file: StoredFile; crc?: number; written: number };
  private listed: StoredFile[] = [];

  constructor(
    private readonly memory: {
      /** A whole file for a target other than the file system. */
      write(file: StoredFile): void;
      /**
       * The file passed in carries the request's fields and a blank buffer of the asked size;
       * undefined refuses the transfer.
       */
      read(file: StoredFile): Uint8Array | undefined;
    },
  ) {}

  find(vid: number, name: string): StoredFile | undefined {
    return this.files.find((file) => file.vid === vid && file.name === name);
  }

  /**
   * The file about to be replaced does not count: with a capacity of 100 and files of 60 and 30, a
   * new 70 in place of the 60 fits exactly.
   */
  hasRoomFor({ vid, name, bytes }: Pick<StoredFile, 'vid' | 'name' | 'bytes'>): boolean {
    const others = this.files.filter((each) => each !== this.find(vid, name));
    return others.reduce((sum, each) => sum + each.bytes.length, bytes.length) <= this.capacity;
  }

  /**
   * A file with the same volume and name is replaced, and the new one goes to the end of the list.
   */
  put(file: Pick<StoredFile, 'vid' | 'name' | 'bytes'> & Partial<StoredFile>): void {
    const others = this.files.filter((each) => each !== this.find(file.vid, file.name));
    const plain = {
      target: FILE_TARGETS.FILE_TARGET_QSPI,
      address: 0,
      type: 'bin',
      timestamp: 0,
      version: 1,
    };
    this.files = [...others, { ...plain, ...file }];
  }

  private entry(file: StoredFile | undefined, index: number): number[] {
    if (!file) return [refusals.CDC2_NACK_NO_FILE];
    const numbers = [file.address, file.bytes.length, crc32(file.bytes), file.timestamp, file.version];
    return [
      ok,
      index,
      ...numbers.flatMap((each) => little(each)),
      ...textBytes(file.type, 4),
      ...textBytes(file.name, 24),
    ];
  }

  private begin(data: Uint8Array): number[] {
    const [fileFunction, target = 0, vid = 0] = data;
    const [address = 0, size, crc, timestamp = 0, version = 0] = [4, 8, 12, 16, 20].map((at) =>
      readLittle(data, at),
    );
    const [type, name] = [readText(data.subarray(24, 28)), readText(data.subarray(28, 52))];
    const file: StoredFile = {
      vid,
      name,
      target,
      address,
      type,
      timestamp,
      version,
      bytes: new Uint8Array(size!),
    };
    // Dropped before any check, so that a refused request leaves no earlier transfer open for
    // writes.
    this.open = undefined;
    if (fileFunction === FILE_FUNCTIONS.FILE_FUNC_READ) {
      const bytes =
        target === FILE_TARGETS.FILE_TARGET_QSPI ? this.find(vid, name)?.bytes : this.memory.read(file);
      if (!bytes) return [refusals.CDC2_NACK_NO_FILE];
      this.open = { file: { ...file, bytes }, written: 0 };
    } else {
      if (target === FILE_TARGETS.FILE_TARGET_QSPI && !this.hasRoomFor(file))
        return [refusals.CDC2_NACK_STORAGE_FULL];
      this.open = { file, crc, written: 0 };
    }
    return [ok, ...little(this.packetSize, 2), ...little(this.open.file.bytes.length), ...little(crc!)];
  }

  /** A file counts only when all of it has come, and is the one that was announced. */
  private end(): number[] {
    const { file, crc } = this.open ?? {};
    this.open = undefined;
    if (!file || crc === undefined) return [ok];
    // The buffer has had the announced size from the start, so bytes that never came enter the
    // checksum as zeros.
    if (crc32(file.bytes) !== crc) return [refusals.CDC2_NACK_FILE_CRC];
    if (file.target === FILE_TARGETS.FILE_TARGET_QSPI) this.put(file);
    else this.memory.write(file);
    return [ok];
  }

  readonly handlers: Handlers = {
    FILE_INIT: (data) => this.begin(data),
    FILE_EXIT: () => this.end(),
    FILE_WRITE: (data) => {
      const { open } = this;
      if (!open) return [refusals.CDC2_NACK_NO_TRANSFER];
      const chunk = data.subarray(4);
      // Chunks must follow each other without gap or overlap: of 10 bytes announced at 0x100, once
      // 4 have come the next chunk must start at 0x104 and bring at most 6.
      const isTooLong =
        chunk.length > Math.min(this.packetSize || 4096, open.file.bytes.length - open.written);
      if (isTooLong || readLittle(data, 0) !== open.file.address + open.written)
        return [refusals.CDC2_NACK_ADDRESS];
      open.file.bytes.set(chunk, open.written);
      open.written += chunk.length;
      return [ok];
    },
    FILE_READ: (data) => {
      if (!this.open) return little(refusals.CDC2_NACK_NO_TRANSFER);
      // Addresses count from the one given at FILE_INIT, and a read that runs past the end comes
      // back shorter.
      const at = readLittle(data, 0) - this.open.file.address;
      return [...data.subarray(0, 4), ...this.open.file.bytes.subarray(at, at + readLittle(data, 4, 2))];
    },
    FILE_ERASE: (data) => {
      const { vid, options, name } = nameBlock(data);
      const nameOf = (file: StoredFile) =>
        options & OPTIONS.ERASE_AL_BNAME ? file.name.replace(/\.\w*$/, '') : file.name;
      const before = this.files.length;
      this.open = undefined;
      // With the option set, slot_1 removes both slot_1.bin and slot_1.ini; without it the whole
      // name must match.
      this.files = this.files.filter((file) => file.vid !== vid || nameOf(file) !== name);
      return [this.files.length < before ? ok : refusals.CDC2_NACK_NO_FILE];
    },
    FILE_GET_INFO: (data) => this.entry(this.find(data[0]!, nameBlock(data).name), 0),
    FILE_DIR: ([vid]) => {
      // Entries are asked for by index afterwards, so a file stored or erased in between must not
      // shift them.
      this.listed = this.files.filter((file) => file.vid === vid);
      return [ok, ...little(this.listed.length, 2)];
    },
    FILE_DIR_ENTRY: (data) => this.entry(this.listed[readLittle(data, 0, 2)], data[0]!),
  };
}
