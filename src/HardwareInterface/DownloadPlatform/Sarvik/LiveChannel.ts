/**
 * The Bluetooth channel on which the camera robot takes live commands. A request is its type, an id of two bytes, low
 * first, and its data; a report is a type, the id that it answers and one byte, 0 for success.
 */
import { utf8 } from '@pelmora/device-link';
import { DispatcherEvent } from '../../../dispatcher';
import { NoBrainConnectedError, OperationNotSupportedError } from '../../types/HWErrors';

enum LiveMessage {
  /** One command line. Acknowledged when the robot has taken it. */
  script = 0x20,
  /** Forgets what happened on a port. Acknowledged. */
  clearPortEvents = 0x21,
  /** From the robot: the command of this id is over. */
  finished = 0x22,
  /** Ends all commands and stops the wheels. Not acknowledged. */
  stopEngine = 0x23,
  /** One byte: the mode. Not acknowledged. */
  sensorMode = 0x30,
  /** Four axes, then one bit for each button. Not acknowledged. */
  controllerValues = 0x40,
  /** A preset's number, or one port's device. Both are acknowledged. */
  configPreset = 0x50,
  portConfig = 0x51,
}

const SUCCESS = 0;
/** The id of every request that is no command line. */
const NO_ID = 0;
/** So long, in milliseconds, an acknowledgement may take. */
const answerLimit = 3000;

export interface CommandReport {
  id: number;
  isSuccess: boolean;
}

interface Radio {
  isConnected(): boolean;
  write(bytes: Uint8Array): Promise<void>;
}

export class LiveChannel {
  readonly commandFinished = new DispatcherEvent<CommandReport>();
  readonly linkLost = new DispatcherEvent();
  /**
   * A command's answer is known by its id, also when it comes late. Requests without an id are answered in the order in which
   * they were made.
   */
  private readonly waits = new Set<{ id: number; end(acceptedType?: number): void }>();

  constructor(private readonly radio: Radio) {}

  get isConnected(): boolean {
    return this.radio.isConnected();
  }

  executeScriptCommand(command: string, uuid: number): Promise<boolean> {
    return this.ask(LiveMessage.script, uuid, utf8(command), 'error sending command to device');
  }
  /** Nobody waits for their acknowledgements. */
  async executeScriptCommands(commands: string[]): Promise<true> {
    for (const command of commands)
      await this.send(LiveMessage.script, NO_ID, utf8(command), 'error sending commands to device');
    return true;
  }
  stopScriptEngine(): Promise<true> {
    return this.send(LiveMessage.stopEngine, NO_ID, [], 'error sending command to device');
  }

  // The rest of what the small robots take over Bluetooth.

  setConfigPreset(preset: number): Promise<boolean> {
    return this.ask(LiveMessage.configPreset, NO_ID, [preset], 'error sending config to device');
  }
  setConfigForPort(port: number, deviceType: number, flags: number, limitPct = 66, limitMax = 750) {
    const data = [port, deviceType, flags, limitPct, limitMax & 0xff, limitMax >> 8];
    return this.ask(LiveMessage.portConfig, NO_ID, data, 'error sending config to device');
  }
  clearPortEvents(port: number): Promise<boolean> {
    return this.ask(LiveMessage.clearPortEvents, NO_ID, [port], 'error clearing port event');
  }
  setEyeSensorMode(mode: number): Promise<true> {
    return this.send(LiveMessage.sensorMode, NO_ID, [mode], 'error sending sensor mode to device');
  }
  sendControllerValues(leftX: number, leftY: number, rightX: number, rightY: number, buttons: boolean[]) {
    const bitMap = buttons.reduce((bits, isDown, index) => bits | (Number(isDown) << index), 0);
    const data = [leftX, leftY, rightX, rightY, bitMap];
    return this.write(LiveMessage.controllerValues, NO_ID, data, 'error sending command to device');
  }
  sendControllerButton = () => Promise.reject(new OperationNotSupportedError('sendControllerButton'));
  sendControllerJoystickPreset = () =>
    Promise.reject(new OperationNotSupportedError('sendControllerJoystickPreset'));

  /** Ends with the robot's answer; with false when none comes in time or the robot is lost. */
  private async ask(
    type: LiveMessage,
    id: number,
    data: Iterable<number>,
    failure: string,
  ): Promise<boolean> {
    if (!this.isConnected) throw new NoBrainConnectedError();
    const wait = { id, end: (_acceptedType?: number) => {} };
    this.waits.add(wait);
    const answer = new Promise<boolean>((resolve) => {
      const limit = setTimeout(() => wait.end(), answerLimit);
      wait.end = (acceptedType) => {
        clearTimeout(limit);
        this.waits.delete(wait);
        resolve(acceptedType === type);
      };
    });
    const sent = this.send(type, id, data, failure).catch((error: unknown) => {
      // A message that was not sent gets no answer.
      this.waits.delete(wait);
      throw error;
    });
    return Promise.race([answer, sent.then(() => answer)]);
  }

  private async send(type: LiveMessage, id: number, data: Iterable<number>, failure: string): Promise<true> {
    if (!this.isConnected) throw new NoBrainConnectedError();
    return this.write(type, id, data, failure);
  }

  private async write(type: LiveMessage, id: number, data: Iterable<number>, failure: string): Promise<true> {
    await this.radio.write(Uint8Array.of(type, id & 0xff, id >> 8, ...data)).catch((cause: unknown) => {
      throw new Error(failure, { cause });
    });
    return true;
  }

  receive([type, low = 0, high = 0, ackByte]: Uint8Array): void {
    const report = { id: low | (high << 8), isSuccess: ackByte === SUCCESS };
    if (type === LiveMessage.finished) this.commandFinished.fire(report);
    else [...this.waits].find(({ id }) => id === report.id)?.end(report.isSuccess ? type : undefined);
  }

  endWaits(): void {
    for (const { end } of [...this.waits]) end();
    this.linkLost.fire();
  }
}
