/** Stand-in devices behind the desktop shell's bridge. The shell opens whatever matches a filter, and says so. */
import type { DesktopSerial, PortDescription } from '../../applications/desktop/SerialTypes';
import type { PortFilter } from '../../packages/device-link';
import { usbMaker } from '../../packages/device-link/protocol/values';
import type { StandInDevice } from './device';
import type { Line } from './wire';

/**
 * A row has the shape of the arguments of the bridge's `on...` methods, which therefore store them
 * whole.
 */
type Handlers<Argument> = [filter: PortFilter | undefined, handler: (argument: Argument) => void][];

/**
 * Each field that the filter names must be equal. A missing or empty filter fits every port.
 */
const fits = (port: PortDescription, filter: PortFilter = {}) =>
  Object.entries(filter).every(([field, value]) => port[field as keyof PortFilter] === value);

/** Everything crosses from the shell's process a moment later. */
function tell<Argument>(handlers: Handlers<Argument>, port: PortDescription, argument: Argument): void {
  // The filter is checked now, the handler runs after the caller has finished, and each handler
  // gets a copy of its own.
  for (const [filter, handler] of handlers)
    if (fits(port, filter)) setTimeout(() => handler(structuredClone(argument)));
}

export class DesktopPorts {
  private ports: { description: PortDescription; line: Line; isOpen: boolean }[] = [];
  /**
   * Only ever counts up, so a device that comes back gets new paths, and a description kept from
   * before finds nothing.
   */
  private portsSeen = 0;
  private readonly receivers: Handlers<Uint8Array> = [];
  private readonly greeters: Handlers<PortDescription> = [];
  private readonly mourners: Handlers<PortDescription> = [];

  readonly bridge: DesktopSerial = {
    onReceiveData: (...row) => void this.receivers.push(row),
    onDisconnect: (...row) => void this.mourners.push(row),
    // Ports stay closed until a greeter's filter fits, so a new greeter may open some. Those
    // already open are not announced to it.
    onConnect: (...row) => {
      this.greeters.push(row);
      this.openMatching();
    },
    getPortInfo: async ({ usbVendorId, usbProductId }) => ({ usbVendorId, usbProductId }),
    writeToSerial: async (port, bytes) => {
      const open = this.find(port);
      if (!open?.isOpen) throw new Error("Error invoking remote method 'writeToSerial': Port is not open");
      open.line.write(bytes.slice());
    },
    closeConnection: async (port) => this.close(this.find(port)),
    // Listeners hear of a disconnection and then of a new connection. If the port was not open,
    // only the second part happens.
    reconnect: async (port) => {
      this.close(this.find(port));
      this.openMatching();
    },
  };

  private find({ path }: PortDescription) {
    return this.ports.find(({ description }) => description.path === path);
  }

  /**
   * An unknown or closed port is passed over, so nobody is told twice of the same loss.
   */
  private close(port?: DesktopPorts['ports'][number]): void {
    if (!port?.isOpen) return;
    port.isOpen = false;
    port.line.onData = undefined;
    tell(this.mourners, port.description, port.description);
  }

  private openMatching(): void {
    for (const port of this.ports) {
      const { description, line, isOpen } = port;
      if (isOpen || !this.greeters.some(([filter]) => fits(description, filter))) continue;
      port.isOpen = true;
      line.onData = (bytes) => tell(this.receivers, description, bytes);
      tell(this.greeters, description, description);
    }
  }

  attach(device: StandInDevice): void {
    // Runs whenever the device joins or leaves the bus. The device's old ports are known by their
    // lines and are closed before they drop out of the list. Off the bus `lines` is empty, and no
    // new ports follow.
    const follow = () => {
      const own = this.ports.filter(({ line }) => line === device.admin || line === device.user);
      for (const port of own) this.close(port);
      const ids = { usbVendorId: usbMaker.vendorId, usbProductId: device.productId };
      // `lines` has the admin port first, so `portType` is 0 for admin and 1 for user.
      const shown = device.lines.map((line, portType) => ({
        description: { ...ids, path: `COM${++this.portsSeen}`, portType },
        line,
        isOpen: false,
      }));
      this.ports = [...this.ports.filter((port) => !own.includes(port)), ...shown];
      this.openMatching();
    };
    // `watch` tells only of later changes, hence the call by hand for a device that is already
    // plugged in.
    device.watch(follow);
    follow();
  }
}
