/*
 * Sends a camera's commands to a serial device one at a time. Most methods hand a piece of work to
 * `command`, which runs it under a single mutex; `update` goes the same way but turns a failure
 * into false. The two version getters ask the device directly, outside the mutex. Detected objects
 * come back through `withScaledCodeAngles`, which touches codes only.
 */
import { type DetectedObject, OrvaneAIObjectTypes } from '@pelmora/device-vocabulary';
import {
  type AIVisionColor,
  AIVisionSerialInterface,
  type CountedCode,
  type FirmwareProgress,
} from '@pelmora/robot-config/AIVisionUtility';
import { Mutex } from 'async-mutex';
import { getLogger } from '../logger';
import type { OrvaneSerialDevice } from './DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDevice';
import { OrvaneSerialDeviceConnectionStates } from './types/SerialDeviceEnums';

const log = getLogger('AIVisionPort');

/** What both camera ports do alike: one command at a time to a serial device, and an update holds the permit throughout. */
export abstract class CameraOnDevice<Device extends OrvaneSerialDevice> extends AIVisionSerialInterface {
  /** To the page the camera is a video device of its own. */
  readonly framesProvidedByInterface = false;

  /**
   * Pass a mutex to share the permit with other users of the same device; with the default, only
   * this port's own commands are kept apart.
   */
  constructor(
    protected readonly serial: Device,
    private readonly semaphore = new Mutex(),
  ) {
    super();
  }

  get isConnected(): boolean {
    return this.serial.connectionState === OrvaneSerialDeviceConnectionStates.Connected;
  }

  /**
   * The permit is given back when the work settles, also when it fails, and the failure reaches
   * the caller. The mutex is not re-entrant: work that awaited `command` again would wait for
   * itself forever.
   */
  protected command<Answer>(work: (device: Device) => Promise<Answer>): Promise<Answer> {
    return this.semaphore.runExclusive(() => work(this.serial));
  }

  /**
   * Whatever the work answers is dropped: only a throw or a rejection makes this false.
   */
  protected async update(work: (device: Device) => Promise<unknown>): Promise<boolean> {
    try {
      await this.command(work);
      return true;
    } catch (error) {
      log.debug('the update failed:', error);
      return false;
    }
  }

  /**
   * Does not wait for the permit, so it can answer while an update holds it.
   */
  async getSensorFirmwareVersion() {
    return this.serial.getRobotInfo().brainVersion;
  }
  getAvailableFirmwareVersion() {
    return this.serial.getCurrentFirmwareVersion();
  }
  protected _updateFirmware(onProgress: FirmwareProgress): Promise<boolean> {
    return this.update((device) =>
      device.updateFirmware((_step, fraction, message) => onProgress(fraction, message)),
    );
  }

  setTagDetection(enable: boolean) {
    return this.command((device) => device.AISetTagDetection(enable));
  }
  setAIObjectDetection(enable: boolean) {
    return this.command((device) => device.AISetObjectDetection(enable));
  }
  getModel() {
    return this.command((device) => device.AIGetModel());
  }
  clearModel() {
    return this.command((device) => device.AIClearModel());
  }
  protected _setColor(color: AIVisionColor) {
    return this.command((device) => device.AISetColorDescription(color));
  }
  protected _clearColors() {
    return this.command((device) => device.AIClearAllSetColors());
  }
  protected _setCode(code: CountedCode) {
    return this.command((device) => device.AISetCodeDescription(code));
  }
  protected _clearCodes() {
    return this.command((device) => device.AIClearAllSetCodes());
  }

  protected async _grabDetectedObjects() {
    const objects = await this.command((device) => device.AIGetDetectedObjects());
    // An empty list is truthy and passes without a warning: nothing seen is not the same as no
    // answer.
    if (!objects) log.warn('the camera did not tell what it sees');
    return objects && withScaledCodeAngles(objects);
  }
}

/** A code's angle is handed on in hundredths of a degree. */
export const withScaledCodeAngles = (objects: DetectedObject[]): DetectedObject[] =>
  objects.map((object) =>
    object.type === OrvaneAIObjectTypes.OPTRIX_DETECT_TYPE_CODE
      ? { ...object, angle: object.angle * 100 }
      : object,
  );
