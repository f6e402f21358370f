import { crc32, waitms } from '@pelmora/basics';
import { ConnectError, chooseDevice } from './chooser';
import { FirmwareSource, type GetFile, type OrvaneFirmwareType } from './firmware';
import { GattLink, LinkLostError, within } from './gattLink';
import {
  Command,
  type DeviceInformation,
  type DeviceVersion,
  decodeReport,
  defaultGattIds,
  encodeArguments,
  encodeCommand,
  FirmwareImage,
  type GattIds,
  type LightData,
  type MotionData,
  OrvaneAckValue,
  type PortStatus,
  type RobotStatus,
} from './protocol';

export enum BrainConnectionState {
  /** No robot, and none is looked for. */
  Disconnected = 0,
  /** A robot was chosen, or its link was lost and is being made again. */
  Connecting = 1,
  Connected = 2,
  /** The browser shows its list of robots. */
  Scanning = 3,
}

export enum OrvaneFWUpdateStatus {
  Success = 0,
  Failure = 1,
  ConnectionLost = 2,
  CommunicationFailure = 3,
}

export type SensorData = MotionData & LightData;

/** What the manager tells its owner. */
export interface DeviceManagerNotices {
  connectionState(state: BrainConnectionState): void;
  /** Follows each connection, and so each update: the robot restarts after one. */
  deviceInformation(device: DeviceInformation): void;
  sensorData(data: SensorData): void;
  status(status: RobotStatus): void;
  portStatus(port: PortStatus): void;
  /** The answer to the newest acknowledged call. Answers to earlier ones are dropped: nobody waits for them any more. */
  acknowledgement(command: number, status: number, data: Uint8Array): void;
  /** Percent of the image that the robot has taken. */
  firmwareUpdateProgress(percent: number): void;
  firmwareUpdateEnd(status: OrvaneFWUpdateStatus): void;
}

export interface DeviceManagerOptions {
  notices: DeviceManagerNotices;
  /** Files of the content server. */
  getFile: GetFile;
  /** Whose newest versions are asked for while no robot is connected. */
  productType: number;
  gattIds?: GattIds;
  log?: { debug(...values: unknown[]): void; warn(...values: unknown[]): void };
  /** The browser's Bluetooth, looked up at each use. */
  bluetooth?: () => Bluetooth | undefined;
}

/** The robot understood a command and refused it. */
export class RefusedError extends Error {
  override readonly name = 'RefusedError';
  constructor(readonly status: number) {
    super(`the robot refused: ${OrvaneAckValue[status] ?? status}`);
  }
}

/** Times in milliseconds. */
const connectLimit = 15_000;
/** How long a lost robot is looked for, and the pause between two tries: time enough to restart or to come back in reach. */
const reconnectLimit = 30_000;
const reconnectPause = 500;
const answerLimit = 3000;
const partingLimit = 500;
/** A robot checks a whole image before it answers. */
const checkLimit = 12_000;
/** With its six bytes of head, a piece fills the packet that nearly all computers agree on with a robot. */
const pieceLength = 234;

const noNumbers = { AccX: 0, AccY: 0, AccZ: 0, GyroX: 0, GyroY: 0, GyroZ: 0, Pitch: 0, Roll: 0, Yaw: 0 };

/**
 * Drives one small robot over the browser's Bluetooth. Its calls settle when the robot has taken the message, or fail;
 * what the robot says comes through the notices.
 */
export class BleDeviceManager {
  private readonly notices: DeviceManagerNotices;
  private readonly firmware: FirmwareSource;
  private readonly ids: GattIds;
  private readonly log: NonNullable<DeviceManagerOptions['log']>;
  private state = BrainConnectionState.Disconnected;
  private link?: GattLink;
  /** The device whose link is being made. */
  private opening?: BluetoothDevice;
  /** The robot that was lost last, until it is sent away. */
  private lostDevice?: BluetoothDevice;
  /** Over when the robot before this one has been let go. */
  private parting = Promise.resolve();
  /** Rises with each connecting and disconnecting: what an earlier one still brings up is closed again. */
  private attempt = 0;
  /** Rises with each firmware transfer and its cancelling. */
  private transfer = 0;
  private sequence = 0;
  /** Counts the signs that the robot does as it is told: commands that it has taken, and reports that it is at rest. */
  private obeyed = 0;
  /** Sequence number of the newest call whose answer goes out as a notice. */
  private noticed = 0;
  private readonly answers = new Map<number, { resolve(status: number): void; reject(error: Error): void }>();
  private sensors: SensorData = { ...noNumbers, Brightness: 0, Hue: 0, Proximity: 0, Floor: 0 };

  constructor(private readonly options: DeviceManagerOptions) {
    this.notices = options.notices;
    this.firmware = new FirmwareSource(options.getFile);
    this.ids = options.gattIds ?? defaultGattIds;
    this.log = options.log ?? { debug: () => {}, warn: () => {} };
  }

  getConnectionState(): BrainConnectionState {
    return this.state;
  }

  /**
   * Lets the person choose a robot in the browser's own list and connects to it. Browsers show that list only inside a
   * click, so nothing may be waited for before this call. Answers false when no robot was chosen.
   */
  async connect(): Promise<boolean> {
    const bluetooth = (this.options.bluetooth ?? (() => globalThis.navigator?.bluetooth))();
    if (!bluetooth) throw new ConnectError('unsupported');
    this.disconnect();
    const { attempt } = this;
    this.setState(BrainConnectionState.Scanning);
    let device: BluetoothDevice | undefined;
    try {
      device = await chooseDevice(bluetooth, this.ids.service);
    } finally {
      if (!device && attempt === this.attempt) this.setState(BrainConnectionState.Disconnected);
    }
    if (!device || attempt !== this.attempt) return false;
    this.setState(BrainConnectionState.Connecting);
    try {
      await this.parting;
      await this.open(device, attempt, connectLimit);
    } catch (error) {
      if (attempt !== this.attempt) return false;
      this.log.warn('connecting failed', error);
      this.setState(BrainConnectionState.Disconnected);
      throw new ConnectError('unreachable', { cause: error });
    }
    return attempt === this.attempt;
  }

  /** Stops the robot and lets it go, or ends the search for it. The new state is known at once. */
  disconnect(): void {
    this.attempt += 1;
    const { link } = this;
    this.lostDevice = undefined;
    this.dropLink();
    if (link) {
      const stop = encodeCommand(Command.stopEngine, this.nextSequence(), []);
      this.parting = link.leave(stop, partingLimit);
    } else {
      this.opening?.gatt?.disconnect();
    }
    this.setState(BrainConnectionState.Disconnected);
  }

  sendCommand = (line: string) => this.noticedCall(Command.runLine, encodeArguments.line(line));
  sendCommandMultiple = (lines: readonly string[]) =>
    this.send(Command.runLines, encodeArguments.lines(lines));
  clearPortEvents = (port: number) => this.noticedCall(Command.clearPortEvents, [port]);
  SetSensorMode = (mode: number) => this.send(Command.sensorMode, [mode]);
  sendRerozIonfigPreset = (preset: number) => this.noticedCall(Command.portPreset, [preset]);
  setPortConfig = (...config: Parameters<typeof encodeArguments.portConfig>) =>
    this.noticedCall(Command.portConfig, encodeArguments.portConfig(...config));
  controllerAddButtonCommand = (line: string, button: number, whenPressed: boolean) =>
    this.noticedCall(Command.controllerButton, encodeArguments.controllerButton(line, button, whenPressed));
  setControlDriveStickType = (type: number, driveSensitivity: number, turnSensitivity: number) =>
    this.noticedCall(Command.controllerSticks, [type, driveSensitivity, turnSensitivity]);
  setControlControlValues = (...values: Parameters<typeof encodeArguments.controllerValues>) =>
    this.send(Command.controllerValues, encodeArguments.controllerValues(...values));
  saveControllerConfig = () => this.ask(Command.controllerSave);
  locate = (ms: number) => this.ask(Command.locate, encodeArguments.milliseconds(ms));

  /**
   * Ends whatever the robot does. Goes before all messages that wait, of which those that move it are not sent any more, and
   * settles when the robot has stopped. A robot that gives no sign of obeying is let go: without a page it stops by itself.
   */
  async stopScriptEngine(): Promise<void> {
    const { link, obeyed } = this;
    link?.withdraw([Command.runLine, Command.runLines, Command.controllerValues]);
    try {
      await this.ask(Command.stopEngine, [], answerLimit, true);
    } catch (error) {
      if (link === this.link && obeyed === this.obeyed) link?.cut();
      throw error;
    }
  }

  setFirmwareToBeta(channel: OrvaneFirmwareType): void {
    this.firmware.channel = channel;
  }

  async getDeviceBootloaderVersion(): Promise<DeviceVersion> {
    if (!this.link) throw new LinkLostError('no robot is connected');
    return this.link.information.bootloaderVersion;
  }

  /** The newest versions for the connected robot; nothing when no content server is known or it has none. */
  getLatestFirmwareVersion = () => this.newestVersion(FirmwareImage.firmware);
  getLatestBootloaderVersion = () => this.newestVersion(FirmwareImage.bootloader);

  /**
   * Downloads the newest image and starts to send it. Settles when the robot takes it, and fails when it does not; from
   * then on the notices tell the progress and, in every case, the end.
   */
  async startUpdate(image: FirmwareImage): Promise<void> {
    this.transfer += 1;
    const { transfer } = this;
    const bytes = await this.firmware.download(this.productType, image);
    if (transfer !== this.transfer) throw new Error('the update was cancelled');
    await this.ask(Command.updateBegin, encodeArguments.updateBegin(image, bytes.length, crc32(bytes)));
    void this.sendImage(bytes, transfer).then((status) => {
      if (transfer !== this.transfer) return;
      this.transfer += 1;
      this.notices.firmwareUpdateEnd(status);
    });
  }

  /** Sends no more of the image. The robot keeps the program that it has. No end is told. */
  cancelUpdate(): void {
    this.transfer += 1;
  }

  private async sendImage(bytes: Uint8Array, transfer: number): Promise<OrvaneFWUpdateStatus> {
    try {
      for (let offset = 0; offset < bytes.length && transfer === this.transfer; offset += pieceLength) {
        const piece = bytes.subarray(offset, offset + pieceLength);
        await this.send(Command.updateData, encodeArguments.updateData(offset, piece));
        this.notices.firmwareUpdateProgress((100 * (offset + piece.length)) / bytes.length);
      }
      if (transfer !== this.transfer) return OrvaneFWUpdateStatus.Failure;
      await this.ask(Command.updateFinish, [], checkLimit);
      return OrvaneFWUpdateStatus.Success;
    } catch (error) {
      this.log.warn('the firmware transfer failed', error);
      if (error instanceof RefusedError) return OrvaneFWUpdateStatus.Failure;
      return this.link ? OrvaneFWUpdateStatus.CommunicationFailure : OrvaneFWUpdateStatus.ConnectionLost;
    }
  }

  private get productType(): number {
    return this.link?.information.productType ?? this.options.productType;
  }

  private async newestVersion(image: FirmwareImage): Promise<DeviceVersion | undefined> {
    return (await this.firmware.newest(this.productType, image))?.version;
  }

  private nextSequence(): number {
    this.sequence = (this.sequence % 255) + 1;
    return this.sequence;
  }

  private async send(
    command: Command,
    args: readonly number[],
    sequence = this.nextSequence(),
    isUrgent = false,
  ): Promise<void> {
    if (!this.link) throw new LinkLostError('no robot is connected');
    await this.link.write(encodeCommand(command, sequence, args), isUrgent);
  }

  /** Sends a command whose answer goes out as a notice. */
  private noticedCall(command: Command, args: readonly number[]): Promise<void> {
    this.noticed = this.nextSequence();
    return this.send(command, args, this.noticed);
  }

  /** Sends a command and waits for its own answer: it ends with that, after the time limit, or when the link is lost. */
  private async ask(
    command: Command,
    args: readonly number[] = [],
    limit = answerLimit,
    isUrgent = false,
  ): Promise<void> {
    const sequence = this.nextSequence();
    const answer = new Promise<number>((resolve, reject) => this.answers.set(sequence, { resolve, reject }));
    // The write may fail first: then nobody is left to hear of the answer.
    answer.catch(() => {});
    try {
      await this.send(command, args, sequence, isUrgent);
      const status = await within(limit, answer, `the answer to ${Command[command]}`);
      if (status !== OrvaneAckValue.success) throw new RefusedError(status);
    } finally {
      this.answers.delete(sequence);
    }
  }

  private async open(device: BluetoothDevice, attempt: number, limit: number): Promise<void> {
    this.opening = device;
    const link = await GattLink.open(
      device,
      this.ids,
      limit,
      this.onReport,
      (lost) => void this.onLost(device, lost),
    ).finally(() => {
      this.opening = undefined;
    });
    if (attempt !== this.attempt) {
      link.close();
      return;
    }
    this.link = link;
    this.setState(BrainConnectionState.Connected);
    this.notices.deviceInformation(link.information);
  }

  private readonly onReport = (bytes: DataView) => {
    // A robot may report before everybody knows that it is connected.
    if (!this.link) return;
    const report = decodeReport(bytes);
    switch (report?.kind) {
      case 'acknowledgement':
        if (report.status === OrvaneAckValue.success) this.obeyed += 1;
        this.answers.get(report.sequence)?.resolve(report.status);
        if (report.sequence === this.noticed) {
          this.noticed = 0;
          this.notices.acknowledgement(report.command, report.status, report.data);
        }
        break;
      case 'status':
        if (report.status.slots.every(({ isDone }) => isDone)) this.obeyed += 1;
        this.notices.status(report.status);
        break;
      case 'motion':
      case 'light':
        this.sensors = { ...this.sensors, ...report.data };
        this.notices.sensorData(this.sensors);
        break;
      case 'port':
        this.notices.portStatus(report.port);
        break;
      default:
        this.log.debug('a report that is not understood', bytes);
    }
  };

  /** Robots restart after an update, and children carry them out of reach: the same robot is taken back without asking. */
  private async onLost(device: BluetoothDevice, lost: GattLink): Promise<void> {
    if (lost !== this.link) return;
    this.dropLink();
    this.lostDevice = device;
    await this.seek(device);
  }

  /** Looks once more for a robot that was given up. */
  seekAgain(): void {
    if (this.lostDevice && this.state === BrainConnectionState.Disconnected) void this.seek(this.lostDevice);
  }

  /** Ends when the robot is back, sent away or given up. */
  private async seek(device: BluetoothDevice): Promise<void> {
    const { attempt } = this;
    this.setState(BrainConnectionState.Connecting);
    // Except on Windows, this clock stands still while the lid of a laptop is closed, so the robot is looked for afterwards.
    const giveUpAt = performance.now() + reconnectLimit;
    // In a hidden tab a short pause can take a minute, so the first try is made however late it is.
    do {
      await waitms(reconnectPause);
      if (attempt !== this.attempt) return;
      try {
        await this.open(device, attempt, Math.max(giveUpAt - performance.now(), reconnectPause));
        return;
      } catch (error) {
        this.log.debug('the robot is not back yet', error);
      }
    } while (performance.now() < giveUpAt);
    if (attempt === this.attempt) this.setState(BrainConnectionState.Disconnected);
  }

  private dropLink(): void {
    this.link = undefined;
    this.noticed = 0;
    for (const answer of this.answers.values()) answer.reject(new LinkLostError('the link was lost'));
  }

  private setState(state: BrainConnectionState): void {
    if (state === this.state) return;
    this.state = state;
    this.notices.connectionState(state);
  }
}
