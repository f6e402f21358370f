/** What the two lists of found robots do, without a page. */
import { GlobalEventSystem } from '../../../GlobalEventSystem';
import { DeviceConnectionState, OrvaneConnectionMethod } from '../../../HardwareInterface/types/HWEnums';
import { getLogger } from '../../../logger';
import { createStore } from '../../../store';

const log = getLogger('BrainScanList');

/** Robots come and go quickly on the air. The list on the screen changes only so often, in milliseconds. */
const redrawPause = 2000;

export interface ScanState {
  brains: readonly { id: string; name: string }[];
  selectedBrainId: string | undefined;
  /** Nothing while that is being found out. */
  bluetoothEnabled: boolean | undefined;
}

export interface ScanList {
  store: ReturnType<typeof createStore<ScanState>>;
  /** Follows the search until the answered operation is called. */
  start(): () => void;
  /** Connects to the chosen robot. */
  choose(id: string): void;
  /** Nobody chose a robot: the search ends, unless one is connected already. */
  cancel(): void;
}

export const startState: ScanState = { brains: [], selectedBrainId: undefined, bluetoothEnabled: undefined };
const failed = (error: unknown) => log.warn(error);

function repeat(action: () => void): () => void {
  const timer = setInterval(action, redrawPause);
  return () => clearInterval(timer);
}

export interface FoundBrain {
  name: string;
  serial: string;
}

/** A platform interface that looks for robots by itself: those of the phone and tablet apps. */
export interface ScanningInterface {
  readonly connectionState: DeviceConnectionState;
  getRobotScanList(): readonly FoundBrain[];
  openConnectionToRobot(serial: string): Promise<unknown>;
  closeConnection(method: OrvaneConnectionMethod): Promise<unknown>;
}

export function createBrainScanList(robot: ScanningInterface, onConnected: () => void): ScanList {
  const store = createStore(startState);
  let liveBrainList = robot.getRobotScanList();
  const updateRenderedBrainList = () =>
    store.set({ brains: liveBrainList.map(({ serial, name }) => ({ id: serial, name })) });
  return {
    store,
    start() {
      const onBrainListChange = (list: readonly FoundBrain[]) => {
        liveBrainList = list;
      };
      const onConnectionStateChange = (state: DeviceConnectionState) => {
        if (state === DeviceConnectionState.Connected) onConnected();
      };
      GlobalEventSystem.on('HWInterface.DeviceListUpdate', onBrainListChange);
      GlobalEventSystem.on('HWInterface.ConnectionStateChange', onConnectionStateChange);
      updateRenderedBrainList();
      const stopTimer = repeat(updateRenderedBrainList);
      return () => {
        GlobalEventSystem.off('HWInterface.DeviceListUpdate', onBrainListChange);
        GlobalEventSystem.off('HWInterface.ConnectionStateChange', onConnectionStateChange);
        stopTimer();
      };
    },
    choose: (id) => void robot.openConnectionToRobot(id).catch(failed),
    cancel() {
      const { Connected, Disconnected } = DeviceConnectionState;
      if (![Connected, Disconnected].includes(robot.connectionState))
        robot.closeConnection(OrvaneConnectionMethod.BLE).catch(failed);
    },
  };
}

export interface DesktopDevice {
  deviceId: string;
  deviceName: string;
}

/** The desktop shell reports what it sees while the page's own request for a device is open, and ends that request. */
export interface DesktopBluetoothProxy {
  on(event: 'deviceListUpdate', callback: (list: DesktopDevice[]) => void): void;
  off(event: 'deviceListUpdate', callback: (list: DesktopDevice[]) => void): void;
  /** The empty text ends the request without a device. */
  selectDevice(deviceId: string): void;
}

/** Devices keep their places while they are there. */
function mergeDevices(known: readonly DesktopDevice[], reported: readonly DesktopDevice[]) {
  const isIn = (list: readonly DesktopDevice[], { deviceId }: DesktopDevice) =>
    list.some((each) => each.deviceId === deviceId);
  const kept = known.filter((device) => isIn(reported, device));
  return [...kept, ...reported.filter((device) => !isIn(kept, device))];
}

export const compareBrainInfo = (a: DesktopDevice, b: DesktopDevice): number =>
  a.deviceName.localeCompare(b.deviceName) || a.deviceId.localeCompare(b.deviceId);

export function createDesktopBrainScanList(
  proxy: DesktopBluetoothProxy,
  isBluetoothOn: () => Promise<boolean>,
): ScanList {
  const store = createStore(startState);
  let liveBrainList: DesktopDevice[] = [];
  const updateRenderedBrainList = () => {
    if (!store.get().bluetoothEnabled) return;
    const sorted = [...liveBrainList].sort(compareBrainInfo);
    store.set({ brains: sorted.map(({ deviceId, deviceName }) => ({ id: deviceId, name: deviceName })) });
  };
  /** People switch Bluetooth on while the list waits for it. */
  const checkBluetoothStatus = async () => {
    if (store.get().bluetoothEnabled) return;
    store.set({ bluetoothEnabled: await isBluetoothOn().catch(() => true) });
  };
  return {
    store,
    start() {
      const onBrainListChange = (list: DesktopDevice[]) => {
        liveBrainList = mergeDevices(liveBrainList, list);
      };
      proxy.on('deviceListUpdate', onBrainListChange);
      void checkBluetoothStatus();
      const stopTimer = repeat(() => void checkBluetoothStatus().then(updateRenderedBrainList));
      return () => {
        proxy.off('deviceListUpdate', onBrainListChange);
        stopTimer();
      };
    },
    choose: (id) => proxy.selectDevice(id),
    cancel: () => proxy.selectDevice(''),
  };
}
