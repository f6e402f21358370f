import { EventTable } from '@pelmora/basics';
import { usbMaker } from '../protocol/values';

/** A device has two ports: one for requests, one for the running program's text. */
export enum SerialPortType {
  Admin = 0,
  User = 1,
}

export interface PortInformation {
  usbVendorId?: number;
  usbProductId?: number;
}

/** A field that is absent matches everything. Only the desktop shell can tell a device's two ports apart. */
export interface PortFilter extends PortInformation {
  portType?: SerialPortType;
}

export const filtersFor = (...productIds: number[]): PortFilter[] =>
  productIds.map((usbProductId) => ({ usbVendorId: usbMaker.vendorId, usbProductId }));

export const matchesFilter = (port: PortFilter, filter: PortFilter = {}): boolean =>
  (['usbVendorId', 'usbProductId', 'portType'] as const).every(
    (field) => filter[field] === undefined || filter[field] === port[field],
  );

export interface PortEvents {
  connected: [];
  /** A port that was granted before has come onto the bus. Both of a device's ports do. */
  found: [];
  /** No link is open now: it was closed or lost, or none came about. */
  disconnected: [];
  /** One chunk as it arrived; none when the stream has ended. */
  dataReceived: [bytes?: Uint8Array];
}

let portsMade = 0;

/** One serial port of one device, in whatever host. It moves bytes and knows nothing of frames. */
export abstract class OrvaneSerialPort extends EventTable<PortEvents> {
  /** Tells the ports apart in the log. */
  readonly uuid = `port-${++portsMade}`;
  abstract readonly isSupported: boolean;

  constructor(protected _portFilters: PortFilter[] = []) {
    super();
  }

  /** Asks the person for a port, where the host does that. `skipChecks` is for a device that has just restarted. */
  abstract openPort(skipChecks?: boolean): Promise<unknown>;
  /**
   * Opens a port that was granted before and is not among `tried`, to which it is added. Answers whether one opened.
   * With `like`, the ids of a device's open port, it looks for that device's other port.
   */
  abstract openEstablishedPort(tried?: Set<unknown>, like?: PortInformation): Promise<boolean>;
  abstract closePort(): Promise<unknown>;
  abstract writeData(bytes: Uint8Array): Promise<void>;
  abstract getOpenPortInformation(): Promise<PortInformation | undefined>;

  matchesPortFilters(port: PortFilter): boolean {
    return this._portFilters.length === 0 || this._portFilters.some((filter) => matchesFilter(port, filter));
  }
}

export type PortClass = new (filters?: PortFilter[]) => OrvaneSerialPort;
/** Makes one of a device's two ports; nothing on a host without serial ports. */
export type CreatePort = (filters: PortFilter[], type: SerialPortType) => OrvaneSerialPort | undefined;

export type RawWrite = (bytes: Uint8Array, onReceiveData: (bytes: Uint8Array) => void) => void;

/** Lends a port to code that speaks a protocol of its own on it. */
export class OrvaneSerialDeviceRawSerialPort {
  private onReceiveData: ((bytes: Uint8Array) => void) | null = null;
  private readonly receive = (bytes?: Uint8Array) => bytes && this.onReceiveData?.(bytes);

  constructor(private readonly port: OrvaneSerialPort) {
    port.on('dataReceived', this.receive);
  }

  createWriteDataFunction(): RawWrite {
    return (bytes, onReceiveData) => {
      this.onReceiveData = onReceiveData;
      // A write that fails gets no answer, and that is how its sender learns of it.
      this.port.writeData(bytes).catch(() => {});
    };
  }

  destroy(): void {
    this.port.off('dataReceived', this.receive);
  }
}
