/** What all stand-in devices have: a cable, an admin and a user line, a table of commands, and troubles to order. */
import {
  CDC2_ACK_TYPES,
  type Command,
  ECMDS,
  ECMDS_CTRL,
  RAW_COMMANDS,
  TYPES,
} from '../../packages/device-link/protocol/values';
import { Line, type Request, RequestReader, replyTo, textBytes } from './wire';

export type Version = [major: number, minor: number, build: number, beta: number];
export type CommandName = keyof (typeof TYPES & typeof ECMDS & typeof ECMDS_CTRL & typeof RAW_COMMANDS);
/** Answers the reply's data; nothing keeps silent. */
export type Handlers = Partial<Record<CommandName, (data: Uint8Array) => number[] | undefined>>;

/**
 * - `silence`: the request is lost. `refuse`: it is refused. `unplug`: the cable is pulled as it arrives.
 * - `garbage`: text and the beginning of a frame come before the reply. `torn`: half the reply comes.
 * - `damaged`: one byte of the reply is changed. A number: the reply comes so many milliseconds late.
 */
export type Trouble = 'silence' | 'refuse' | 'unplug' | 'garbage' | 'torn' | 'damaged' | number;

export const { CDC2_ACK: ok, ...refusals } = CDC2_ACK_TYPES;

function nameOf({ form, type, command }: Request): CommandName | undefined {
  const extended = type === TYPES.CTRL_CDC.cmd ? ECMDS_CTRL : ECMDS;
  const table: Record<string, Command> = { raw: RAW_COMMANDS, simple: TYPES, extended }[form];
  return Object.keys(table).find((name) => table[name]!.cmd === command) as CommandName | undefined;
}

export abstract class StandInDevice {
  abstract readonly productId: number;
  readonly admin = new Line((bytes) => this.hear(bytes));
  readonly user = new Line((bytes) => this.hearUser(bytes));
  /** The names of the requests that arrived, in order. */
  readonly log: string[] = [];
  /** Commands that a test or a later kind of device adds or replaces. */
  readonly extra: Handlers = {};
  /** Milliseconds that a restart takes. */
  restartTime = 300;
  isPlugged = true;
  /** It has hung itself up: its cable is in, and it answers nothing. */
  isHung = false;
  private isRestarting = false;
  private readonly watchers: (() => void)[] = [];
  private reader = new RequestReader();
  private troubles: { name: CommandName; trouble: Trouble; skip: number }[] = [];

  protected abstract readonly handlers: Handlers;

  /** Its serial ports, the admin port first; none while it is off the bus. */
  get lines(): Line[] {
    return this.isOnBus ? [this.admin, this.user] : [];
  }
  get isOnBus(): boolean {
    return this.isPlugged && !this.isRestarting;
  }

  /** Tells whenever it comes onto the bus or leaves it. */
  watch(watcher: () => void): void {
    this.watchers.push(watcher);
  }

  unplug(): void {
    this.isPlugged = false;
    this.changed();
  }
  plug(): void {
    this.isPlugged = true;
    this.changed();
  }

  /** Leaves the bus when its last reply is out, and comes back. `meanwhile` runs while it is away. */
  restart(meanwhile: () => void = () => {}): void {
    setTimeout(() => {
      this.isRestarting = true;
      this.changed();
      meanwhile();
      setTimeout(() => {
        this.isRestarting = false;
        this.changed();
      }, this.restartTime);
    }, this.admin.latency + 10);
  }

  protected changed(): void {
    this.reader = new RequestReader();
    this.admin.cut();
    this.user.cut();
    for (const watcher of this.watchers) watcher();
  }

  /** Once, at the request of that name after `skip` others of it. */
  trouble(name: CommandName, trouble: Trouble, skip = 0): void {
    this.troubles.push({ name, trouble, skip });
  }

  /** Forgets the troubles that have not come yet. */
  calm(): void {
    this.troubles = [];
  }

  private troubleFor(name?: CommandName): Trouble | undefined {
    const due = this.troubles.filter((each) => each.name === name).find((each) => each.skip-- <= 0);
    this.troubles = this.troubles.filter((each) => each !== due);
    return due?.trouble;
  }

  protected hearUser(_bytes: Uint8Array): void {}

  protected hear(bytes: Uint8Array): void {
    if (this.isHung) return;
    for (const request of this.reader.read(bytes)) {
      const name = nameOf(request);
      this.log.push(name ?? `unknown ${request.command}`);
      const trouble = this.troubleFor(name);
      if (trouble === 'unplug') this.unplug();
      if (trouble === 'unplug' || trouble === 'silence') continue;
      const data = trouble === 'refuse' ? [refusals.CDC2_NACK] : this.answer(request, name);
      if (data) this.reply(replyTo(request, data), trouble);
    }
  }

  answer(request: Request, name?: CommandName): number[] | undefined {
    if (request.isDamaged) return [refusals.CDC2_NACK_PACKET_CRC];
    const handler = name && (this.extra[name] ?? this.handlers[name]);
    if (handler) return handler(request.data);
    return request.form === 'extended' ? [refusals.CDC2_NACK_COMMAND] : undefined;
  }

  private reply(frame: number[], trouble?: Trouble): void {
    if (trouble === 'garbage')
      this.admin.say([...textBytes('speed: 50\n'), ...frame.slice(0, 3), 0xff, 0xff, 0xaa]);
    if (trouble === 'damaged') frame[frame.length - 3]! ^= 0x10;
    const sent = trouble === 'torn' ? frame.slice(0, -3) : frame;
    this.admin.say(sent, typeof trouble === 'number' ? trouble : 0);
  }
}
