/** The one port of the AI vision sensor, on the lines that offer that sensor. */
import { loadOrvaneSerialPort } from '../HardwareInterface/HWInterface';
import { AIVisionSerialOrvane } from './AIVisionSerialOrvane';

/** Unset until it is loaded, and for good on a host without serial ports. */
export let serialPort: AIVisionSerialOrvane | undefined;

/** Done at the start: the desktop shell opens a sensor's port by itself, and tells only those who listen by then. */
export async function loadSerialPort(): Promise<AIVisionSerialOrvane | undefined> {
  if (await loadOrvaneSerialPort()) serialPort ??= new AIVisionSerialOrvane();
  return serialPort;
}

/** Names and switches can be set in a browser without serial ports too; there, connecting says why it cannot. */
export const portForDialog = async (): Promise<AIVisionSerialOrvane> =>
  (await loadSerialPort()) ?? new AIVisionSerialOrvane();
