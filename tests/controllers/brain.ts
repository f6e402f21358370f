/** A stand-in for a brain of Kelda, Torra or Mibo 2, and for the other devices that keep files and take firmware. */
import {
  FACTORY_SPECIALS,
  FILE_TARGETS,
  FLASH_FAILED_PERCENT,
  LOADER_FLAGS,
  OPTIONS,
  PYTHON_FILE_TYPE,
  PYTHON_VM_FILE,
  USB_PRODUCT,
  VID,
} from '../../packages/device-link/protocol/values';
import { type Handlers, ok, refusals, StandInDevice, type Version } from './device';
import { nameBlock, type StoredFile, Volumes } from './files';
import type { Rover } from './rover';
import { little, readText, textBytes } from './wire';

export interface BrainOptions {
  name?: string;
  team?: string;
  firmware?: Version;
  golden?: Version;
  battery?: number;
  serial?: number;
  /** It has no firmware that starts, and waits for some. */
  inUpdateMode?: boolean;
}

export interface Program {
  /** Counted from 0. */
  slot: number;
  name: string;
  image: Uint8Array;
  /** The image is Python text. */
  isPython: boolean;
  /** The keys of its description, without their groups. */
  description: Record<string, string>;
}

export interface RunningProgram {
  input?(text: string): void;
  stop?(): void;
}

/** Runs a program: prints through `print`, and calls `end` when the program is over by itself. */
export type ProgramRunner = (
  program: Program,
  brain: { print(text: string): void; end(): void },
) => RunningProgram;

/** A stand-in's firmware image begins with its version. */
export const versionOfImage = (image: Uint8Array) => [...image.subarray(0, 4)] as Version;

export class Brain extends StandInDevice {
  readonly productId: number;
  readonly settings: Record<string, string>;
  firmware: Version;
  golden: Version;
  battery: number;
  serial: number;
  inUpdateMode: boolean;
  /** Byte 10 of the version reply. */
  productFlags = 0;
  readonly volumes = new Volumes({
    write: (file) => this.writeMemory(file),
    read: (file) => this.readMemory(file),
  });
  /** What was programmed into each target other than the file system. */
  readonly flash = new Map<number, Uint8Array>();
  /** The percentages that the flash programming tells before it is done. */
  flashSteps = [0, 50];
  /** Without one, a program runs until it is stopped and prints nothing. */
  runner: ProgramRunner = () => ({});
  /** What its programs move, where somebody watches. */
  rover?: Rover;
  running?: Program;
  /** All that was typed to running programs. */
  typed = '';
  /** Set while somebody fetches the output with requests, in place of the user port. */
  unread?: number[];
  private run?: RunningProgram;
  private programming?: { file: StoredFile; steps: number[] };

  constructor(
    readonly type: keyof typeof USB_PRODUCT = 'Kelda',
    options: BrainOptions = {},
  ) {
    super();
    this.productId = USB_PRODUCT[type];
    this.settings = { robotname: options.name ?? 'Robo', teamnumber: options.team ?? '4711' };
    this.firmware = options.firmware ?? [1, 1, 1, 0];
    this.golden = options.golden ?? [1, 0, 0, 0];
    this.battery = options.battery ?? 87;
    this.serial = options.serial ?? 0x1234abcd;
    this.inUpdateMode = options.inUpdateMode ?? false;
  }

  /** A description and an image of one base name make a program. */
  get programs(): Program[] {
    return this.volumes.files.flatMap(({ vid, name, bytes }) => {
      const image =
        vid === VID.USER && name.endsWith('.ini') && this.volumes.find(vid, name.replace(/ini$/, 'bin'));
      if (!image) return [];
      const description = Object.fromEntries(
        [...readText(bytes).matchAll(/^(\w+)=(.*)$/gm)].map((line) => line.slice(1)),
      );
      const isPython = image.type === PYTHON_FILE_TYPE;
      return {
        slot: Number(description.slot),
        name: description.name,
        image: image.bytes,
        isPython,
        description,
      };
    });
  }

  print(text: string): void {
    if (this.unread) this.unread = this.unread.concat(textBytes(text));
    else this.user.say(textBytes(text));
  }

  /** As its own buttons do. Answers whether there was something to run. */
  start(slot: number): boolean {
    const program = this.programs.findLast((each) => each.slot === slot);
    const hasVM = this.type === 'Sarvik' || this.volumes.files.some(({ name }) => name === PYTHON_VM_FILE);
    if (!program || (program.isPython && !hasVM)) return false;
    this.stop();
    this.running = program;
    this.rover?.begin();
    const whileRunning =
      <Args extends unknown[]>(work: (...args: Args) => void) =>
      (...args: Args) =>
        this.running === program && work(...args);
    this.run = this.runner(program, {
      print: whileRunning((text: string) => this.print(text)),
      end: whileRunning(() => this.stop()),
    });
    return true;
  }

  stop(): void {
    const { run } = this;
    this.running = this.run = undefined;
    run?.stop?.();
    this.rover?.rest();
  }

  protected override hearUser(bytes: Uint8Array): void {
    if (!this.running || bytes.length === 0) return;
    const text = new TextDecoder().decode(bytes);
    this.typed += text;
    this.run?.input?.(text);
  }

  /** What its programs ask of the robot's library, such as "Motor.spin(FORWARD)". */
  hearCall(_call: string): void {}

  protected readMemory({ address, bytes }: StoredFile): Uint8Array {
    return bytes.map((_, at) => (address >>> 20) + at);
  }

  private writeMemory(file: StoredFile): void {
    if (file.target >= FILE_TARGETS.FILE_TARGET_A1) this.programming = { file, steps: [...this.flashSteps] };
    else this.flash.set(file.target, file.bytes);
  }

  private flashStatus(): number[] {
    const { file, steps = [] } = this.programming ?? {};
    const percent = steps.shift();
    if (percent === undefined || percent === FLASH_FAILED_PERCENT) this.programming = undefined;
    if (percent !== undefined) return [ok, 1, percent];
    if (file) this.flash.set(file.target, file.bytes);
    return [ok, 0, 100];
  }

  private boot(): void {
    const firmware =
      this.flash.get(FILE_TARGETS.FILE_TARGET_B1) ?? this.flash.get(FILE_TARGETS.FILE_TARGET_FLASH);
    const golden = this.flash.get(FILE_TARGETS.FILE_TARGET_B2);
    this.stop();
    this.programming = undefined;
    if (golden) this.golden = versionOfImage(golden);
    if (firmware) this.firmware = versionOfImage(firmware);
    this.inUpdateMode &&= !firmware;
  }

  private load(data: Uint8Array): number[] {
    const { vid, options, name } = nameBlock(data);
    this.log.push(options & OPTIONS.LOAD_STOP ? 'stop' : `run ${vid} ${name}`);
    if (options & OPTIONS.LOAD_STOP) this.stop();
    else if (vid === VID.USER) {
      if (!this.start(Number(/^___s_(\d\d)\.bin$/.exec(name)?.[1]))) return [refusals.CDC2_NACK_NO_FILE];
    } else if (vid !== VID.SYS && !this.volumes.find(vid, name)) return [refusals.CDC2_NACK_NO_FILE];
    return [ok];
  }

  protected readonly handlers: Handlers = {
    ...this.volumes.handlers,
    QUERY1: () => [0, 0, this.firmware[0], this.firmware[1], 0, 0, 1, 0, this.running ? 0x08 : 0],
    SYSTEM_VERSION: () => [...this.firmware.slice(0, 3), 2, this.firmware[3], 0, this.productFlags, 0],
    SYS_FLAGS: () => {
      const loader = this.inUpdateMode ? LOADER_FLAGS.updateMode : 0;
      return [ok, 0, loader, this.battery, this.running ? this.running.slot + 1 : 0];
    },
    SYS_STATUS: () => [
      ok,
      ...this.firmware,
      ...this.firmware,
      ...this.firmware,
      ...this.golden,
      ...little(this.serial),
    ],
    SYS_KV_LOAD: (data) => [ok, ...textBytes(this.settings[readText(data)] ?? ''), 0],
    SYS_KV_SAVE: (data) => {
      this.settings[readText(data)] = readText(data.subarray(data.indexOf(0) + 1));
      return [ok];
    },
    SYS_SCREEN_CAP: () => [ok],
    SYS_DASH_SEL: () => [ok],
    FILE_LOAD: (data) => this.load(data),
    FILE_USER_STAT: (data) => {
      const { bytes } = this.volumes.find(VID.USER, nameBlock(data).name) ?? {};
      const slot = this.programs.find(({ image }) => image === bytes)?.slot || 0;
      return [ok, slot, slot];
    },
    USER_READ: (data) => {
      this.unread ??= [];
      this.hearUser(data.subarray(2, 2 + data[1]!));
      return [ok, 1, ...this.unread.splice(0, 224)];
    },
    FACTORY_STATUS: () => this.flashStatus(),
    FACTORY_SPECIAL: ([special]) => {
      if (special !== FACTORY_SPECIALS.RESTART) return [refusals.CDC2_NACK_COMMAND];
      this.restart(() => this.boot());
      return [ok];
    },
  };
}
