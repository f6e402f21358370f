import {
  type BlockArgs,
  type BlockUtility,
  Cast,
  type Extension,
  type ExtensionBlock,
  type ExtensionInfo,
  type Primitive,
  type Runtime,
} from '@pelmora/blockvm';
import { PRINTCONSOLECONTROLLER } from '../../controls/console';
import { DispatcherEvent } from '../../dispatcher';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getInterface } from '../../HardwareInterface/HWInterface';
import { type DeviceConnectionState, takesCommands } from '../../HardwareInterface/types/HWEnums';
import { getLogger } from '../../logger';
import { waitms } from './utils/helpers';
import { ProgramTimer } from './utils/ProgramTimer';
import { getPrintConsoleColor, printed, TypedNumber } from './utils/printing';
import { BlockTypes } from './utils/types';

const log = getLogger('ExtensionBase');

/** More new lines than this, each within so many milliseconds of the last, and the program pauses for the console. */
const BURST = { lines: 10, gap: 10, pause: 5 };

const loops = [
  'control_repeat',
  'control_repeat_until',
  'control_while',
  'control_for_each',
  'control_forever',
];

/** The names of an extension's methods that can run a block. */
type Method<Of> = {
  [Name in keyof Of & string]: Of[Name] extends (args: BlockArgs, util: BlockUtility) => unknown
    ? Name
    : never;
}[keyof Of & string];

/** Writes blocks of one kind as rows: the type without the line's prefix, and the method that runs it. */
export const extensionRows =
  <Of>(prefix: string) =>
  (blockType: ExtensionBlock['blockType']) =>
  (rows: Record<string, Method<Of>>): ExtensionBlock[] =>
    Object.entries(rows).map(([name, func]) => ({ opcode: prefix + name, blockType, func }));

/** The blocks that every live robot has: timer, console and break. */
export function sharedBlocks(prefix: string): ExtensionBlock[] {
  const rowsOf = extensionRows<ExtensionBase>(prefix);
  return [
    ...rowsOf(BlockTypes.REPORTER)({ sensing_timer_value: 'sensingTimer' }),
    ...rowsOf(BlockTypes.COMMAND)({
      sensing_reset_timer: 'sensingResetTimer',
      console_print: 'looksPrint',
      console_next_row: 'looksNextRow',
      console_clear: 'looksClear',
      console_set_print_precision: 'looksSetPrintPrecision',
      console_set_font_color: 'looksSetTextColor',
    }),
    { opcode: 'control_break', blockType: BlockTypes.COMMAND, func: 'controlBreak' },
  ];
}

/** What a line's blocks do when a program runs live on the robot. The block machine asks for them by `getInfo`. */
export abstract class ExtensionBase implements Extension {
  /** What runs each block, by the block's type. */
  primitives: Record<string, Primitive> = {};
  /** Decimals of printed numbers, as a number or its text. */
  printPrecision?: number | string;
  /** The program has said how many there are to be: that goes for typed numbers, too. */
  private hasRounded = false;
  readonly readyEvent = new DispatcherEvent();
  /** The robot is there: timers may start their scripts. */
  isReady = false;
  readonly timer = new ProgramTimer();
  private linesCalled = 0;
  private lastSent = performance.now();

  constructor(readonly runtime: Runtime) {
    runtime.on('PROJECT_START', () => this.setExtensionDefaults());
  }

  /** Every run starts alike, whatever the one before has set. */
  setExtensionDefaults(): void {
    // Whole numbers, as the same blocks print them when they run as Python.
    this.printPrecision = 0;
    this.hasRounded = false;
    this.timer.reset();
  }

  protected setReady(isReady: boolean): void {
    const wasReady = this.isReady;
    this.isReady = isReady;
    if (isReady && !wasReady) this.readyEvent.fire();
  }

  /** For a robot behind the platform interface: it is ready while that takes commands. */
  protected followConnection(stateNow = getInterface().then((found) => found?.connectionState)): void {
    const follow = (state: DeviceConnectionState) => this.setReady(takesCommands(state));
    GlobalEventSystem.on('HWInterface.ConnectionStateChange', follow);
    // This is made when the first program is loaded: the robot has most likely been there for a while.
    void stateNow.then((state) => state !== undefined && follow(state));
  }

  abstract getInfo(): ExtensionInfo;

  protected buildPrimitives(): void {
    this.primitives = {};
    for (const entry of this.getInfo().blocks ?? []) {
      if (typeof entry === 'string') continue;
      const { opcode, func } = entry;
      const run = typeof func === 'string' ? (this as unknown as Record<string, unknown>)[func] : func;
      if (func === undefined) log.debug('no function for', opcode);
      else if (typeof run === 'function') this.primitives[opcode] = run.bind(this);
      else log.warn('unexpected type for function', entry);
    }
  }

  // The program's timer.

  /** Seconds. */
  sensingTimer(): number {
    return this.timer.getTime() / 1000;
  }

  sensingResetTimer(): void {
    this.timer.reset();
  }

  // The console.

  looksPrint({ DATA, andsetcursortonextrow_mutator: toNextRow }: BlockArgs): void {
    const value = !(DATA instanceof TypedNumber) ? DATA : this.hasRounded ? Number(DATA) : DATA.typed;
    PRINTCONSOLECONTROLLER.addText(printed(value, this.printPrecision));
    if (Cast.toBoolean(toNextRow)) void this.looksNextRow();
  }

  /** A program that prints without end must leave the page time to show it. */
  looksNextRow(): Promise<void> | undefined {
    PRINTCONSOLECONTROLLER.addNewLine();
    const now = performance.now();
    this.linesCalled = now - this.lastSent > BURST.gap ? 0 : this.linesCalled + 1;
    this.lastSent = now;
    if (this.linesCalled <= BURST.lines) return undefined;
    this.linesCalled = 0;
    return waitms(BURST.pause);
  }

  looksClear(): void {
    PRINTCONSOLECONTROLLER.clearConsole();
  }

  looksSetPrintPrecision({ PRECISION }: BlockArgs): void {
    this.printPrecision = String(PRECISION);
    this.hasRounded = true;
  }

  looksSetTextColor({ COLOR }: BlockArgs): void {
    PRINTCONSOLECONTROLLER.setConsoleTextColor(getPrintConsoleColor(COLOR));
  }

  // Loops.

  /** Leaves the innermost loop, with every decision and My Block between. Outside of a loop it does nothing. */
  controlBreak(_args: BlockArgs, { thread }: BlockUtility): void {
    const { stack, blockContainer } = thread;
    let loop = stack.length - 2;
    while (loop >= 0 && !loops.includes(blockContainer.getBlock(stack[loop] ?? '')?.opcode ?? '')) loop -= 1;
    if (loop < 0) return;
    while (stack.length > loop + 1) thread.popStack();
    thread.goToNextBlock();
  }
}
