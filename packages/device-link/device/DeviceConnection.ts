import { EventTable } from '@pelmora/basics';
import {
  ErrorWriteResponseTimeout,
  NoAdminPortConnectedError,
  NoBrainConnectedError,
  NoUserPortConnectedError,
  RequestFailedError,
  RequestRefusedError,
  OrvaneSerialDeviceConnectionStates as State,
  WebSerialUnsupportedError,
} from '@pelmora/device-vocabulary';
import {
  type CreatePort,
  filtersFor,
  type OrvaneSerialPort,
  type PortFilter,
  type PortInformation,
  SerialPortType,
} from '../link/OrvaneSerialPort';
import { RequestChannel, type RequestOptions } from '../link/RequestChannel';
import { deviceLoggerName, getLog } from '../log';
import { hex2 } from '../protocol/bytes';
import { ackOf, type OrvaneCDCMessage } from '../protocol/frames';
import { OrvaneCDC } from '../protocol/OrvaneCDC';
import { CDC2_ACK_TYPES, STATUS, USB_PRODUCT } from '../protocol/values';
import {
  type DeviceType,
  deviceTypes,
  type OrvaneWendalConnectionState,
  type SerialDeviceInfo,
} from './deviceTypes';

const log = getLog(deviceLoggerName);

/** After a lost answer and so many missed probes, of a second each, a device counts as gone. */
const silenceLimit = 2;

export interface DeviceEvents {
  connectionStateChange: [state: State];
  connectionStateChangeUserPort: [state: State];
  /** Versions, the need for an update, or a handheld controller's link to its brain have changed. */
  deviceInfoUpdated: [info: SerialDeviceInfo];
  /** Output of the running program. A chunk may end in the middle of a character. */
  receivedUserData: [bytes: Uint8Array];
  /** The camera on the port is made for another product line. Its port is closed next. */
  wrongCamera: [];
  /** The last three are the arm's. */
  connectionStateChangeUser: [state: OrvaneWendalConnectionState];
  connectionStateChangeAdmin: [state: OrvaneWendalConnectionState];
  /** The port that was chosen for the arm is a brain's. */
  brainConnected: [];
}

/** The lowest layer of a device: its two ports, their states, and requests on the admin port. */
export abstract class DeviceConnection extends EventTable<DeviceEvents> {
  static readonly STATUS_GOOD = STATUS.STATUS_GOOD;
  static readonly STATUS_WACK = STATUS.STATUS_WACK;
  static readonly STATUS_FAIL = STATUS.STATUS_FAIL;
  static readonly STATUS_TIMEOUT = STATUS.STATUS_TIMEOUT;
  static readonly STATUS_DISCONNECT = STATUS.STATUS_DISCONNECT;
  static readonly STATUS_CONNECT_ERR = STATUS.STATUS_CONNECT_ERR;

  readonly cdc = new OrvaneCDC();
  readonly serialConnection?: OrvaneSerialPort;
  readonly serialConnectionUserPort?: OrvaneSerialPort;
  readonly channel = new RequestChannel((bytes) => this.adminPort.writeData(bytes));

  /** The admin port is open and is being recognised. */
  isConnecting = false;
  isConnected = false;
  isConnectingUserPort = false;
  isConnectedUserPort_ = false;
  /** An update restarts the device. Until it is back it counts as connected, and the loss of its port is not reported. */
  isUpdatingFirmware = false;
  deviceType: DeviceType | null = null;
  lastStatus: number = STATUS.STATUS_GOOD;

  /** Counts the admin ports lost: what was begun for one connection must not end in the next. */
  connectionNumber = 0;
  private recognition: Promise<void> = Promise.resolve();
  /** Granted ports are being tried one after the other. */
  private search?: Promise<void>;

  constructor(createPort: CreatePort) {
    super();
    this.serialConnection = createPort(this.getBasePortFilters(), SerialPortType.Admin);
    this.serialConnection?.on('connected', () => {
      this.recognition = this.onConnect();
    });
    this.serialConnection?.on('disconnected', () => this.onDisconnect());
    this.serialConnection?.on('dataReceived', (bytes) => this.channel.receive(bytes));

    this.serialConnectionUserPort = createPort(this.getUserPortFilters(), SerialPortType.User);
    this.serialConnectionUserPort?.on('connected', () => void this.onConnectUserPort());
    this.serialConnectionUserPort?.on('disconnected', () => this.onDisconnectUserPort());
    this.serialConnectionUserPort?.on('dataReceived', (bytes) => {
      if (bytes?.length) this.fireEvent('receivedUserData', bytes);
    });
  }

  /** The devices that this kind talks to, in the order in which they are offered. Asked while it is constructed. */
  abstract knownTypes(): DeviceType[];
  /** Whether the open port is the admin port of such a device. If so, reads who it is. */
  protected abstract recognise(): Promise<boolean>;
  /** Drops what was known of a device that is gone. */
  protected abstract forgetDevice(): void;
  /** Whether a recognised device is kept. The arm is kept only when the person has chosen it. */
  protected isWanted(): boolean {
    return !(this.isSearching && this.isDeviceArm);
  }
  /** Runs when the device has been announced as connected. */
  protected afterConnected(): void {}

  getBasePortFilters(): PortFilter[] {
    return filtersFor(...this.knownTypes().map((type) => USB_PRODUCT[type]));
  }
  getUserPortFilters(): PortFilter[] {
    return this.getBasePortFilters();
  }

  processPortInformation(portInfo?: PortInformation): void {
    this.deviceType = this.knownTypes().find((type) => USB_PRODUCT[type] === portInfo?.usbProductId) ?? null;
    if (!this.deviceType) log.warn('unknown product ID', portInfo);
  }

  protected get deviceRow() {
    return this.deviceType ? deviceTypes[this.deviceType] : undefined;
  }
  get isDeviceBrain(): boolean {
    return this.deviceRow?.kind === 'brain';
  }
  get isDeviceController(): boolean {
    return this.deviceRow?.kind === 'controller';
  }
  get isDeviceArm(): boolean {
    return this.deviceRow?.kind === 'arm';
  }
  get isDeviceAIVision(): boolean {
    return this.deviceRow?.kind === 'camera';
  }

  get isSupported(): boolean {
    return Boolean(this.serialConnection?.isSupported);
  }
  get connectionState(): State {
    if (this.isUpdatingFirmware || this.isConnected) return State.Connected;
    return this.isConnecting ? State.Connecting : State.Disconnected;
  }
  get connectionStateUserPort(): State {
    if (this.isConnectedUserPort_) return State.Connected;
    return this.isConnectingUserPort ? State.Connecting : State.Disconnected;
  }

  get adminPort(): OrvaneSerialPort {
    this.checkSupported();
    return this.serialConnection!;
  }
  protected get userPort(): OrvaneSerialPort {
    this.checkSupported();
    return this.serialConnectionUserPort!;
  }

  checkSupported(): void {
    if (!this.isSupported) throw new WebSerialUnsupportedError();
  }

  checkRequiredConnection(canBeConnecting = false): void {
    this.checkSupported();
    if (!this.isConnected && !(canBeConnecting && this.isConnecting)) throw new NoBrainConnectedError();
  }

  checkRequiredConnectionUserPort(canBeConnecting = false): void {
    if (this.connectionState !== State.Connected) throw new NoAdminPortConnectedError();
    if (!this.isConnectedUserPort_ && !(canBeConnecting && this.isConnectingUserPort)) {
      throw new NoUserPortConnectedError();
    }
  }

  /** Ends when the chosen port has been recognised or refused; `isConnected` tells which. */
  openConnection(): Promise<void> {
    return this.openAdminPort((port) => port.openPort());
  }

  openEstablishedConnection(): Promise<void> {
    return this.openAdminPort(async () => {
      if (!(await this.findGrantedAdminPort())) this.announceState();
    });
  }

  private async openAdminPort(open: (port: OrvaneSerialPort) => Promise<unknown>): Promise<void> {
    const port = this.adminPort;
    if (this.isConnected) return log.warn('already connected...');
    this.isUpdatingFirmware = false;
    if (!this.isConnecting) await open(port);
    await this.recognition;
  }

  /** A device's user port looks like its admin port until it is asked, so each granted port is tried. */
  async findGrantedAdminPort(): Promise<boolean> {
    this.search ??= this.tryGrantedPorts().finally(() => {
      this.search = undefined;
    });
    await this.search;
    return this.isConnected;
  }

  private async tryGrantedPorts(): Promise<void> {
    await this.recognition;
    // A device that has just been plugged in may miss the first question.
    for (const tried of [new Set(), new Set()])
      while (!this.isConnected && (await this.adminPort.openEstablishedPort(tried))) await this.recognition;
  }

  /** While this is set, a wrong port is not reported. */
  protected get isSearching(): boolean {
    return this.search !== undefined;
  }

  /** Opens the admin port of a device that has restarted. */
  async reconnect(): Promise<void> {
    await this.adminPort.openPort(true);
    await this.recognition;
  }

  async closeConnection(): Promise<void> {
    const port = this.adminPort;
    if (!this.isConnected && !this.isConnecting) return log.info('not connected...');
    await port.closePort();
  }

  openConnectionUserPort(): Promise<void> {
    return this.openUserPort((port) => port.openPort());
  }
  /** Other devices of the line may be plugged in and granted too; their ports are not this one's. */
  openEstablishedConnectionUserPort(): Promise<void> {
    return this.openUserPort(async (port) =>
      port.openEstablishedPort(undefined, await this.adminPort.getOpenPortInformation()),
    );
  }

  private async openUserPort(open: (port: OrvaneSerialPort) => Promise<unknown>): Promise<void> {
    const port = this.userPort;
    if (this.connectionState !== State.Connected) throw new NoAdminPortConnectedError();
    if (this.isConnectedUserPort_) return log.warn('already connected to user port...');
    this.isConnectingUserPort = true;
    this.fireEvent('connectionStateChangeUserPort', State.Connecting);
    try {
      await open(port);
    } finally {
      // No port was granted, or the host opens ports only by itself.
      if (this.isConnectingUserPort) this.onDisconnectUserPort();
    }
  }

  async reconnectUserPort(): Promise<void> {
    await this.userPort.openPort(true);
  }

  async closeConnectionUserPort(): Promise<void> {
    const port = this.userPort;
    if (!this.isConnectedUserPort_ && !this.isConnectingUserPort)
      return log.info('not connected to user port...');
    await port.closePort();
  }

  /** Input for the running program. */
  async writeDataUserPort(bytes: Uint8Array): Promise<void> {
    this.checkRequiredConnectionUserPort();
    await this.userPort.writeData(bytes);
  }

  announceState(): void {
    if (!this.isUpdatingFirmware) this.fireEvent('connectionStateChange', this.connectionState);
  }

  protected async onConnect(): Promise<void> {
    const connection = this.connectionNumber;
    let isRecognised = false;
    this.isConnecting = true;
    try {
      this.processPortInformation(await this.adminPort.getOpenPortInformation());
      if (connection !== this.connectionNumber) return;
      this.announceState();
      isRecognised = await this.recognise();
    } catch (error) {
      log.info('the port was not recognised:', error);
    }
    if (connection !== this.connectionNumber) return;
    if (!isRecognised) return void (await this.adminPort.closePort());
    if (!this.isWanted()) {
      // The desktop shell has opened its user port too.
      return void (await Promise.all([this.userPort.closePort(), this.adminPort.closePort()]));
    }
    this.isConnected = true;
    this.isConnecting = false;
    this.announceState();
    this.afterConnected();
  }

  onDisconnect(): void {
    const wasConnected = this.isConnected;
    if (wasConnected) this.closeConnectionUserPort().catch((error) => log.debug(error));
    this.connectionNumber++;
    this.isConnecting = this.isConnected = false;
    this.channel.linkLost();
    this.forgetDevice();
    if (wasConnected || !this.isSearching) this.announceState();
  }

  onConnectUserPort(): void | Promise<void> {
    log.debug('user port open:', this.serialConnectionUserPort?.uuid);
    this.isConnectingUserPort = false;
    this.isConnectedUserPort_ = true;
    this.fireEvent('connectionStateChangeUserPort', State.Connected);
  }

  protected onDisconnectUserPort(): void {
    this.isConnectingUserPort = this.isConnectedUserPort_ = false;
    this.fireEvent('connectionStateChangeUserPort', State.Disconnected);
  }

  /** The latest request was refused for want of room. */
  get isFull(): boolean {
    return this.isConnected && this.lastStatus === CDC2_ACK_TYPES.CDC2_NACK_STORAGE_FULL;
  }

  /** Sends one request when those before it are done. Without a reply, `lastStatus` tells why. */
  async writeData(message: OrvaneCDCMessage, options?: RequestOptions): Promise<Uint8Array | undefined> {
    if (!this.isConnected && !this.isConnecting) {
      this.lastStatus = STATUS.STATUS_CONNECT_ERR;
      return undefined;
    }
    try {
      const { status, reply } = await this.channel.send(message, options);
      this.lastStatus = status;
      if (this.channel.missedProbes >= silenceLimit) this.giveUp();
      return reply;
    } catch (error) {
      this.lastStatus = STATUS.STATUS_CONNECT_ERR;
      throw error;
    }
  }

  /** A device that does not answer any more is gone, though its port is still open. */
  private giveUp(): void {
    if (!this.isConnected || this.isUpdatingFirmware) return;
    log.warn('the device has fallen silent');
    this.adminPort.closePort().catch((error) => log.info(error));
  }

  /** Answers the reply, which may be a refusal, and fails when none came. */
  async writeDataAsync(message: OrvaneCDCMessage, options?: RequestOptions): Promise<Uint8Array | undefined> {
    const reply = await this.writeData(message, options).catch((error) => {
      log.error('writeDataAsync error:', error);
      throw error;
    });
    if (reply) this.cdc.decodeReplyTo(message, reply);
    if (reply || (message.replyLength === 0 && this.lastStatus === STATUS.STATUS_GOOD)) return reply;
    if (this.lastStatus === STATUS.STATUS_TIMEOUT) throw new ErrorWriteResponseTimeout();
    throw new RequestFailedError('the port is gone');
  }

  /** Fails unless the device has accepted the request. */
  async request(message: OrvaneCDCMessage, options?: RequestOptions): Promise<Uint8Array> {
    const reply = (await this.writeDataAsync(message, options)) ?? new Uint8Array();
    this.checkAck(ackOf(reply));
    return reply;
  }

  /** For what is only asked: nothing when the device refuses or keeps silent. */
  ask(message: OrvaneCDCMessage, options?: RequestOptions): Promise<Uint8Array | undefined> {
    return this.request(message, options).catch(() => undefined);
  }

  checkAck(ack: number): void {
    if (ack === CDC2_ACK_TYPES.CDC2_ACK) return;
    this.decodeFileNack(ack);
    throw new RequestRefusedError(`refused with 0x${hex2(ack)}`);
  }

  decodeFileNack(ack: number): void {
    this.lastStatus = ack;
    log.info('refused:', Object.entries(CDC2_ACK_TYPES).find(([, code]) => code === ack)?.[0] ?? ack);
  }

  /** Runs requests that a handheld controller's polls must not come between. */
  withoutPolling<T>(work: () => Promise<T>): Promise<T> {
    return work();
  }
}
