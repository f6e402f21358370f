/*
 * Gives the shared list view a factory that builds a list from the loaded interface, or nothing if
 * that interface cannot scan by itself.
 */
import type { HWInterfaceBase } from '../../../HardwareInterface/HWInterfaceBase';
import type { BodyProps } from '../../../widget/dialogs/bodyProps';
import { ScanListView } from './ScanListView';
import { createBrainScanList, type ScanningInterface } from './scanList';

/**
 * The operator `in` also finds inherited methods, so an interface written as a class passes.
 */
const isScanning = (robot: HWInterfaceBase): robot is HWInterfaceBase & ScanningInterface =>
  'getRobotScanList' in robot && 'openConnectionToRobot' in robot;

/** The robots that a phone or tablet app has found. */
const BrainScanList = (props: BodyProps<'brainScanList'>) => (
  <ScanListView
    {...props}
    createList={(robot, onConnected) =>
      isScanning(robot) ? createBrainScanList(robot, onConnected) : undefined
    }
  />
);
export default BrainScanList;
