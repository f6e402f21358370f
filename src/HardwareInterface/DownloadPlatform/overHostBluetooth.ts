/*
 * Adds Bluetooth to a platform class by turning its methods into calls to the host app, and the
 * app's notices into state. Request and result travel apart: `openConnection` starts a search,
 * notices fill the list, `openConnectionToRobot` passes on a choice, and a later notice says that
 * the brain is there. Three flags hold the state of the link, while `connectedDevice` and
 * `targetBrain` hold the brain it concerns. A locked brain goes through `unlock` before it counts
 * as connected. A program download clears the slot and then sends its files one after another.
 */
import { waitms } from '@pelmora/basics';
import { CDC2_ACK_TYPES, VID } from '@pelmora/device-link';
import { DispatcherEvent } from '../../dispatcher';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { bytesToBase64 } from '../../helpers';
import { getLogger } from '../../logger';
import {
  type DeviceNotices,
  HostSilentError,
  type NoticeOf,
  nativeInterface,
  receiveNotices,
} from '../../nativeInterface';
import { PlatformIsAndroid, PlatformIsIOS } from '../../platformInfo';
import { storageInterface } from '../../StorageInterface';
import { DeviceConnectionState, DownloadState, OrvaneConnectionMethod } from '../types/HWEnums';
import { NoBrainConnectedError, OperationNotSupportedError } from '../types/HWErrors';
import { OrvaneVersion } from '../types/OrvaneVersion';
import type { RobotInfo } from '../types/RobotInfo';
import { type LineClass, type ProgramTransfer, unlessAborted } from './DownloadPlatformInterface';
import { askForLockCode, lockCodeValidator } from './lockCode';
import { programFiles, programInfo, slotFileName } from './programInfo';

const log = getLogger('NativeBLE');
log.setHistoryLogger('Hardware');

const isTablet = PlatformIsAndroid || PlatformIsIOS;
const { Connected, Connecting, Disconnected, Scanning } = DeviceConnectionState;

/** Milliseconds that a cancelled file may take to its end. */
const lastFileLimit = 30_000;

type FoundBrain = NoticeOf<'onOrvaneBLEDeviceDiscovered'>;
type HostProgress = NoticeOf<'onOrvaneBLEDownloadProgress'>;

/**
 * An undefined `method` counts as BLE, so `openConnection()` without an argument passes in the
 * app. Naming another link throws even there, as does any call outside Android and iOS.
 */
export function requireHostApp(operation: string, method = OrvaneConnectionMethod.BLE): void {
  if (!isTablet || method !== OrvaneConnectionMethod.BLE) throw new OperationNotSupportedError(operation);
}

/** The host's own words are for the log; callers get a fixed message. */
const failAs = (message: string) => (refusal: unknown) => {
  log.warn(message, refusal);
  throw new Error(message);
};
/**
 * The counterpart of `failAs`: it logs the refusal and answers false, so the caller goes on
 * instead of failing.
 */
const refused = (operation: string) => (refusal: unknown) => {
  log.warn(operation, 'was refused:', refusal);
  return false;
};

/** The app tells how the robot has refused, in words or by the code of its answer. */
const tellsOfNoRoom = (refusal: unknown): boolean =>
  refusal === CDC2_ACK_TYPES.CDC2_NACK_STORAGE_FULL ||
  /(^|[^a-z])full([^a-z]|$)|no (room|space)/i.test(String(refusal));

/** Puts the Bluetooth of the phone or tablet app under a line's platform. The app does the work; this keeps the state. */
export function overHostBluetooth<Line extends LineClass>(line: Line) {
  abstract class HostBluetoothPlatform extends line implements DeviceNotices {
    override readonly connectionMethods = [OrvaneConnectionMethod.BLE];
    protected discoveredDevices: FoundBrain[] = [];
    protected connectedDevice: (RobotInfo & { isLocked: boolean }) | undefined;
    /** While it or `connectedDevice` is held, the app tries to get a lost link back. */
    protected targetBrain: FoundBrain | undefined;
    protected BLEIsConnecting = false;
    protected BLEIsScanning = false;
    /**
     * After a loss this is false while `connectedDevice` stays set, so a held device is no proof
     * of a link.
     */
    protected BLEIsConnected = false;
    protected lastBrainKey = '';
    /**
     * The code sent last. It is written to storage only once the brain has reported itself
     * unlocked.
     */
    protected lastLockCode = '';
    /**
     * Where a subclass sets this to false, codes are neither read from storage nor written or
     * cleared there.
     */
    protected readonly keepsLockCodes: boolean = true;
    /** Ends the lock-code exchange that is under way. */
    private unlocking: AbortController | undefined;
    private hasNoRoom = false;
    readonly onBLEDownloadProgressEvent = new DispatcherEvent<HostProgress>();
    readonly lockCodeValidator = lockCodeValidator;

    // biome-ignore lint/suspicious/noExplicitAny: a class that is derived from a parameter must take any arguments
    constructor(...args: any[]) {
      // The line's constructor runs before the fields above have their values, so nothing it calls
      // directly may rely on them.
      super(...args);
      this.onBLEDownloadProgressEvent.registerCallback(({ progress, retry, limit, quality }) =>
        log.info('download:', progress, `retry ${retry}/${limit}`, 'quality', quality),
      );
      // Comes after the fields are set up, because any notice may change them.
      receiveNotices(this);
      // A controller that the app holds for an earlier page would show itself to no search.
      if (isTablet) {
        nativeInterface.orvaneBLEStopScanning().catch(refused('letting go'));
        nativeInterface.orvaneBLEDisconnectFromBrain().catch(refused('letting go'));
      }
    }

    /**
     * The flags can be set together: choosing a brain leaves the search flag on. The order of the
     * checks settles it, so that searching and connecting at once reads as Connecting.
     */
    override get connectionStateBLE(): DeviceConnectionState {
      if (this.BLEIsConnected) return Connected;
      if (this.BLEIsConnecting) return Connecting;
      return this.BLEIsScanning ? Scanning : Disconnected;
    }
    override get connectionStateUserPortBLE(): DeviceConnectionState {
      return this.isBLEConnected ? Connected : Disconnected;
    }

    /** A locked brain takes no program. */
    isBrainConnected(): boolean {
      return this.isBLEConnected && !this.connectedDevice?.isLocked;
    }

    getRobotInfo(): RobotInfo & { isLocked: boolean } {
      // Both are checked, because the device is kept through a loss while the app tries to get the
      // link back.
      if (!this.BLEIsConnected || !this.connectedDevice)
        throw new NoBrainConnectedError('cannot get brain info without connected brain');
      // A copy, so that a caller who changes it cannot alter `isLocked` or the rest of the state
      // here.
      return { ...this.connectedDevice };
    }

    protected override onBluetoothNews(): void {
      super.onBluetoothNews();
      if (this.isBLEConnected) this.triggerRobotInfoUpdate();
    }

    /** Begins the search; the person then chooses from `getRobotScanList`. */
    override async openConnection(connectionType?: OrvaneConnectionMethod): Promise<boolean> {
      requireHostApp('openConnection', connectionType);
      this.discoveredDevices = [];
      this.BLEIsScanning = true;
      this.triggerBLEConnectionStateChange();
      await nativeInterface.orvaneBLEStartScanning().catch(failAs('error starting scan'));
      return true;
    }

    getRobotScanList(): readonly FoundBrain[] {
      return this.discoveredDevices;
    }

    /** Answers whether the app has taken the request. That the brain is there, a notice says. */
    override async openConnectionToRobot(id: string | number): Promise<boolean> {
      requireHostApp('openConnectionToRobot');
      const serial = String(id);
      // A brain that no search has listed can still be called by its number; it then has an empty
      // name.
      const chosen = this.discoveredDevices.find((brain) => brain.serial === serial) ?? { serial, name: '' };
      this.targetBrain = chosen;
      this.BLEIsConnecting = true;
      this.triggerBLEConnectionStateChange();
      const isTaken = await nativeInterface
        .orvaneBLEConnectToBrain(Number(id))
        .then(() => true, refused('connecting'));
      // `chosen` also serves as a token. If another brain was picked or the link was closed during
      // the await, `targetBrain` is a different object, and this late refusal must not close the
      // newer attempt.
      if (!isTaken && this.targetBrain === chosen) await this.closeLink().catch(() => {});
      return isTaken;
    }

    override async closeConnection(connectionType?: OrvaneConnectionMethod): Promise<boolean> {
      requireHostApp('closeConnection', connectionType);
      // Belongs to a close by choice. `closeLink` alone, as after a refused call, leaves the
      // stored code for the next attempt.
      this.forgetLockCode();
      return this.closeLink();
    }

    protected async closeLink(): Promise<boolean> {
      this.discoveredDevices = [];
      // The state is cleared and announced before the app is asked. A connected notice still on
      // its way then finds the flags down and is ignored, and if the app refuses, the promise
      // fails but the state stays Disconnected.
      this.BLEIsConnected = this.BLEIsConnecting = this.BLEIsScanning = false;
      this.connectedDevice = this.targetBrain = undefined;
      // Also closes a lock-code dialog that is still open.
      this.unlocking?.abort();
      this.triggerBLEConnectionStateChange();
      await nativeInterface.orvaneBLEStopScanning().catch(failAs('error stopping scan'));
      return true;
    }

    onOrvaneBLEDeviceDiscovered(found: FoundBrain): void {
      const devices = [...this.discoveredDevices];
      const place = devices.findIndex(({ serial }) => serial === found.serial);
      // A brain heard again replaces its old entry in place, so the list keeps its order and has
      // no duplicates; `findIndex` gives -1 for a new one, which goes to the end.
      devices[place < 0 ? devices.length : place] = found;
      this.announceDevices(devices);
    }

    onOrvaneBLEDeviceLost(serial: string): void {
      this.announceDevices(this.discoveredDevices.filter((brain) => brain.serial !== serial));
    }

    private announceDevices(devices: FoundBrain[]): void {
      this.discoveredDevices = devices;
      GlobalEventSystem.fireEvent('HWInterface.DeviceListUpdate', devices);
    }

    onOrvaneBLEDeviceConnected({
      version,
      isLocked,
      ...known
    }: NoticeOf<'onOrvaneBLEDeviceConnected'>): void {
      // The notice has crossed a close on its way.
      if (!this.BLEIsConnecting && !this.BLEIsConnected) return;
      // Read before the flags change. A second notice for a brain that is already there is news
      // about its data, not about the link.
      const wasThere = this.isBLEConnected;
      const robotFirmwareVersion = OrvaneVersion.fromString(version);
      const device = { ...this.describeBluetoothBrain({ ...known, robotFirmwareVersion }), isLocked };
      this.connectedDevice = device;
      // Has to be set before `unlock` looks for a stored code under it.
      this.lastBrainKey = `lockCode.${device.deviceType}.${device.serial}`;
      this.BLEIsConnected = true;
      this.BLEIsConnecting = this.BLEIsScanning = false;
      if (wasThere) this.triggerRobotInfoUpdate();
      else this.triggerBLEConnectionStateChange();
      void this.checkDeviceFirmware(device);
      // `!== false` covers two cases: no exchange so far gives undefined, and an ended one gives
      // true. While one is running the value is false, so a repeated notice opens no second
      // dialog.
      if (isLocked && this.unlocking?.signal.aborted !== false) void this.unlock();
    }

    onOrvaneBLEDeviceDisconnect(): void {
      this.BLEIsConnected = false;
      // After `closeLink` neither is held, and the loss ends in Disconnected. `connectedDevice` is
      // deliberately not cleared here.
      if (this.targetBrain || this.connectedDevice) this.BLEIsConnecting = true;
      // The open question is withdrawn; when the brain returns still locked, its connected notice
      // begins a new exchange.
      this.unlocking?.abort();
      this.triggerBLEConnectionStateChange();
    }

    /** Ends when the brain has taken a code, when it is gone, or when the person gives up; then it is let go. */
    private async unlock(): Promise<void> {
      this.unlocking = new AbortController();
      // Taken out once, because `this.unlocking` may belong to a later exchange by the time an
      // await returns.
      const { signal } = this.unlocking;
      const kept = this.keepsLockCodes ? storageInterface.readKey(this.lastBrainKey) : null;
      // A stored code is tried without asking. Any answer but false ends the exchange here; that
      // the brain is really open, a separate notice says.
      if (kept !== null && (await this.unlockBrain(kept)) !== false) return;
      // `wasWrong` starts as false even after a stored code was refused, since the person has not
      // typed anything yet.
      for (let wasWrong = false; !signal.aborted; wasWrong = true) {
        nativeInterface.orvaneBLEShowLockCode(true).catch(refused('showing the lock code'));
        const code = await askForLockCode(wasWrong, signal);
        // Must stand before the check for null: a dialog closed by the signal answers null too.
        // Taken for giving up, a short loss of the link would close the connection and forget the
        // code.
        if (signal.aborted) return;
        if (code === null) return void this.closeConnection().catch(() => {});
        if ((await this.unlockBrain(code)) !== false) return;
      }
    }

    /** Answers what the app answers, or false when it refuses. */
    override async unlockBrain(unlockCode: string): Promise<unknown> {
      requireHostApp('unlockBrain');
      // Set before sending, because the unlocked notice stores it and may arrive ahead of the
      // answer.
      this.lastLockCode = unlockCode;
      const answer = await nativeInterface.orvaneBLESendLockCode(unlockCode).catch(() => {
        // The refusal's own words may repeat the code.
        log.warn('the lock code was refused');
        return false;
      });
      // Clears the stored copy as well, so a code that has been changed on the brain is not tried
      // again on every return.
      if (answer === false) this.forgetLockCode();
      return answer;
    }

    private forgetLockCode(): void {
      this.lastLockCode = '';
      if (this.keepsLockCodes) storageInterface.clearKey(this.lastBrainKey);
    }

    onOrvaneBLEDeviceUnlocked(): void {
      if (!this.connectedDevice) return;
      // The code is empty when none was sent from here or it has been forgotten; then there is
      // nothing to store.
      if (this.keepsLockCodes && this.lastLockCode)
        storageInterface.writeKey(this.lastBrainKey, this.lastLockCode);
      this.connectedDevice.isLocked = false;
      // Ends the exchange and closes a dialog that is still open, for instance when the brain was
      // unlocked some other way.
      this.unlocking?.abort();
      this.triggerRobotInfoUpdate();
      // The Bluetooth state stays Connected, but `isBrainConnected` has just changed from false to
      // true, so listeners are told.
      this.triggerConnectionStateChange();
    }

    /**
     * Checks the link and not the lock: a locked brain passes.
     */
    private requireBrain(operation: string): void {
      requireHostApp(operation);
      if (!this.BLEIsConnected) throw new NoBrainConnectedError();
    }

    /** Answers what the app answers; fails as the app does. */
    protected runSlot(slot: number): Promise<unknown> {
      this.requireBrain('play');
      // Slots count from 0: with 8 slots the last is 7, and 8 is refused before the app is asked.
      const last = this.kind.slots - 1;
      if (slot < 0 || slot > last) throw new RangeError(`slot must be between 0 and ${last} inclusive`);
      return nativeInterface.orvaneBLERunProgram(slot);
    }

    /** Fails when the app keeps silent: it may have started the program. */
    override async play(slot: number): Promise<unknown> {
      return this.runSlot(slot).then(
        (answer) => this.readPlayAnswer(answer),
        (refusal: unknown) => {
          // Silence stays an error so that a caller can tell "perhaps started" from a refusal,
          // which becomes false.
          if (refusal instanceof HostSilentError) throw refusal;
          return refused('play')(refusal);
        },
      );
    }
    /**
     * Ignores the app's answer; a subclass can override this where the answer says whether the
     * program has started.
     */
    protected readPlayAnswer(_answer: unknown): unknown {
      return true;
    }

    override async stop(): Promise<boolean> {
      this.requireBrain('stop');
      return nativeInterface.orvaneBLEStopProgram().then(() => true, refused('stop'));
    }

    /** Answers what the app answers. The progress is a fraction from 0 to 1. */
    async DownloadFile(
      binData: Uint8Array | ArrayBuffer,
      name: string,
      ext: string,
      progressUpdate?: (progress: number) => void,
    ): Promise<unknown> {
      // Reset for each file, so that an earlier full storage is not blamed for a later failure.
      this.hasNoRoom = false;
      const listener = ({ progress }: HostProgress) => progressUpdate?.(progress);
      this.onBLEDownloadProgressEvent.registerCallback(listener);
      try {
        const encoded = bytesToBase64(binData);
        return await nativeInterface.orvaneBLEDownloadFile(encoded, name, ext).catch((refusal: unknown) => {
          // Judged here because `failAs` replaces the app's words with a fixed message, and the
          // reason would be lost.
          this.hasNoRoom = tellsOfNoRoom(refusal);
          return failAs('error downloading file')(refusal);
        });
      } finally {
        // Runs on failure too; a listener left behind would report the next file's progress as
        // this one's.
        this.onBLEDownloadProgressEvent.unregisterCallback(listener);
      }
    }

    protected override get isStorageFull(): boolean {
      return this.hasNoRoom;
    }

    onOrvaneBLEDownloadProgress(record: HostProgress): void {
      this.onBLEDownloadProgressEvent.fire(record);
    }

    protected override async downloadProgram(
      ...[slot, projectName, language, data, progress]: ProgramTransfer
    ) {
      // A download that breaks off must not leave the old program under the new one's name. An empty slot refuses.
      for (const ending of ['ini', 'bin']) {
        // Checked before each erase, so that a Cancel between the two leaves the second file
        // alone.
        if (this.download.signal.aborted) return false;
        await nativeInterface
          .orvaneBLEEraseFile(`${slotFileName(slot)}.${ending}`, VID.USER)
          .catch(refused('erasing'));
      }
      return this.downloadFiles(programFiles(programInfo(slot, projectName, language), data), progress);
    }

    /** The app cannot be stopped inside a file: after Cancel it finishes that one, and takes nothing else meanwhile. */
    protected async downloadFiles(
      files: readonly { name: string; ext: string; data: Uint8Array }[],
      progressCallback: ProgramTransfer[4],
    ): Promise<boolean> {
      const { signal } = this.download;
      const total = files.reduce((sum, { data }) => sum + data.length, 0);
      let sent = 0;
      for (const { name, ext, data } of files) {
        const report = (part: number) =>
          progressCallback?.({
            progress: (sent + part * data.length) / total,
            state: DownloadState.DownloadingProgram,
          });
        const sending = this.DownloadFile(data, name, ext, report);
        const answer = await unlessAborted(sending, signal);
        // `unlessAborted` returns early on Cancel while the app is still sending. The wait keeps
        // the next download from starting into that file, but lasts 30 seconds at most; the catch
        // swallows a failure nobody needs any more.
        if (signal.aborted) await Promise.race([sending.catch(() => {}), waitms(lastFileLimit)]);
        // Only an explicit false from the app counts as failure; an empty answer lets the next
        // file go.
        if (signal.aborted || answer === false) return false;
        sent += data.length;
      }
      // Sent separately, since the app's own last report may fall short of 1.
      progressCallback?.({ progress: 1, state: DownloadState.DownloadCompleted });
      return true;
    }

    override async sendDataUserPort(data: string): Promise<void> {
      this.requireBrain('sendDataUserPort');
      // A negative answer is only logged, while a rejection by the app reaches the caller.
      if (!(await nativeInterface.orvaneBLESendUserMessage(data))) log.warn('sendDataUserPort failed');
    }

    onOrvaneBLEUserData(text: string): void {
      GlobalEventSystem.fireEvent('HWInterface.TerminalDataUpdate', text);
    }

    override setBrainName(name: string): Promise<void> {
      log.warn('a brain cannot be named over Bluetooth');
      return super.setBrainName(name);
    }
    override setTeamNumber(team: string): Promise<void> {
      log.warn('a team cannot be set over Bluetooth');
      return super.setTeamNumber(team);
    }
  }
  return HostBluetoothPlatform;
}
