/*
 * Stands between a camera on a serial port and those who use it. Events of the device come in,
 * have their states translated and go out through `fireEvent`. Requests go the other way to the
 * parent class or the device, several of them only after a check that a camera is connected.
 */
import { AIConnectionState, type ModelProgress } from '@pelmora/robot-config/AIVisionUtility';
import { CameraOnDevice } from '../HardwareInterface/CameraOnDevice';
import { OrvaneSerialDeviceAIVision } from '../HardwareInterface/DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDeviceAIVision';
import { OrvaneSerialDeviceConnectionStates as DeviceState } from '../HardwareInterface/types/SerialDeviceEnums';
import { getLogger } from '../logger';

const log = getLogger('AIVisionSerialOrvane');

/**
 * Partial on purpose of the lookup below: a state that is not listed is logged there and goes no
 * further.
 */
const portStates: Partial<Record<DeviceState, AIConnectionState>> = {
  [DeviceState.Disconnected]: AIConnectionState.Disconnected,
  [DeviceState.Connecting]: AIConnectionState.Connecting,
  [DeviceState.Connected]: AIConnectionState.Connected,
};

/** The AI vision sensor on a cable to the computer. */
export class AIVisionSerialOrvane extends CameraOnDevice<OrvaneSerialDeviceAIVision> {
  private _lastConnectionState = AIConnectionState.Disconnected;

  constructor(webSerialPort = new OrvaneSerialDeviceAIVision()) {
    super(webSerialPort);
    webSerialPort.on('connectionStateChange', (state) => this.onWebSerialConnectionChange(state));
    // The device has asked nothing but its version, and closes the port.
    webSerialPort.on('wrongCamera', () => this.fireEvent('connectedToWrongAIVision'));
  }

  private onWebSerialConnectionChange(deviceState: DeviceState): void {
    const state = portStates[deviceState];
    // Compared with undefined, so that a state whose value is falsy is not lost.
    if (state === undefined) return void log.debug('link state not handled:', deviceState);
    // A real change of state ends the update mark, so a cable pulled during an update does not
    // leave it set. The same state reported twice leaves the mark alone, but listeners hear it
    // both times.
    if (state !== this._lastConnectionState) this.isUpdatingFirmware = false;
    this._lastConnectionState = state;
    this.fireEvent('connectionStateChange', state);
  }

  private isThereFor(operation: string): boolean {
    if (!this.isConnected) log.info(`${operation}: no camera is connected`);
    return this.isConnected;
  }

  openConnection(): Promise<void> {
    return this.serial.openConnection();
  }
  async closeConnection(): Promise<void> {
    // Without a camera this logs and resolves, and the port is not touched.
    if (this.isThereFor('closeConnection')) await this.serial.closeConnection();
  }

  override async setTagDetection(enable: boolean): Promise<void> {
    // The parent's method is handed over as a function, so `gated` decides whether and when it
    // runs.
    await this.gated('setTagDetection', () => super.setTagDetection(enable));
  }
  override async setAIObjectDetection(enable: boolean): Promise<void> {
    await this.gated('setAIObjectDetection', () => super.setAIObjectDetection(enable));
  }
  override async getModel() {
    // Null stands for no camera here, so callers need no catch for that case.
    return this.isThereFor('getModel') ? super.getModel() : null;
  }
  override async clearModel() {
    return this.isThereFor('clearModel') ? super.clearModel() : null;
  }

  protected _updateAIModel(url: string, onProgress: ModelProgress): Promise<boolean> {
    return this.update((device) => device.updateAIModel(url, onProgress));
  }
}
