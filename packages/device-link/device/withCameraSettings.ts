/*
 * Adds the requests for an AI camera to a device class. Colour and code descriptions go out one by
 * one, whereas the three detection switches are kept as fields and always travel together in one
 * packet. `setSwitch` stores a value and calls `AISendFlags`, which records in
 * `flagsSentSinceConnection` whether the camera took the packet. That marker decides whether an
 * unchanged switch may be skipped, so it has to be cleared whenever the device is lost.
 */
import type { AIModelMetadata, DetectedObject } from '@pelmora/device-vocabulary';
import { deviceLoggerName, getLog } from '../log';
import { type CodeDescription, type ColorDescription, cameraPackets } from '../protocol/cameraPackets';
import { readDetectedObjects, readModel } from '../protocol/cameraReplies';
import type { OrvaneCDCMessage } from '../protocol/frames';
import { OPTRIX } from '../protocol/values';
import type { DeviceClass } from './OrvaneDevice';

const log = getLog(deviceLoggerName);

/** Takes the bytes of one request in place of the serial port, such as a Bluetooth link does. */
export type Sender = (frame: Uint8Array) => Promise<unknown>;

/**
 * Limits `setSwitch` to the boolean fields it may index on `this`.
 */
type Switch = '_FlagSensorOverlayEnabled' | '_FlagTagDetectionEnabled' | '_FlagObjectDetectionEnabled';

/** The settings of an AI camera, on its own cable or built into a robot. None of them fails towards its caller. */
export function withCameraSettings<Base extends DeviceClass>(base: Base) {
  abstract class CameraSettings extends base {
    static readonly OPTRIX = OPTRIX;

    /**
     * These hold what is wanted, not what the camera has confirmed: a value stays even when
     * sending it failed.
     */
    _FlagSensorOverlayEnabled = false;
    _FlagTagDetectionEnabled = false;
    _FlagObjectDetectionEnabled = false;
    /**
     * True only after the camera took the switches. While it is false, even an unchanged switch is
     * sent.
     */
    flagsSentSinceConnection = false;

    protected override forgetDevice(): void {
      super.forgetDevice();
      // The next camera may hold other settings, so the next `setSwitch` must send whatever the
      // fields say.
      this.flagsSentSinceConnection = false;
    }

    /** Answers whether the camera took it. */
    protected async sendToCamera(message: OrvaneCDCMessage): Promise<boolean> {
      // Nothing is asked without a connection, and an empty answer counts as not taken.
      return this.isConnected && Boolean(await this.ask(message));
    }

    /**
     * The promise resolves whether or not the camera took the packet; a refusal shows only in the
     * missing "completed" log line.
     */
    private async describe(operation: string, packet: Uint8Array): Promise<void> {
      if (await this.sendToCamera(this.cdc.OPTRIX_Cdc2DetectionSettings(packet)))
        log.debug(`${operation} - completed`);
    }

    async AITriggerAutoWhiteBalance(): Promise<void> {
      if (!this.isConnected) return;
      // `request` may reject, so it carries its own catch here, and the failure ends in the log.
      await this.request(this.cdc.OPTRIX_Cdc2Settings(cameraPackets.autoWhiteBalance())).catch((error) => {
        log.warn('error trying to trigger auto white balance');
        log.warn(error);
      });
    }

    AISetColorDescription(color: ColorDescription): Promise<void> {
      return this.describe('AISetColorDescription', cameraPackets.setColor(color));
    }
    AIClearColor(index: number): Promise<void> {
      log.debug('AIClearColor - color index:', index);
      return this.describe('AIClearColor', cameraPackets.clearColor(index));
    }
    AIClearAllSetColors(): Promise<void> {
      log.debug('AIClearAllSetColors - clearing all colors');
      return this.describe('AIClearAllSetColors', cameraPackets.clearColors());
    }
    AISetCodeDescription(code: CodeDescription): Promise<void> {
      return this.describe('AISetCodeDescription', cameraPackets.setCode(code));
    }
    AIClearCode(index: number): Promise<void> {
      log.debug('AIClearCode - code index:', index);
      return this.describe('AIClearCode', cameraPackets.clearCode(index));
    }
    AIClearAllSetCodes(): Promise<void> {
      log.debug('AIClearAllSetCodes - clearing all codes');
      return this.describe('AIClearAllSetCodes', cameraPackets.clearCodes());
    }
    /** For trying the camera out: its answer is not read. */
    async AIGetCodeDescription(index: number): Promise<void> {
      await this.sendToCamera(this.cdc.OPTRIX_Cdc2DetectionGetSettings(cameraPackets.askForCode(index)));
    }

    async AIClearModel(): Promise<null | undefined> {
      log.debug('AIClearModel');
      // Null means that there was no connection. Undefined means that the request was tried, even
      // if it failed.
      if (!this.isConnected) return null;
      await this.request(this.cdc.OPTRIX_Cdc2ClearModel()).catch((error) => log.debug(error));
      return undefined;
    }
    async AIGetModel(): Promise<AIModelMetadata | null> {
      return this.isConnected ? readModel(await this.ask(this.cdc.OPTRIX_Cdc2GetModel())) : null;
    }
    async AIGetDetectedObjects(): Promise<DetectedObject[] | null> {
      return this.isConnected ? readDetectedObjects(await this.ask(this.cdc.OPTRIX_Cdc2GetObjects())) : null;
    }

    AISetSensorOverlay(enable: boolean): Promise<void> {
      return this.setSwitch('AISetSensorOverlay', '_FlagSensorOverlayEnabled', enable);
    }
    AISetTagDetection(enable: boolean): Promise<void> {
      return this.setSwitch('AISetTagDetection', '_FlagTagDetectionEnabled', enable);
    }
    AISetObjectDetection(enable: boolean): Promise<void> {
      return this.setSwitch('AISetObjectDetection', '_FlagObjectDetectionEnabled', enable);
    }

    private async setSwitch(operation: string, name: Switch, enable: boolean): Promise<void> {
      // Both conditions are needed. On a new connection, switching off something that is already
      // false still sends once; after the camera takes it, the same call again is skipped.
      if (this.flagsSentSinceConnection && this[name] === enable)
        return log.debug(`${operation} - no change`);
      // Stored before sending, because `AISendFlags` reads the fields. If the send fails the
      // marker turns false, so repeating the same call tries again.
      this[name] = enable;
      await this.AISendFlags();
    }

    /**
     * The order is tags, objects, overlay, which is not the order of the fields above. All three
     * are booleans, so the type checker would not notice a swap.
     */
    private switchesRequest(tags: boolean, objects: boolean, overlay: boolean): OrvaneCDCMessage {
      const packet = cameraPackets.switches(tags, objects, overlay);
      log.debug('enable_flags:', packet[3]);
      return this.cdc.OPTRIX_Cdc2Settings(packet);
    }

    async AISendFlags(): Promise<void> {
      // Changing one switch resends the other two as well. The result overwrites the marker, so a
      // failure also undoes an earlier success.
      this.flagsSentSinceConnection = await this.sendToCamera(
        this.switchesRequest(
          this._FlagTagDetectionEnabled,
          this._FlagObjectDetectionEnabled,
          this._FlagSensorOverlayEnabled,
        ),
      );
    }

    /**
     * Builds the same request from the arguments alone: the stored switches and the marker are
     * neither read nor changed. Only the frame's bytes go to `sender`, and a rejection is dropped.
     */
    async AISendFlagsCustom(
      sender: Sender,
      tags: boolean,
      objects: boolean,
      overlay: boolean,
    ): Promise<void> {
      await sender(this.switchesRequest(tags, objects, overlay).data).catch(() => {});
    }

    /** For a camera's own "connectionStateChange": one that has just been connected starts with everything off. */
    onAIConnectionStateChange(): void {
      // The event also reports a lost connection, when there is nothing to send to.
      if (!this.isConnected) return;
      this._FlagSensorOverlayEnabled =
        this._FlagTagDetectionEnabled =
        this._FlagObjectDetectionEnabled =
          false;
      // Sent even if the fields were false before, so that the camera and the fields agree. It is
      // not awaited, so the marker changes only once the answer is in.
      void this.AISendFlags();
    }
  }
  return CameraSettings;
}
