import { getLog } from '../log';
import { hexForLog } from '../protocol/bytes';
import { BAUD_RATE } from '../protocol/values';
import { matchesFilter, OrvaneSerialPort, type PortFilter, type PortInformation } from './OrvaneSerialPort';

const log = getLog('OrvaneWebSerial');

const browserSerial = (): Serial | undefined => globalThis.navigator?.serial;
export const hasBrowserSerial = (): boolean => Boolean(browserSerial());

/** A port whose reads fail this often in a row is of no more use, though it may stay open. */
const readFailureLimit = 5;

/** A port of the browser's serial interface. Its filters name no port type: to a browser both ports look alike. */
export class BrowserSerialPort extends OrvaneSerialPort {
  readonly isSupported = hasBrowserSerial();
  serialPort: SerialPort | null = null;
  private serialReader?: ReadableStreamDefaultReader<Uint8Array>;
  private serialWriter?: WritableStreamDefaultWriter<Uint8Array>;
  /** A port can be opened again only when its closing is over. */
  private closing: Promise<void> = Promise.resolve();

  constructor(filters: PortFilter[] = []) {
    super(filters.map(({ portType: _, ...ids }) => ids));
    if (this.isSupported) log.info('Web serial is supported');
    else log.error('Web Serial is not supported!');
    browserSerial()?.addEventListener('disconnect', (event) => this.onDisconnect(event));
    browserSerial()?.addEventListener('connect', ({ target }) => {
      if (this.matchesPortFilters((target as SerialPort).getInfo())) this.fireEvent('found');
    });
  }

  async openPort(skipChecks = false): Promise<void> {
    if (!skipChecks && !this.isSupported) return log.error('Web Serial is not supported!');
    if (!skipChecks && this.serialPort) return log.warn('already connected to a serial port');
    try {
      // The chooser comes before any wait: a browser shows it only within the person's click.
      await this.openSerialPort(await navigator.serial.requestPort({ filters: this._portFilters }));
    } catch (error) {
      log.info('no port was opened:', error);
      if (!this.serialPort) this.fireEvent('disconnected');
      throw error;
    }
  }

  async openEstablishedPort(tried = new Set<unknown>(), like?: PortInformation): Promise<boolean> {
    const ports = (await this.grantedPorts()).filter((port) => matchesFilter(port.getInfo(), like));
    // Two devices of one kind are plugged in, and a browser does not say which ports belong together.
    if (like && ports.length > 1) return false;
    for (const port of ports) {
      if (tried.has(port)) continue;
      tried.add(port);
      try {
        await this.openSerialPort(port);
        return true;
      } catch (error) {
        log.info('a granted port is in use elsewhere:', error);
      }
    }
    return false;
  }

  /** Those that match the filters and that nobody has open: a device's other port matches them too. */
  protected async grantedPorts(): Promise<SerialPort[]> {
    await this.closing;
    const ports = (await browserSerial()?.getPorts()) ?? [];
    return ports.filter((port) => !port.readable && this.matchesPortFilters(port.getInfo()));
  }

  async openSerialPort(port?: SerialPort | null): Promise<void> {
    if (!port) return this.fireEvent('disconnected');
    await this.closePort();
    await port.open({ baudRate: BAUD_RATE });
    this.serialPort = port;
    this.serialWriter = port.writable?.getWriter();
    const reading = this.serialReadLoop(port);
    this.fireEvent('connected');
    void reading.then(() => log.debug('read loop ended'));
  }

  /** After an error such as a lost byte the browser gives the port a new stream; after a fatal one it has none. */
  private async serialReadLoop(port: SerialPort): Promise<void> {
    let failures = 0;
    while (this.serialPort === port && port.readable && failures < readFailureLimit) {
      const reader = port.readable.getReader();
      this.serialReader = reader;
      try {
        for (let read = await reader.read(); !read.done; read = await reader.read()) {
          failures = 0;
          this.deliver(read.value);
        }
        this.deliver(undefined);
        break;
      } catch (error) {
        log.info('read failed:', error);
        failures++;
      } finally {
        reader.releaseLock();
      }
    }
    if (this.serialPort === port && this.serialReader) await this.closePort();
  }

  /** A listener's fault is no fault of the port. */
  private deliver(bytes?: Uint8Array): void {
    try {
      this.fireEvent('dataReceived', bytes);
    } catch (error) {
      log.error(error);
    }
  }

  closePort(): Promise<void> {
    const { serialPort, serialReader, serialWriter } = this;
    if (!serialPort) return this.closing;
    this.serialPort = null;
    this.serialReader = this.serialWriter = undefined;
    // Each step fails on a port whose cable is gone; the next is needed all the same.
    const note = (error: unknown) => log.debug('while closing:', error);
    this.closing = (async () => {
      await serialReader?.cancel().catch(note);
      serialWriter?.releaseLock();
      await serialPort.close().catch(note);
      this.fireEvent('disconnected');
    })();
    return this.closing;
  }

  async writeData(bytes: Uint8Array): Promise<void> {
    if (!this.isSupported) return log.error('Web Serial is not supported!');
    if (!this.serialWriter) return log.warn('not connected to a serial port');
    log.debug(this.uuid, 'writes', hexForLog(bytes));
    await this.serialWriter.write(bytes);
  }

  async getOpenPortInformation(): Promise<PortInformation | undefined> {
    return this.serialPort?.getInfo();
  }

  private onDisconnect(event: Event): void {
    if (event.target === this.serialPort) void this.closePort();
  }
}
