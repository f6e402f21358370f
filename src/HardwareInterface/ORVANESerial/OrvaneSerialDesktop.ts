import { waitms } from '@pelmora/basics';
import {
  hexForLog,
  lookFor,
  matchesFilter,
  OrvaneSerialPort,
  type PortFilter,
  type PortInformation,
} from '@pelmora/device-link';
import type { PortDescription } from '../../../applications/desktop/SerialTypes';
import { getLogger } from '../../logger';

const log = getLogger('OrvaneSerialDesktop');

/** Milliseconds that a port is given to settle after the shell has opened it. */
const settleTime = 100;

/** A port that the desktop shell's own process holds. The shell opens matching ports by itself and reports them. */
export class OrvaneSerialDesktop extends OrvaneSerialPort {
  readonly isSupported = true;
  connectedFilter: PortDescription | null = null;
  private readonly bridge = globalThis.desktopAPI?.serial;
  /** Matching ports that were reported while one was connected. The first follows when that one is lost. */
  private waiting: PortDescription[] = [];
  private settling?: ReturnType<typeof setTimeout>;
  /** The port that was closed from here. The shell opens it again only when it is asked, or plugged in anew. */
  private closed?: PortDescription;

  constructor(filters: PortFilter[] = []) {
    super(filters);
    this.InitializeRxHandlers();
  }

  private InitializeRxHandlers(): void {
    for (const filter of this._portFilters.length > 0 ? this._portFilters : [undefined]) {
      this.bridge?.onReceiveData(filter, (bytes) => {
        if (this.connectedFilter && matchesFilter(this.connectedFilter, filter))
          this.fireEvent('dataReceived', bytes);
      });
      this.bridge?.onConnect(filter, (port) => this.onConnect(port));
      this.bridge?.onDisconnect(filter, (port) => this.onDisconnect(port));
    }
  }

  isPortEqual(one: PortDescription | null, other: PortDescription): boolean {
    return one?.path === other.path;
  }

  private onConnect(port: PortDescription): void {
    if (!this.matchesPortFilters(port)) return void log.debug('not our port:', port);
    if (this.connectedFilter && !this.isPortEqual(this.connectedFilter, port))
      return void this.waiting.push(port);
    this.connectedFilter = port;
    clearTimeout(this.settling);
    this.settling = setTimeout(() => this.fireEvent('connected'), settleTime);
  }

  private onDisconnect(port: PortDescription): void {
    this.waiting = this.waiting.filter((each) => !this.isPortEqual(each, port));
    if (!this.isPortEqual(this.connectedFilter, port)) return;
    clearTimeout(this.settling);
    this.connectedFilter = null;
    this.fireEvent('disconnected');
    const next = this.waiting.shift();
    if (next) this.onConnect(next);
  }

  async openPort(skipChecks = false): Promise<unknown> {
    if (!skipChecks) return undefined;
    if (this.connectedFilter) return this.bridge?.reconnect(this.connectedFilter);
    log.info('no filter to reconnect to...');
    return void (await lookFor(() => this.connectedFilter, 4000, 1000));
  }

  async openEstablishedPort(): Promise<boolean> {
    const { closed } = this;
    this.closed = undefined;
    if (!closed || this.connectedFilter) return false;
    await this.bridge?.reconnect(closed);
    const isOpen = Boolean(await lookFor(() => this.connectedFilter, 500, 50));
    if (isOpen) await waitms(settleTime);
    return isOpen;
  }

  /** The shell's report of the closed port does the rest. */
  async closePort(): Promise<unknown> {
    if (!this.connectedFilter) return undefined;
    this.closed = this.connectedFilter;
    return this.bridge
      ?.closeConnection(this.connectedFilter)
      .catch((error) => log.debug('error closing connections :', error));
  }

  async writeData(bytes: Uint8Array): Promise<void> {
    if (!this.connectedFilter) return log.warn('unable to write to serial. no connected port');
    log.debug(this.uuid, 'writes', hexForLog(bytes));
    await this.bridge?.writeToSerial(this.connectedFilter, bytes);
  }

  async getOpenPortInformation(): Promise<PortInformation | undefined> {
    if (!this.connectedFilter) return void log.warn('not connected. unable to get port information');
    return this.bridge?.getPortInfo(this.connectedFilter);
  }
}
