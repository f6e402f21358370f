/*
 * Passes the arm link's calls on to a serial device and turns the device's notices into link
 * events. The constructor subscribes to the device; from then on `onPortState` alone moves the
 * link's state, through `enter`, while received bytes go out unchanged as `RXData`. `open` and
 * `openEstablished` first ask `canConnect`, so on an unsupported host they log an error and
 * resolve without touching the device.
 */
import {
  OrvaneSerialDeviceWendal,
  OrvaneWendalConnectionState as PortState,
} from '../../DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDeviceWendal';
import { log } from '../log';
import { ConnectionState, WendalGenericSerial } from './WendalGenericComs';

/**
 * Typed as a full `Record`, so a port state without an entry here does not compile.
 */
const linkStates: Record<PortState, ConnectionState> = {
  [PortState.Connected]: ConnectionState.connected,
  [PortState.Connecting]: ConnectionState.connecting,
  [PortState.Disconnected]: ConnectionState.disconnect,
};

/** The arm's user port, in a browser or the desktop shell. Its state follows the device's notices only. */
export class WendalOrvaneSerial extends WendalGenericSerial {
  readonly isWendalSupported: boolean;

  constructor(readonly device = new OrvaneSerialDeviceWendal()) {
    super();
    this.isWendalSupported = device.isSupported;
    device.on('connectionStateChangeUser', (state) => this.onPortState(state));
    device.on('brainConnected', () => this.onBrainDetected());
    device.onRXDataUser = (bytes) => this.onWebSerialRXData(bytes);
  }

  private onPortState(state: PortState): void {
    // Without this check a state missing from the table would make `connectionState` undefined and
    // announce that to the listeners.
    if (!(state in linkStates)) {
      log.warn('unhandled state', state);
      return;
    }
    log.warn('user port:', PortState[state]);
    this.enter(linkStates[state]);
  }

  private onBrainDetected(): void {
    this.fireEvent('brainDetected');
  }

  private onWebSerialRXData(bytes: Uint8Array): void {
    this.fireEvent('RXData', bytes);
  }

  async open(): Promise<void> {
    if (this.canConnect()) await this.device.openConnectionUser();
  }

  async openEstablished(tried?: Set<unknown>): Promise<void> {
    if (this.canConnect()) await this.device.openEstablishedConnectionUser(tried);
  }

  private canConnect(): boolean {
    if (!this.isWendalSupported) log.error('why are we trying to connect on an unsupported system');
    return this.isWendalSupported;
  }

  async close(): Promise<void> {
    if (!this.isWendalSupported) log.error('why are we trying to use an unsupported system');
    else if (this.isConnected) await this.device.closeConnectionUser();
  }

  send(bytes: Uint8Array): void {
    void this.device.writeDataUser(bytes);
  }
}
