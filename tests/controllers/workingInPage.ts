/** Runs in a page before the program does: the controller on the desk or near the tablet runs its programs. */
import { BluetoothBrain } from './bluetooth';
import { runPrograms } from './programs';

declare global {
  interface Window {
    /** The desk's brain can be reached over the browser's Bluetooth too. */
    overBluetooth?: { lockCode?: string };
    bluetoothBrain: BluetoothBrain;
    /** What the programs have asked of the robot. */
    robotCalls: string[];
  }
}

const brain = window.desk?.brain ?? window.phone.controller.brain;
window.robotCalls = [];
runPrograms(brain, (call) => window.robotCalls.push(call));
if (window.overBluetooth)
  window.bluetoothBrain = new BluetoothBrain(brain, window.overBluetooth.lockCode).install(navigator);
