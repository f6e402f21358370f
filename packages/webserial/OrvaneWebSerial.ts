import { BrowserSerialPort, getLog, type PortFilter, usbMaker } from '@pelmora/device-link';
import { WebSerialUnsupportedError } from '@pelmora/device-vocabulary';

const log = getLog('OrvaneWebSerial');

/** The library's serial port. Without filters it offers everything that the maker makes. */
export class OrvaneWebSerial extends BrowserSerialPort {
  /** Gets every chunk, and is called once more without one when the stream ends. */
  onRXData?: ((bytes?: Uint8Array) => void) | null;

  constructor(filters: PortFilter[] = [{ usbVendorId: usbMaker.vendorId }]) {
    super(filters);
    this.on('dataReceived', (bytes) => this.onRXData?.(bytes));
  }

  get portFilters(): PortFilter[] {
    return this._portFilters;
  }
  set portFilters(filters: PortFilter[]) {
    this._portFilters = filters;
  }

  private checkSupported(): void {
    if (this.isSupported) return;
    log.error('Web Serial is not supported!');
    throw new WebSerialUnsupportedError();
  }

  async openConnection(): Promise<void> {
    this.checkSupported();
    await this.openPort();
  }

  reconnect(): Promise<void> {
    return this.openPort(true);
  }

  /** With no granted port nothing happens, and no event fires. */
  async openEstablishedConnection(): Promise<void> {
    const [port] = await this.grantedPorts();
    if (port) await this.openSerialPort(port);
  }

  closeConnection(): Promise<void> {
    return this.closePort();
  }

  /** Writes keep their order. Nobody is told how they end. */
  writeToSerial(bytes: Uint8Array): void {
    this.checkSupported();
    this.writeData(bytes).catch((error) => log.info('write failed:', error));
  }

  getPortInfo(): SerialPortInfo | undefined {
    return this.serialPort?.getInfo();
  }
}
