/*
 * Sends settings to an AI camera over a device link and reads back its model and the objects it
 * sees. Packets are built by cameraPackets, wrapped into messages by the link's cdc and sent only
 * while the link is connected. The three switches for overlay, tags and objects are kept in fields
 * and travel together in one packet. The object also remembers for which connection they were
 * accepted, so that an unchanged switch is sent again only when the camera may not have it.
 */
import type { AIModelMetadata, DetectedObject } from '@pelmora/device-vocabulary';
import { deviceLoggerName, getLog } from '../log';
import { type CodeDescription, type ColorDescription, cameraPackets } from '../protocol/cameraPackets';
import { readDetectedObjects, readModel } from '../protocol/cameraReplies';
import type { OrvaneCDCMessage } from '../protocol/frames';
import type { DeviceConnection } from './DeviceConnection';
import type { DeviceLink } from './DeviceFiles';

const log = getLog(deviceLoggerName);

/** Takes the bytes of one request in place of the serial port, such as a Bluetooth link does. */
export type Sender = (frame: Uint8Array) => Promise<unknown>;

/**
 * Limits setSwitch to the three fields that it may read and write by name.
 */
type Switch = '_FlagSensorOverlayEnabled' | '_FlagTagDetectionEnabled' | '_FlagObjectDetectionEnabled';

/** The settings of an AI camera, on its own cable or built into a robot. None of them fails towards its caller. */
export class CameraSettings {
  _FlagSensorOverlayEnabled = false;
  _FlagTagDetectionEnabled = false;
  _FlagObjectDetectionEnabled = false;
  /**
   * The number of the connection on which the camera last accepted the switches, or undefined if
   * the last attempt failed. Nothing has to reset it after a reconnect: if it holds 4 and the link
   * is now at 5, the getter answers false.
   */
  private flagsSentTo?: number;

  constructor(private readonly link: DeviceLink & Pick<DeviceConnection, 'connectionNumber'>) {}

  get flagsSentSinceConnection(): boolean {
    return this.flagsSentTo === this.link.connectionNumber;
  }
  set flagsSentSinceConnection(areSent: boolean) {
    this.flagsSentTo = areSent ? this.link.connectionNumber : undefined;
  }

  /** Answers whether the camera took it. */
  private async sendToCamera(message: OrvaneCDCMessage): Promise<boolean> {
    // Without a connection nothing is asked. An empty answer counts as a refusal.
    return this.link.isConnected && Boolean(await this.link.ask(message));
  }

  /**
   * Completion is logged only if the camera took the packet. Callers get no sign of a refusal, as
   * the promise resolves either way.
   */
  private async describe(operation: string, packet: Uint8Array): Promise<void> {
    if (await this.sendToCamera(this.link.cdc.OPTRIX_Cdc2DetectionSettings(packet)))
      log.debug(`${operation} - completed`);
  }

  async AITriggerAutoWhiteBalance(): Promise<void> {
    if (!this.link.isConnected) return;
    // Unlike the calls through ask, this one handles a rejection itself, so that a failure ends in
    // the log and not at the caller.
    await this.link
      .request(this.link.cdc.OPTRIX_Cdc2Settings(cameraPackets.autoWhiteBalance()))
      .catch((error) => {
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
    await this.sendToCamera(this.link.cdc.OPTRIX_Cdc2DetectionGetSettings(cameraPackets.askForCode(index)));
  }

  /**
   * Null means that there was no connection. Undefined means that the request was made, even if it
   * failed, so it does not prove that the model is gone.
   */
  async AIClearModel(): Promise<null | undefined> {
    log.debug('AIClearModel');
    if (!this.link.isConnected) return null;
    await this.link.request(this.link.cdc.OPTRIX_Cdc2ClearModel()).catch((error) => log.debug(error));
    return undefined;
  }
  /**
   * Null without a connection; otherwise the result is whatever readModel makes of the answer.
   */
  async AIGetModel(): Promise<AIModelMetadata | null> {
    return this.link.isConnected ? readModel(await this.link.ask(this.link.cdc.OPTRIX_Cdc2GetModel())) : null;
  }
  async AIGetDetectedObjects(): Promise<DetectedObject[] | null> {
    return this.link.isConnected
      ? readDetectedObjects(await this.link.ask(this.link.cdc.OPTRIX_Cdc2GetObjects()))
      : null;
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
    // Both conditions are needed. A switch that already has the wanted value must still be sent if
    // the camera on this connection has not accepted the present set.
    if (this.flagsSentSinceConnection && this[name] === enable) return log.debug(`${operation} - no change`);
    // Stored before sending, so the wish survives a failure. The set then counts as not sent, and
    // the next call for any switch sends all three again.
    this[name] = enable;
    await this.AISendFlags();
  }

  /**
   * All three parameters are booleans, so the compiler does not notice a mix-up. The order is
   * tags, objects, overlay, which differs from that of the fields.
   */
  private switchesRequest(tags: boolean, objects: boolean, overlay: boolean): OrvaneCDCMessage {
    const packet = cameraPackets.switches(tags, objects, overlay);
    log.debug('enable_flags:', packet[3]);
    return this.link.cdc.OPTRIX_Cdc2Settings(packet);
  }

  async AISendFlags(): Promise<void> {
    this.flagsSentSinceConnection = await this.sendToCamera(
      this.switchesRequest(
        this._FlagTagDetectionEnabled,
        this._FlagObjectDetectionEnabled,
        this._FlagSensorOverlayEnabled,
      ),
    );
  }

  /**
   * Sends the bytes by another way than the link and therefore neither reads nor changes the
   * stored switches or the note of what was sent. A rejection by the sender is dropped.
   */
  async AISendFlagsCustom(sender: Sender, tags: boolean, objects: boolean, overlay: boolean): Promise<void> {
    await sender(this.switchesRequest(tags, objects, overlay).data).catch(() => {});
  }

  /** For a camera's own "connectionStateChange": one that has just been connected starts with everything off. */
  onAIConnectionStateChange(): void {
    if (!this.link.isConnected) return;
    // The fields are set to match a camera that has just started, and then sent, which also
    // records them as accepted for this connection. Whoever wants a switch on has to set it again
    // afterwards.
    this._FlagSensorOverlayEnabled = this._FlagTagDetectionEnabled = this._FlagObjectDetectionEnabled = false;
    void this.AISendFlags();
  }
}
