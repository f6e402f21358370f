/**
 * The desktop shell has no list of Bluetooth devices of its own: while the page asks for a device, the shell reports what
 * it sees, and waits for the page's choice.
 */
import type { DesktopBluetooth, FoundDevice } from '../../applications/desktop/BluetoothTypes';
import { EventTable } from '../eventTable';
import { getLogger } from '../logger';

const log = getLogger('DesktopBluetoothProxy');

type Listener = (list: FoundDevice[]) => void;

class DesktopBluetoothProxy {
  private readonly events = new EventTable<{ deviceListUpdate: [list: FoundDevice[]] }>(log);
  private found: FoundDevice[] = [];

  constructor(private readonly shell: DesktopBluetooth) {
    shell.onDeviceListUpdate((list) => {
      this.found = list;
      this.events.fireEvent('deviceListUpdate', list);
    });
  }

  /** A listener that is added late hears at once what was found before. */
  on(event: 'deviceListUpdate', callback: Listener): void {
    this.events.on(event, callback);
    if (this.found.length > 0) callback(this.found);
  }
  off(event: 'deviceListUpdate', callback: Listener): void {
    this.events.off(event, callback);
  }

  /** The empty text ends the request without a device. */
  selectDevice(deviceId: string): void {
    this.found = [];
    this.shell
      .selectDevice(deviceId)
      .catch((error) => log.warn('the choice did not reach the shell:', error));
  }
}

/** Only the desktop shell has one. */
export const desktopBluetoothProxy: DesktopBluetoothProxy | undefined =
  globalThis.desktopAPI?.bluetooth && new DesktopBluetoothProxy(globalThis.desktopAPI.bluetooth);
