import type { OrvaneSerialPort, PortFilter } from '../link/OrvaneSerialPort';
import { filtersFor } from '../link/OrvaneSerialPort';
import { deviceLoggerName, getLog } from '../log';
import { USB_PRODUCT } from '../protocol/values';
import { type DeviceType, OrvaneWendalConnectionState as State } from './deviceTypes';
import type { DeviceClass } from './OrvaneDevice';

const log = getLog(deviceLoggerName);

/**
 * The arm: its two ports come and go each on its own, and nothing is asked to recognise them. The user port carries
 * the arm's own commands; the admin port takes the common requests.
 */
export function withArm<Base extends DeviceClass>(base: Base) {
  abstract class ArmDevice extends base {
    /** Gets every chunk that arrives on the user port. */
    onRXDataUser?: ((bytes: Uint8Array) => void) | null;
    private checkingUserPort: Promise<void> = Promise.resolve();

    // biome-ignore lint/suspicious/noExplicitAny: TypeScript demands this form of a mixin's constructor
    constructor(...args: any[]) {
      super(...args);
      this.on('receivedUserData', (bytes) => this.onRXDataUser?.(bytes));
    }

    override knownTypes(): DeviceType[] {
      return ['Wendal'];
    }
    /** A brain is offered too, so that somebody who plugged in the wrong thing can be told. */
    override getUserPortFilters(): PortFilter[] {
      return filtersFor(USB_PRODUCT.Wendal, USB_PRODUCT.Torra);
    }

    get serialConnectionUser() {
      return this.serialConnectionUserPort;
    }
    get serialConnectionAdmin() {
      return this.serialConnection;
    }
    get isConnectedUser(): boolean {
      return this.isConnectedUserPort_;
    }
    get isConnectingUser(): boolean {
      return this.isConnectingUserPort;
    }
    get isConnectedAdmin(): boolean {
      return this.isConnected;
    }
    get isConnectingAdmin(): boolean {
      return this.isConnecting;
    }

    openConnectionUser(): Promise<void> {
      return this.openArmUserPort((port) => port.openPort());
    }
    openEstablishedConnectionUser(tried?: Set<unknown>): Promise<void> {
      return this.openArmUserPort((port) => port.openEstablishedPort(tried));
    }

    private async openArmUserPort(open: (port: OrvaneSerialPort) => Promise<unknown>): Promise<void> {
      const port = this.userPort;
      if (this.isConnectedUser) return log.warn('already connected to user port');
      this.isConnectingUserPort = true;
      try {
        await open(port);
        await this.checkingUserPort;
      } finally {
        if (this.isConnectingUser) this.onDisconnectUserPort();
      }
    }

    async closeConnectionUser(): Promise<void> {
      const port = this.userPort;
      if (!this.isConnectedUser && !this.isConnectingUser) return log.info('not connected...');
      await port.closePort();
    }

    async openConnectionAdmin(): Promise<void> {
      const port = this.adminPort;
      if (this.isConnectedAdmin) return log.warn('already connected to admin port');
      this.isConnecting = true;
      try {
        await port.openPort();
      } finally {
        if (this.isConnectingAdmin) this.onDisconnect();
      }
    }

    /** Answers whether a granted port that is not among `tried` has opened. */
    openEstablishedConnectionAdmin(tried?: Set<unknown>): Promise<boolean> {
      return this.adminPort.openEstablishedPort(tried);
    }

    closeConnectionAdmin(): Promise<void> {
      return this.closeConnection();
    }

    /** A write that fails gets no answer from the arm, and that is how its sender learns of it. */
    writeDataUser(bytes: Uint8Array): Promise<void> {
      return this.userPort.writeData(bytes).catch((error) => log.warn('write to the arm failed:', error));
    }

    async onConnectUser(): Promise<void> {
      const product = (await this.userPort.getOpenPortInformation())?.usbProductId;
      if (product !== USB_PRODUCT.Wendal) {
        if (product === USB_PRODUCT.Torra) this.fireEvent('brainConnected');
        else log.warn('unknown product ID', product);
        return void (await this.userPort.closePort());
      }
      this.isConnectingUserPort = true;
      this.fireEvent('connectionStateChangeUser', State.Connecting);
      this.isConnectedUserPort_ = true;
      this.isConnectingUserPort = false;
      this.fireEvent('connectionStateChangeUser', State.Connected);
    }

    onConnectAdmin(): void {
      this.adminPort.getOpenPortInformation().then(log.debug, log.debug);
      this.deviceType = 'Wendal';
      this.isConnecting = true;
      this.fireEvent('connectionStateChangeAdmin', State.Connecting);
      this.isConnected = true;
      this.isConnecting = false;
      this.fireEvent('connectionStateChangeAdmin', State.Connected);
    }

    override onConnectUserPort(): void {
      this.checkingUserPort = this.onConnectUser().catch((error) => log.warn(error));
    }
    protected override onDisconnectUserPort(): void {
      this.isConnectingUserPort = this.isConnectedUserPort_ = false;
      this.fireEvent('connectionStateChangeUser', State.Disconnected);
    }
    protected override async onConnect(): Promise<void> {
      this.onConnectAdmin();
    }
    override onDisconnect(): void {
      this.connectionNumber++;
      this.isConnecting = this.isConnected = false;
      this.channel.linkLost();
      this.forgetDevice();
      this.fireEvent('connectionStateChangeAdmin', State.Disconnected);
    }
  }
  return ArmDevice;
}
