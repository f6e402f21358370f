/** The one way from the vision utility to a camera, whether that has a cable of its own or sits in a robot. */

import { EventTable } from '@pelmora/basics';
import type { AIModelMetadata, DetectedObject, OrvaneVersion } from '@pelmora/device-vocabulary';
import { log } from '../log';
import { type AIVisionCode, type AIVisionColor, codePlaces } from './sensorSettings';

export enum AIConnectionState {
  Disconnected,
  Connecting,
  Connected,
}

export class ErrorAIVisionNotConnected extends Error {
  override name = 'ErrorAIVisionNotConnected';
  override message = 'no AI camera is connected';
}

export type FirmwareProgress = (fraction: number, message: string) => void;
export type ModelProgress = (step: number, fraction: number, message: string) => void;
export type CountedCode = AIVisionCode & { length: number };

export abstract class AIVisionSerialInterface extends EventTable<{
  /** A report may repeat the last state. */
  connectionStateChange: [state: AIConnectionState];
  /** Only from a port that delivers the video itself. */
  newVideoFrame: [frame: CanvasImageSource];
  connectedToWrongAIVision: [];
}> {
  /** Firmware or a model is on its way; no command may come between. */
  isUpdatingFirmware = false;
  /** Set while many settings are sent: nothing is fetched from the camera then. */
  disableGrabObjects = false;
  private grabbingObjects = false;

  abstract readonly isConnected: boolean;
  abstract readonly framesProvidedByInterface: boolean;
  /** Called inside a click. The outcome comes as "connectionStateChange". */
  abstract openConnection(): Promise<void>;
  abstract closeConnection(): Promise<void>;
  abstract getSensorFirmwareVersion(): Promise<OrvaneVersion | null>;
  /** Null when the catalog cannot be read. */
  abstract getAvailableFirmwareVersion(): Promise<OrvaneVersion | null>;
  abstract setTagDetection(enable: boolean): Promise<void>;
  abstract setAIObjectDetection(enable: boolean): Promise<void>;
  abstract getModel(): Promise<AIModelMetadata | null>;
  abstract clearModel(): Promise<unknown>;

  /** These two answer whether it worked, and never fail. */
  protected abstract _updateFirmware(onProgress: FirmwareProgress): Promise<boolean>;
  protected abstract _updateAIModel(url: string, onProgress: ModelProgress): Promise<boolean>;
  protected abstract _setColor(color: AIVisionColor): Promise<unknown>;
  protected abstract _clearColors(): Promise<unknown>;
  protected abstract _setCode(code: CountedCode): Promise<unknown>;
  protected abstract _clearCodes(): Promise<unknown>;
  protected abstract _grabDetectedObjects(): Promise<DetectedObject[] | null>;

  updateFirmware(onProgress: FirmwareProgress): Promise<boolean> {
    return this.behindGate(() => this._updateFirmware(onProgress));
  }
  updateAIModel(url: string, onProgress: ModelProgress): Promise<boolean> {
    return this.behindGate(() => this._updateAIModel(url, onProgress));
  }

  private async behindGate(update: () => Promise<boolean>): Promise<boolean> {
    if (!this.isConnected) throw new ErrorAIVisionNotConnected();
    this.isUpdatingFirmware = true;
    try {
      return await update();
    } finally {
      this.isUpdatingFirmware = false;
    }
  }

  protected async gated<Answer>(operation: string, command: () => Promise<Answer>): Promise<Answer | null> {
    if (!this.isUpdatingFirmware) return command();
    log.warn(`${operation} is not sent while the camera is updated`);
    return null;
  }

  setColor(color: AIVisionColor) {
    return this.gated('setColor', () => this._setColor(color));
  }
  clearColors() {
    return this.gated('clearColors', () => this._clearColors());
  }
  setCode(code: AIVisionCode) {
    const { length } = codePlaces.filter((place) => Number(code[place]) > 0);
    return this.gated('setCode', () => this._setCode({ ...code, length }));
  }
  clearCodes() {
    return this.gated('clearCodes', () => this._clearCodes());
  }

  /** Can be asked for every frame: while an answer is outstanding, it answers null. */
  async grabDetectedObjects(): Promise<DetectedObject[] | null> {
    if (this.isUpdatingFirmware || this.disableGrabObjects || this.grabbingObjects) return null;
    this.grabbingObjects = true;
    try {
      return await this._grabDetectedObjects();
    } finally {
      this.grabbingObjects = false;
    }
  }
}
