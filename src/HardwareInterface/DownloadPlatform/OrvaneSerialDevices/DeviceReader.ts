/*
 * Fetches files, directories, program lists and screen pictures from a device, using the requests
 * of its link and the lock of its file helper. Public methods build on each other: a file's size
 * comes from the directory before its bytes are read, and a program list is a directory whose
 * entries are paired and then asked about one by one. A screen layer travels as a file transfer
 * from a memory address. Each transfer and each directory listing holds the file lock from first
 * to last request, so their exchanges do not mix. A failed transfer ends as `undefined`, which
 * callers turn into an error or a `false` callback.
 */
import {
  type Bytes,
  chunkSizeFor,
  type DeviceFiles,
  type DeviceLink,
  type DirectoryEntry,
  decodeFileGetDirectoryEntryReply,
  decodeFileGetDirectoryReply,
  decodeFileGetUserStatusReply,
  decodeFileInitReply,
  decodeFileReadReply,
  deviceLoggerName,
  FILE_FUNCTIONS,
  FILE_TARGETS,
  OPTIONS,
  type Placement,
  SCREEN,
  type TransferProgress,
  VID,
} from '@pelmora/device-link';
import { RequestFailedError } from '@pelmora/device-vocabulary';
import { getLogger } from '../../../logger';

const log = getLogger(deviceLoggerName);

export interface StoredProgram {
  name: string;
  binfile: string;
  /** Of description and image together. */
  size: number;
  /**
   * Like `requestedSlot`, this is -1 until `getUserProgramStatus` has put in the device's answer.
   */
  slot: number;
  time: string;
  requestedSlot: number;
}

type ReadDone = (success: boolean, bytes?: Uint8Array) => void;

/** What is read back from a device: files, directories and its screen. */
export class DeviceReader {
  constructor(
    private readonly link: DeviceLink,
    private readonly files: DeviceFiles,
  ) {}

  saveFileToRobot(name: string, bytes: Bytes, progressCallback?: (fraction: number) => void, vid?: number) {
    return this.files.downloadDataAsync(name, bytes, (fraction) => progressCallback?.(fraction), vid);
  }

  /**
   * The callback form of `readFile`. `doneCallback` gets `false` and no bytes after a failure; an
   * empty file still counts as success, because an empty array is truthy.
   */
  uploadData(
    name: string,
    length: number,
    progressCallback?: TransferProgress,
    doneCallback?: ReadDone,
    vid?: number,
  ) {
    void this.readFile(name, length, { vid }, progressCallback).then((bytes) =>
      doneCallback?.(Boolean(bytes), bytes),
    );
  }

  /** One transfer from the device; nothing when it fails. */
  private async readFile(name: string, length: number, placement: Placement, progress?: TransferProgress) {
    // The defaults are taken when the read is called, not when the lock is won, so a change of
    // `downloadTarget` during the wait does not redirect this read.
    const {
      target = this.files.downloadTarget,
      address = this.files.downloadAddress,
      vid = VID.USER,
    } = placement;
    const { cdc } = this.link;
    const read = async () => {
      const begin = cdc.Kelda_Cdc2FileInitialize(
        FILE_FUNCTIONS.FILE_FUNC_READ,
        target,
        vid,
        0,
        length,
        address,
        name,
      );
      // The device's reply to the opening request sets the packet size, so no chunk can be planned
      // before it has come.
      const chunkSize = chunkSizeFor(decodeFileInitReply(await this.link.request(begin)).packetSize);
      const bytes = new Uint8Array(length);
      // `at` moves by the bytes that came, not by those wanted. With a length of 1000 and chunks
      // of 400, full replies give requests for 400, 400 and 200 bytes.
      for (let at = 0; at < length; ) {
        const wanted = Math.min(chunkSize, length - at);
        const reply = await this.link.writeDataAsync(cdc.Kelda_Cdc2FileDataRead(address + at, wanted));
        const { ack, addr, data = new Uint8Array() } = decodeFileReadReply(reply);
        this.link.checkAck(ack);
        // A reply for another address would put bytes in the wrong place, and one that is too long
        // would run into the next chunk or past the end of `bytes`.
        if (addr !== address + at || data.length > wanted)
          throw new RequestFailedError('other bytes than were asked for');
        bytes.set(data, at);
        at += data.length;
        progress?.(at / length, at, length);
      }
      await this.link.request(cdc.Kelda_Cdc2FileExit(OPTIONS.EXIT_NONE));
      return bytes;
    };
    // The catch stands outside the lock: an error first releases it, then becomes `undefined`.
    // `uploadData` and `uploadScreenLayer` rely on this, as neither handles a rejection.
    return this.files.fileLock
      .runExclusive(read)
      .catch((error) => void log.warn('upload failed:', name, error));
  }

  /** Nothing when there is no such file. */
  async readFileFromRobot(name: string, progressCallback?: TransferProgress, vid?: number) {
    log.debug('readFileFromRobot called for:', name, vid);
    // The listing and the read take the lock one after the other. A lock around both would make
    // the inner calls wait for their own caller.
    const entry = (await this.getDirectory(vid)).find((each) => each.name === name);
    if (!entry) return undefined;
    const bytes = await this.readFile(name, entry.size, { vid }, progressCallback);
    if (!bytes) throw new Error('error reading file');
    return bytes;
  }

  getDirectory(vid: number = VID.USER): Promise<DirectoryEntry[]> {
    // Entries are asked for by index after the request that counts them, so the lock must cover
    // both. Entries that decode to nothing are left out, and the result can be shorter than
    // `count`.
    return this.files.fileLock.runExclusive(async () => {
      const { count } = decodeFileGetDirectoryReply(
        await this.link.request(this.link.cdc.Kelda_Cdc2FileDirectory(vid)),
      );
      const entries: DirectoryEntry[] = [];
      for (let index = 0; index < count; index++) {
        const entry = decodeFileGetDirectoryEntryReply(
          await this.link.request(this.link.cdc.Kelda_Cdc2FileDirectoryEntry(index)),
        );
        if (entry) entries.push(entry);
      }
      return entries;
    });
  }

  /** A program is a description with exactly one image of the same base name. */
  async list(): Promise<{ files: DirectoryEntry[]; programs: StoredProgram[] }> {
    const files = await this.getDirectory();
    const programs = files.flatMap((description) => {
      const name = /^(.+)\.ini$/.exec(description.name)?.[1];
      // With two images of the same name `another` is set, and the description is dropped. A file
      // that is no description leaves `name` undefined and is dropped by the same test.
      const [image, another] = files.filter((file) => file.name === `${name}.bin`);
      if (!name || !image || another) return [];
      // `Date` counts in milliseconds, so the timestamp is taken as seconds. The text follows the
      // host's locale and is meant for display, not for sorting.
      const time = new Date(image.timestamp * 1000).toLocaleString();
      return {
        name,
        binfile: image.name,
        size: description.size + image.size,
        slot: -1,
        time,
        requestedSlot: -1,
      };
    });
    return { files, programs: await this.getUserProgramStatus(programs) };
  }

  /**
   * Changes the given objects in place and returns the same array. One failing request rejects the
   * whole call, and so `list` too.
   */
  async getUserProgramStatus(programs: StoredProgram[]): Promise<StoredProgram[]> {
    for (const program of programs) {
      const reply = await this.link.request(
        this.link.cdc.Kelda_Cdc2FileUserStatus(VID.USER, 0, program.binfile),
      );
      const { slot, requestedSlot } = decodeFileGetUserStatusReply(reply);
      Object.assign(program, { slot, requestedSlot });
    }
    return programs;
  }

  async captureScreenData(imageSize?: number, progressCallback?: TransferProgress): Promise<Uint8Array> {
    this.link.checkRequiredConnection();
    // The capture request must be answered before the layer is read.
    await this.link.request(this.link.cdc.Kelda_Cdc2ScreenCaptureLayer());
    const bytes = await this.readScreenLayer(SCREEN.captureLayer, progressCallback, imageSize);
    log.debug('uploadScreenLayer callback:', Boolean(bytes));
    if (!bytes) throw new RequestFailedError('the screen could not be read');
    return bytes;
  }

  uploadScreenLayer(
    layer: number,
    doneCallback?: ReadDone,
    progressCallback?: TransferProgress,
    imageSize?: number,
  ) {
    void this.readScreenLayer(layer, progressCallback, imageSize).then((bytes) =>
      doneCallback?.(Boolean(bytes), bytes),
    );
  }

  /** The read names its own place, so `downloadTarget` and `downloadAddress` stay what they are. */
  private async readScreenLayer(
    layer: number,
    progress?: TransferProgress,
    imageSize: number = SCREEN.imageSize,
  ) {
    if (!this.link.isConnected) return undefined;
    // The capture layer passes through this check as well, so its number must not exceed
    // `lastLayer`, or `captureScreenData` could not succeed.
    if (layer > SCREEN.lastLayer) return void log.warn('invalid layer');
    // Layer 2, for example, lies at `firstLayerAddress` plus twice `layerDistance`. For the
    // capture layer this address is not used: the place below sets its own target and address 0.
    const address =
      layer < 0 ? SCREEN.captureAddress : SCREEN.firstLayerAddress + layer * SCREEN.layerDistance;
    const place =
      layer === SCREEN.captureLayer
        ? { target: FILE_TARGETS.FILE_TARGET_CBUF, address: 0 }
        : { target: FILE_TARGETS.FILE_TARGET_DDR, address };
    return this.readFile('null', imageSize, place, progress);
  }
}
