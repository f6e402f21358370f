import { failAfter } from '@pelmora/basics';
import { type Command, type DeviceInformation, decodeInformation, type GattIds } from './protocol';

/** The robot cannot be reached: it is gone, switched off, or does not answer. */
export class LinkLostError extends Error {
  override readonly name = 'LinkLostError';
}

/** The message still waited when the robot was told to stop, or was let go. */
class NotSentError extends Error {
  override readonly name = 'NotSentError';
}

/** A robot in reach takes a message within a few hundredths of a second. */
const writeLimit = 4000;

/** Settles as the promise does, or fails after a time. */
export const within = <T>(ms: number, promise: Promise<T>, what: string): Promise<T> =>
  failAfter(ms, promise, () => new LinkLostError(`${what} took longer than ${ms} ms`));

interface Write {
  bytes: Uint8Array;
  resolve(): void;
  reject(error: unknown): void;
}

/** One connection to one robot. Writes wait in a queue, since a browser refuses a second one while the first is under way. */
export class GattLink {
  readonly information: DeviceInformation;
  private readonly writes: Write[] = [];
  private isWriting = false;
  private isOpen = true;
  /** Who has opened each device last: only they let it go. A try that was called off can end long after the next has begun. */
  private static readonly users = new WeakMap<BluetoothDevice, object>();

  private constructor(
    private readonly device: BluetoothDevice,
    private readonly letGo: () => void,
    private readonly commands: BluetoothRemoteGATTCharacteristic,
    information: DeviceInformation,
    private readonly onLost: (link: GattLink) => void,
  ) {
    this.information = information;
    device.addEventListener('gattserverdisconnected', this.lose);
  }

  /** Ends with an open link, or fails after the time limit and leaves no half-open one behind. */
  static async open(
    device: BluetoothDevice,
    ids: GattIds,
    limit: number,
    onReport: (report: DataView) => void,
    onLost: (link: GattLink) => void,
  ): Promise<GattLink> {
    const user = {};
    GattLink.users.set(device, user);
    const letGo = () => {
      if (GattLink.users.get(device) === user) device.gatt?.disconnect();
    };
    const connect = async () => {
      const server = await device.gatt?.connect();
      if (!server) throw new LinkLostError('the device has no connection to offer');
      const service = await server.getPrimaryService(ids.service);
      const commands = await service.getCharacteristic(ids.commands);
      const reports = await service.getCharacteristic(ids.reports);
      const information = decodeInformation(
        await (await service.getCharacteristic(ids.information)).readValue(),
      );
      if (!information) throw new LinkLostError('the device does not say what it is');
      information.name ||= device.name || device.id;
      const link = new GattLink(device, letGo, commands, information, onLost);
      reports.addEventListener('characteristicvaluechanged', () => {
        if (link.isOpen && reports.value) onReport(reports.value);
      });
      await reports.startNotifications();
      return link;
    };
    const connecting = connect();
    try {
      return await within(limit, connecting, 'connecting');
    } catch (error) {
      letGo();
      // Browsers go on connecting after the time limit.
      connecting.then((late) => late.close(), letGo);
      throw error;
    }
  }

  /** Settles once the robot has taken the message. An urgent one goes before all that wait. */
  write(bytes: Uint8Array, isUrgent = false): Promise<void> {
    if (!this.isOpen) return Promise.reject(new LinkLostError('the link is closed'));
    return new Promise((resolve, reject) => {
      this.writes[isUrgent ? 'unshift' : 'push']({ bytes, resolve, reject });
      void this.writeNext();
    });
  }

  /** Takes back the messages that wait: all, or those of some commands. */
  withdraw(commands?: readonly Command[]): void {
    for (const write of this.writes.splice(0)) {
      if (!commands || commands.includes(write.bytes[0] as Command)) write.reject(new NotSentError());
      else this.writes.push(write);
    }
  }

  close(): void {
    this.end();
    this.letGo();
  }

  /** Gives up a robot that does not do what it is told. Its owner hears of it as of any other loss. */
  cut(): void {
    this.letGo();
  }

  /** Sends one last message, if the robot takes it within the time, and closes. Whatever else waits is not sent. */
  async leave(lastMessage: Uint8Array, limit: number): Promise<void> {
    this.withdraw();
    try {
      await within(limit, this.write(lastMessage), 'the last message');
    } catch {
      // The robot is gone already, or hangs: it is let go all the same.
    } finally {
      this.close();
    }
  }

  private async writeNext(): Promise<void> {
    if (this.isWriting) return;
    const write = this.writes.shift();
    if (!write) return;
    this.isWriting = true;
    try {
      await within(writeLimit, this.commands.writeValueWithResponse(write.bytes as BufferSource), 'writing');
      write.resolve();
    } catch (error) {
      write.reject(error);
      // A robot that takes no message for seconds must not keep the page believing that it listens.
      if (error instanceof LinkLostError) this.cut();
    } finally {
      this.isWriting = false;
    }
    void this.writeNext();
  }

  private readonly lose = () => {
    if (!this.isOpen) return;
    this.end();
    this.onLost(this);
  };

  private end(): void {
    this.isOpen = false;
    this.device.removeEventListener('gattserverdisconnected', this.lose);
    this.withdraw();
  }
}
