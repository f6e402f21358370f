import type { PortFilter, PortInformation, SerialPortType } from '@pelmora/device-link';

/** One serial port as the shell knows it. The shell tells a device's two ports apart by their USB interface. */
export interface PortDescription extends PortInformation {
  /** The operating system's name for the port. */
  path: string;
  portType: SerialPortType;
}

/** The group `serial` of the shell's bridge. The shell opens matching ports by itself and reports them. */
export interface DesktopSerial {
  reconnect(port: PortDescription): Promise<unknown>;
  closeConnection(port: PortDescription): Promise<unknown>;
  writeToSerial(port: PortDescription, bytes: Uint8Array): Promise<void>;
  getPortInfo(port: PortDescription): Promise<PortInformation>;
  onReceiveData(filter: PortFilter | undefined, handler: (bytes: Uint8Array) => void): void;
  onConnect(filter: PortFilter | undefined, handler: (port: PortDescription) => void): void;
  onDisconnect(filter: PortFilter | undefined, handler: (port: PortDescription) => void): void;
}
