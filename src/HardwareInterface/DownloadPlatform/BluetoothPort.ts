/*
 * Passes bytes between one channel of the device manager and the listeners of a serial port.
 * Opening and closing only flip `isOpen` and fire the matching event; the link itself is not
 * touched here.
 */
import type { BrainChannel, BrainDeviceManager } from '@pelmora/ble-device-manager';
import { OrvaneSerialPort, type PortInformation } from '@pelmora/device-link';

/** One channel of a brain's Bluetooth link as a serial port: the brain speaks there as it does on its cable. */
export class BluetoothPort extends OrvaneSerialPort {
  readonly isSupported = true;
  private isOpen = false;

  constructor(
    private readonly manager: BrainDeviceManager,
    readonly channel: BrainChannel,
    private readonly information: PortInformation,
  ) {
    super();
  }

  openPort(): Promise<boolean> {
    return this.openEstablishedPort();
  }

  /**
   * The set is shared by the ports of one search: a port already in it answers false and fires
   * nothing.
   */
  async openEstablishedPort(tried = new Set<unknown>()): Promise<boolean> {
    if (tried.has(this)) return false;
    tried.add(this);
    this.isOpen = true;
    this.fireEvent('connected');
    return true;
  }

  async closePort(): Promise<void> {
    // A second close must not announce the disconnection again.
    if (!this.isOpen) return;
    this.isOpen = false;
    this.fireEvent('disconnected');
  }

  writeData(bytes: Uint8Array): Promise<void> {
    return this.manager.write(this.channel, bytes);
  }

  receive(bytes: Uint8Array): void {
    // Bytes that come while the port is closed are dropped, not kept for later.
    if (this.isOpen) this.fireEvent('dataReceived', bytes);
  }

  async getOpenPortInformation(): Promise<PortInformation | undefined> {
    return this.isOpen ? this.information : undefined;
  }
}
