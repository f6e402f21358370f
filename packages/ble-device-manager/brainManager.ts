/**
 * A controller brain over the browser's Bluetooth. Every packet in either direction is a channel's number and then bytes of
 * that channel. The brain says who it is as the small robots do.
 */
import { ConnectError, chooseDevice } from './chooser';
import { GattLink, within } from './gattLink';
import { BrainConnectionState } from './manager';
import type { DeviceInformation, GattIds } from './protocol';

const brainGattIds: GattIds = {
  service: '4f8b0001-2c1d-4b6e-9d37-6a51c08e7b24',
  commands: '4f8b0002-2c1d-4b6e-9d37-6a51c08e7b24',
  reports: '4f8b0003-2c1d-4b6e-9d37-6a51c08e7b24',
  information: '4f8b0004-2c1d-4b6e-9d37-6a51c08e7b24',
};

export enum BrainChannel {
  /** The bytes of the brain's admin port. */
  admin = 1,
  /** The bytes of its user port. */
  user = 2,
  /**
   * Empty, it asks whether the brain is locked, which then shows its code; with two bytes, low first, it names the code.
   * The answer is one byte, 1 for unlocked. A locked brain ignores the other channels.
   */
  lock = 3,
  /** Commands that the camera robot carries out at once, and its reports on them. */
  live = 4,
}

/** The Bluetooth link has failed. */
export class ErrorGATT extends Error {
  override readonly name = 'ErrorGATT';
}

export interface BrainNotices {
  /** A locked brain stays Connecting. */
  connectionState(state: BrainConnectionState): void;
  deviceInformation(device: DeviceInformation): void;
  /** `SendLockCode` or `disconnect` has to follow. */
  lockCodeRequest(serviceId: string, deviceId: string): void;
  deviceLost(deviceId: string): void;
  data(channel: BrainChannel, bytes: Uint8Array): void;
}

/** Times in milliseconds. */
const connectLimit = 15_000;
const answerLimit = 3000;
/** With the channel's number, a piece fills the packet that nearly all computers agree on with a brain. */
const pieceLength = 239;

export class BrainDeviceManager {
  private state = BrainConnectionState.Disconnected;
  private link?: GattLink;
  /** Rises with each connecting and disconnecting: what an earlier one still brings up is closed again. */
  private attempt = 0;
  private hearLock?: (isUnlocked: boolean) => void;
  /** Ends the `connect` that waits for a lock code. */
  private arrive?: (isConnected: boolean) => void;

  constructor(private readonly notices: BrainNotices) {}

  getConnectionState(): BrainConnectionState {
    return this.state;
  }

  /**
   * Lets the person choose a brain; must be called inside a click. Answers true once the brain is unlocked, false when none
   * was chosen or it has gone before that.
   */
  async connect(): Promise<boolean> {
    void this.disconnect();
    const { attempt } = this;
    this.setState(BrainConnectionState.Scanning);
    try {
      const device = await chooseDevice(globalThis.navigator?.bluetooth, brainGattIds.service);
      if (device && attempt === this.attempt) return await this.open(device, attempt);
      if (attempt === this.attempt) await this.disconnect();
      return false;
    } catch (error) {
      if (attempt !== this.attempt) return false;
      await this.disconnect();
      throw error instanceof ConnectError ? error : new ConnectError('unreachable', { cause: error });
    }
  }

  private async open(device: BluetoothDevice, attempt: number): Promise<boolean> {
    this.setState(BrainConnectionState.Connecting);
    const link = await GattLink.open(device, brainGattIds, connectLimit, this.onReport, this.onLost);
    if (attempt !== this.attempt) {
      link.close();
      return false;
    }
    this.link = link;
    if (await this.askLock([])) return true;
    return new Promise((resolve) => {
      this.arrive = resolve;
      this.notices.lockCodeRequest(brainGattIds.service, link.information.deviceIDValue);
    });
  }

  /** The new state is known at once. A program that runs on the brain goes on. */
  async disconnect(): Promise<void> {
    const { link } = this;
    this.attempt += 1;
    this.link = undefined;
    this.arrive?.(false);
    this.setState(BrainConnectionState.Disconnected);
    link?.close();
  }

  /** Answers whether the brain has taken the code. */
  SendLockCode(code: number): Promise<boolean> {
    return this.askLock([code & 0xff, code >> 8]);
  }

  /** Settles once the brain has taken all of it. The pieces of one call stay together. */
  async write(channel: BrainChannel, bytes: Uint8Array): Promise<void> {
    const { link } = this;
    if (!link) throw new ErrorGATT('no brain is connected');
    const pieces = Array.from({ length: Math.max(1, Math.ceil(bytes.length / pieceLength)) }, (_, index) =>
      Uint8Array.of(channel, ...bytes.subarray(index * pieceLength, (index + 1) * pieceLength)),
    );
    await Promise.all(pieces.map((piece) => link.write(piece)));
  }

  private async askLock(code: number[]): Promise<boolean> {
    const answer = new Promise<boolean>((resolve) => {
      this.hearLock = resolve;
    });
    const asked = this.write(BrainChannel.lock, Uint8Array.from(code)).then(() => answer);
    const isUnlocked = await within(answerLimit, asked, "the lock's answer").catch((cause: unknown) => {
      throw new ErrorGATT('the brain does not answer', { cause });
    });
    if (!isUnlocked || !this.link) return false;
    const { information } = this.link;
    this.setState(BrainConnectionState.Connected);
    this.notices.deviceInformation(information);
    this.arrive?.(true);
    return true;
  }

  private readonly onReport = (report: DataView) => {
    const [channel] = new Uint8Array(report.buffer, report.byteOffset, report.byteLength);
    const bytes = new Uint8Array(report.buffer, report.byteOffset, report.byteLength).slice(1);
    if (channel === BrainChannel.lock) this.hearLock?.(bytes[0] === 1);
    else if (channel !== undefined) this.notices.data(channel, bytes);
  };

  private readonly onLost = (lost: GattLink) => {
    if (lost !== this.link) return;
    void this.disconnect();
    this.notices.deviceLost(lost.information.deviceIDValue);
  };

  private setState(state: BrainConnectionState): void {
    if (state === this.state) return;
    this.state = state;
    this.notices.connectionState(state);
  }
}
