/** The Bluetooth of a phone or tablet app, with a stand-in brain in reach. The app carries whole files. */

import { waitms } from '@pelmora/basics';
import { PYTHON_FILE_TYPE, PYTHON_VM_FILE, VID } from '../../packages/device-link/protocol/values';
import type { Brain, BrainOptions } from './brain';
import { createBrain } from './kinds';
import { Mibo1Brain } from './mibo1';
import { readLittle } from './wire';

export interface ControllerOptions extends BrainOptions {
  type?: Brain['type'];
  /** An earlier page has connected to it, and the app has kept it since. */
  isHeld?: boolean;
  /** The four digits on its screen. Without them it is not locked. */
  lockCode?: string;
}

/** The fields of each message to the iOS app, in the order of the Android app's arguments. */
export const controllerFields = {
  orvaneBLESetTargetProduct: ['product'],
  orvaneBLEConnectToBrain: ['brain'],
  orvaneBLEShowLockCode: ['show'],
  orvaneBLESendLockCode: ['code'],
  orvaneBLESendUserMessage: ['message'],
  orvaneBLEDownloadFile: ['name', 'ext', 'binData'],
  orvaneBLERunProgram: ['slotNumber'],
  orvaneBLEGetFileList: ['vid'],
  orvaneBLEEraseFile: ['fileName', 'vid'],
  readImageFromRobot: ['fileName'],
  readSoundFromRobot: ['fileName'],
};

/**
 * Volumes for media by file extension; `store` puts what is not listed here into the user's
 * volume.
 */
const mediaVolumes: Record<string, number> = { png: VID.SARVIK_IMAGE, mp3: VID.SARVIK_SOUND };

/**
 * Calls from the page come in through `work` and `iosWork` and answer by returning or throwing;
 * what happens on the radio goes out through `tell`. Whatever needs the brain passes through
 * `reach`, which demands a link that is also unlocked.
 */
export class AppRadio {
  readonly brain: Brain;
  lockCode: string | undefined;
  showsCode = false;
  isConnected = false;
  /** Happens once, as a file begins to arrive. */
  onNextFile?: () => void;
  /**
   * Set anew by each `arrive` and lifted only by the right code. A link held from an earlier page
   * begins unlocked, even with a lock code.
   */
  private isLocked = false;

  constructor(
    private readonly tell: (notice: string, ...args: unknown[]) => void,
    options: ControllerOptions = {},
  ) {
    this.brain = createBrain(options);
    this.lockCode = options.lockCode;
    this.isConnected = options.isHeld ?? false;
    // One decoder for all output, since a character may be split between two pieces: of the bytes
    // C3 A9 for "é", C3 alone gives nothing yet, and A9 then completes it.
    const decoder = new TextDecoder();
    this.brain.user.onData = (bytes) =>
      this.isConnected && tell('onOrvaneBLEUserData', decoder.decode(bytes, { stream: true }));
  }

  /**
   * The delay lets the call that causes a notice return before the notice comes.
   */
  private later(notice: string, ...args: unknown[]): void {
    setTimeout(() => this.tell(notice, ...args), 20);
  }

  /** Also when the brain is back in reach. */
  arrive(): void {
    const { settings, serial, firmware, battery } = this.brain;
    this.isConnected = true;
    this.isLocked = this.lockCode !== undefined;
    const known = { name: settings.robotname, team: settings.teamnumber, version: firmware.join('.') };
    this.later('onOrvaneBLEDeviceConnected', { ...known, serial, battery, isLocked: this.isLocked });
  }

  /**
   * Tells of the loss only if there was a link, so leaving twice gives one notice.
   */
  leave(): void {
    if (this.isConnected) this.later('onOrvaneBLEDeviceDisconnect');
    this.isConnected = false;
  }

  private reach(): Brain {
    if (!this.isConnected || this.isLocked) throw 'no brain listens';
    return this.brain;
  }

  /**
   * Nothing is stored until both steps of progress are through, so a transfer that breaks off
   * leaves no part of the file behind. A full storage, too, is reported only after the last
   * progress.
   */
  private async store(name: string, ext: string, data: string): Promise<boolean> {
    const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
    this.onNextFile?.();
    // Emptied after the call, so a callback that sets a new one from within loses it.
    this.onNextFile = undefined;
    for (const progress of [0.5, 1]) {
      await waitms(5);
      // The link may have gone during the wait; this throws then and rejects the download.
      this.reach();
      this.tell('onOrvaneBLEDownloadProgress', { progress, retry: 0, limit: 3, quality: 90 });
    }
    const { brain } = this;
    if (!brain.volumes.hasRoomFor({ vid: VID.USER, name: `${name}.${ext}`, bytes })) throw 'storage full';
    if (brain instanceof Mibo1Brain) {
      brain.userFlash.set(bytes, readLittle(bytes, 8) - 0x2_0000);
    } else if (ext === 'py') {
      // The app brings Python's VM with it.
      brain.volumes.put({ vid: VID.ORVANEVM, name: PYTHON_VM_FILE, bytes: new Uint8Array(1) });
      // Stored under another ending than it was sent with: "main" with "py" becomes "main.bin",
      // the name by which it is listed and erased.
      brain.volumes.put({ vid: VID.USER, name: `${name}.bin`, bytes, type: PYTHON_FILE_TYPE });
    } else brain.volumes.put({ vid: mediaVolumes[ext] ?? VID.USER, name: `${name}.${ext}`, bytes });
    return true;
  }

  /** What both apps do. */
  readonly work = {
    orvaneBLESetTargetProduct: () => {},
    // A brain with a link shows itself to no search.
    orvaneBLEStartScanning: () =>
      this.isConnected ||
      this.later('onOrvaneBLEDeviceDiscovered', {
        name: this.brain.settings.robotname,
        serial: this.brain.serial,
      }),
    // Ends a link too, if there is one, and not just the search.
    orvaneBLEStopScanning: () => this.leave(),
    // The id may be a text or a number. One that is not this brain's is passed over without a
    // notice.
    orvaneBLEConnectToBrain: (id: string | number) =>
      void (Number(id) === this.brain.serial && this.arrive()),
    orvaneBLEDisconnectFromBrain: () => this.leave(),
    orvaneBLEShowLockCode: (show: boolean) => {
      this.showsCode = show;
    },
    orvaneBLESendLockCode: (code: string) => {
      // A wrong code throws and leaves the lock and the shown digits as they were.
      if (code !== this.lockCode) throw `${code} is not the code`;
      this.isLocked = this.showsCode = false;
      this.later('onOrvaneBLEDeviceUnlocked');
      return true;
    },
    orvaneBLEDownloadFile: (name: string, ext: string, data: string) => this.store(name, ext, data),
    orvaneBLERunProgram: (slot: string | number) => this.reach().start(Number(slot)),
    orvaneBLEGetFileList: (vid: number) =>
      this.reach()
        .volumes.files.filter((file) => file.vid === vid)
        .map(({ name, bytes }) => ({ name, size: bytes.length })),
    orvaneBLEEraseFile: (name: string, vid: number) => {
      const { volumes } = this.reach();
      // Found first and then removed as that very object, so a file of the same name in another
      // volume stays. If there is none, the list keeps all its files and the answer is false.
      const erased = volumes.find(vid, name);
      volumes.files = volumes.files.filter((file) => file !== erased);
      return erased !== undefined;
    },
    // Does nothing but throw when no unlocked brain is linked.
    orvaneBLEEnableAprilTagDetection: () => void this.reach(),
    orvaneBLEStopProgram: () => this.reach().stop(),
  };

  /** Only the iOS app takes typed text, and reads files back. */
  readonly iosWork = {
    orvaneBLESendUserMessage: (message: string): boolean => {
      this.reach().user.write(new TextEncoder().encode(message));
      return true;
    },
    readImageFromRobot: (name: string) => this.read(VID.SARVIK_IMAGE, name),
    readSoundFromRobot: (name: string) => this.read(VID.SARVIK_SOUND, name),
  };

  /**
   * The name must include the ending, as `store` has added it: an image sent as "cat" and "png" is
   * found as "cat.png".
   */
  private read(vid: number, name: string): string {
    const file = this.reach().volumes.find(vid, name);
    if (!file) throw 'no such file';
    // The reverse of the decoding in `store`: one character for each byte, as `btoa` takes no
    // codes above 255.
    return btoa(Array.from(file.bytes, (byte) => String.fromCharCode(byte)).join(''));
  }
}
