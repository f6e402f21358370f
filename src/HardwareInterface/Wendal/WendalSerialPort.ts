/*
 * Wraps the packaged library's user port in this program's own events and connection states. The
 * library is imported as soon as an instance is constructed, and the one device is made later,
 * when something first needs it; from then on its callbacks are passed on as events. Reading the
 * connection, opening, closing and writing all get the device through deviceFor, which logs and
 * yields nothing on an unsupported host or while the library is absent.
 */
import type { OrvaneWendalWebSerial } from '@pelmora/webserial';
import { EventTable } from '../../eventTable';
import { currentPlatform, Platform } from '../../platformInfo';
import { log } from './log';

export enum WendalConnectionState {
  Disconnected = 0,
  Connecting = 1,
  Connected = 2,
}

interface PortEvents {
  connectionStateChange: [state: WendalConnectionState];
  RXData: [bytes: Uint8Array];
  brainDetected: [];
}

/**
 * Both must hold: a browser with serial support still counts as unsupported if the platform is a
 * known one.
 */
const isSupported = () => currentPlatform === Platform.Unknown && Boolean(globalThis.navigator?.serial);

/** The arm's user port over the packaged library, for browsers only. The driver's own link is `WendalOrvaneSerial`. @public */
export class WendalSerialPort extends EventTable<PortEvents> {
  _lastConnectionState = WendalConnectionState.Disconnected;
  /** Until it settles, every operation warns and does nothing. */
  readonly loaded = this.loadLibrary();
  private library?: typeof import('@pelmora/webserial');
  private device?: OrvaneWendalWebSerial;

  constructor() {
    super(log);
  }

  private async loadLibrary(): Promise<void> {
    if (!isSupported()) return log.warn('the arm cannot be used on this host');
    log.info('loading webserial interface');
    try {
      // The import is awaited, so this assignment comes after the field initialisers have run and
      // is not reset by them. A failed import is caught below, so `loaded` fulfils even when there
      // is no library.
      this.library = await import('@pelmora/webserial');
      log.debug('finished async import for webserial');
    } catch (error) {
      log.warn('webserial could not be loaded', error);
    }
  }

  getWebSerial(): OrvaneWendalWebSerial | undefined {
    if (!isSupported()) throw new Error('webserial is not supported');
    // An existing device is returned as it is, so the handlers below are attached once. Without a
    // library the answer is undefined.
    if (this.device || !this.library) return this.device;
    const states = this.library.OrvaneWendalConnectionState;
    this.device = new this.library.OrvaneWendalWebSerial();
    // The library's number is turned into its name here and the name into this file's number in
    // onPortState, so the two enums have to agree on names, not on values.
    this.device.on('connectionStateChangeUser', (state) => this.onPortState(states[state]));
    this.device.on('brainConnected', () => this.fireEvent('brainDetected'));
    this.device.onRXDataUser = (bytes) => this.fireEvent('RXData', bytes);
    return this.device;
  }

  private onPortState(name = ''): void {
    const state = WendalConnectionState[name as keyof typeof WendalConnectionState];
    // Compared with undefined because Disconnected is 0 and would fail a plain truth test.
    if (state === undefined) {
      log.warn('unhandled state', name);
      return;
    }
    // Stored before the event, so a listener that reads the field sees the new state.
    this._lastConnectionState = state;
    this.fireEvent('connectionStateChange', state);
  }

  private deviceFor(doing: string, notLoaded = 'webserial is not imported yet') {
    // Checked before getWebSerial, which throws on such a host; callers get undefined instead.
    if (!isSupported()) return void log.error(`why are we ${doing} an unsupported system`);
    return this.getWebSerial() ?? void log.warn(notLoaded);
  }

  get isConnected(): boolean {
    const device = this.deviceFor('checking connection for', 'webserial interface is not imported yet');
    return device?.isPortConnectedUser ?? false;
  }

  openConnection(): Promise<void> {
    return this.open((device) => device.openConnectionUser());
  }

  openEstablishedConnection(): Promise<void> {
    return this.open((device) => device.openEstablishedConnectionUser());
  }

  private async open(openPort: (device: OrvaneWendalWebSerial) => Promise<void>): Promise<void> {
    log.debug('openConnection');
    const device = this.deviceFor('trying to connect on');
    // A port that is still open is closed first, and the opening waits for that. With no device
    // the promise fulfils without opening anything, so callers need isConnected or the state event
    // to know the result.
    if (device?.isPortConnectedUser) await this.closeConnection();
    if (device) await openPort(device);
  }

  async closeConnection(): Promise<void> {
    log.debug('closeConnection');
    const device = this.deviceFor('trying to disconnect on');
    if (device?.isPortConnectedUser) await device.closeConnectionUser();
    else log.info('unable to close serial port as it is not currently open');
  }

  writeData(bytes: Uint8Array): void {
    // Without a device the bytes are dropped after a log entry, and the caller gets no sign of it.
    void this.deviceFor('trying to send data on')?.writeDataUser(bytes);
  }
}
