/** Runs in a page before the program does: the controller on the desk or near the tablet runs its programs. */
import { BluetoothBrain } from './bluetooth';
import { runCppOn } from './cpp';
import { runPythonOn } from './python';

declare global {
  interface Window {
    /** The desk's brain can be reached over the browser's Bluetooth too. */
    overBluetooth?: { lockCode?: string; writeTime?: number };
    bluetoothBrain: BluetoothBrain;
  }
}

const brain = window.desk?.brain ?? window.phone.controller.brain;
// A desk's brain runs Python already.
window.robotCalls ??= runPythonOn(brain);
runCppOn(brain);
if (window.overBluetooth) {
  const { lockCode, writeTime = 20 } = window.overBluetooth;
  window.bluetoothBrain = new BluetoothBrain(brain, lockCode).install(navigator);
  window.bluetoothBrain.writeTime = writeTime;
}
