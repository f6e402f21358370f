export interface FoundDevice {
  deviceId: string;
  deviceName: string;
}

/** The group `bluetooth` of the shell's bridge. */
export interface DesktopBluetooth {
  /** Hears the whole list each time it changes, while the page's request for a device is open. */
  onDeviceListUpdate(callback: (list: FoundDevice[]) => void): void;
  /** Ends the request with a device; the empty text ends it with none. */
  selectDevice(deviceId: string): Promise<void>;
}
