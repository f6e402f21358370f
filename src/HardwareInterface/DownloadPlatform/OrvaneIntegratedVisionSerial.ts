import { AIConnectionState } from '@pelmora/robot-config/AIVisionUtility';
import type { Mutex } from 'async-mutex';
import { CameraOnDevice } from '../CameraOnDevice';
import { DeviceConnectionState, OrvaneConnectionMethod } from '../types/HWEnums';
import type { OrvaneSerialDevice } from './OrvaneSerialDevices/OrvaneSerialDevice';

interface RobotLink {
  openConnection(method: OrvaneConnectionMethod): Promise<unknown>;
  closeConnection(method: OrvaneConnectionMethod): Promise<unknown>;
}

export const mapToAIConnectionState = (state: DeviceConnectionState): AIConnectionState =>
  state === DeviceConnectionState.Connected ? AIConnectionState.Connected : AIConnectionState.Disconnected;

/** The camera that is built into a robot, over the robot's cable. The robot's platform reports the link's state on it. */
export class OrvaneIntegratedVisionSerial extends CameraOnDevice<OrvaneSerialDevice> {
  /** The permit is the platform's own, so that its commands and the camera's take turns. */
  constructor(
    serial: OrvaneSerialDevice,
    semaphore: Mutex,
    private readonly link: RobotLink,
  ) {
    super(serial, semaphore);
  }

  async openConnection(): Promise<void> {
    await this.link.openConnection(OrvaneConnectionMethod.USB);
  }
  async closeConnection(): Promise<void> {
    if (this.isConnected) await this.link.closeConnection(OrvaneConnectionMethod.USB);
  }

  /** Its model comes with the robot's firmware. */
  protected async _updateAIModel(): Promise<boolean> {
    return false;
  }
}
