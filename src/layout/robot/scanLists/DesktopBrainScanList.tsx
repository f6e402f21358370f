/*
 * Gives the shared list view a factory that works through the Bluetooth proxy of the interface, or
 * answers nothing where there is no proxy.
 */
import type { HWInterfaceBase } from '../../../HardwareInterface/HWInterfaceBase';
import type { BodyProps } from '../../../widget/dialogs/bodyProps';
import { ScanListView } from './ScanListView';
import { createDesktopBrainScanList, type DesktopBluetoothProxy } from './scanList';

type DesktopInterface = HWInterfaceBase & { desktopBluetoothProxy?: DesktopBluetoothProxy };

/**
 * Passed on as a function, because the list asks again at each redraw until the answer is yes.
 */
const isBluetoothOn = () => navigator.bluetooth.getAvailability();

/** The robots that the desktop shell sees while the page asks for one. */
const DesktopBrainScanList = (props: BodyProps<'desktopBrainScanList'>) => (
  <ScanListView
    {...props}
    createList={({ desktopBluetoothProxy }: DesktopInterface) =>
      desktopBluetoothProxy && createDesktopBrainScanList(desktopBluetoothProxy, isBluetoothOn)
    }
  />
);
export default DesktopBrainScanList;
