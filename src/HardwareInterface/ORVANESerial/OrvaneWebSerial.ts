export { BrowserSerialPort as OrvaneWebSerial } from '@pelmora/device-link';
