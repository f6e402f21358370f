/**
 * The Bluetooth channel on which the camera robot takes live commands. A request is its type, an id of two bytes, low
 * first, and its data; a report is a type, the id that it answers and one byte, 0 for success.
 */
import { DispatcherEvent } from '../../../dispatcher';
import { NoBrainConnectedError } from '../../types/HWErrors';

export enum LiveMessage {
  /** One command line. Acknowledged when the robot has taken it. */
  script = 0x20,
  /** From the robot: the command of this id is over. */
  finished = 0x22,
  /** Ends all commands and stops the wheels. Not acknowledged. */
  stopEngine = 0x23,
}

const SUCCESS = 0;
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
  /** By command id: a late answer is never taken for the next command's. */
  private readonly ackHandlers = new Map<number, (isAccepted: boolean) => void>();

  constructor(private readonly radio: Radio) {}

  get isConnected(): boolean {
    return this.radio.isConnected();
  }

  /** Ends with the robot's answer; with false when none comes in time, or the robot is lost. */
  async executeScriptCommand(command: string, uuid: number): Promise<boolean> {
    if (!this.isConnected) throw new NoBrainConnectedError();
    this.ackHandlers.get(uuid)?.(false);
    const answer = new Promise<boolean>((resolve) => {
      const limit = setTimeout(() => end(false), answerLimit);
      const end = (isAccepted: boolean) => {
        clearTimeout(limit);
        this.ackHandlers.delete(uuid);
        resolve(isAccepted);
      };
      this.ackHandlers.set(uuid, end);
    });
    const sent = this.send(LiveMessage.script, uuid, new TextEncoder().encode(command)).catch(
      (cause: unknown) => {
        throw new Error('error sending command to device', { cause });
      },
    );
    return Promise.race([answer, sent.then(() => answer)]);
  }

  stopScriptEngine(): Promise<void> {
    return this.send(LiveMessage.stopEngine, 0);
  }

  private send(type: LiveMessage, id: number, data = new Uint8Array()): Promise<void> {
    return this.radio.write(Uint8Array.of(type, id & 0xff, id >> 8, ...data));
  }

  receive([type, low = 0, high = 0, ackByte]: Uint8Array): void {
    const report = { id: low | (high << 8), isSuccess: ackByte === SUCCESS };
    if (type === LiveMessage.finished) this.commandFinished.fire(report);
    else this.ackHandlers.get(report.id)?.(report.isSuccess && type === LiveMessage.script);
  }

  endWaits(): void {
    for (const end of [...this.ackHandlers.values()]) end(false);
    this.linkLost.fire();
  }
}
