/** Real Python with robot calls that look blocking. Needs no page and no worker; the only module that loads `pyodide`. */
import type * as Pyodide from 'pyodide';
import { breakdown, lastError } from './lastError';
import {
  type PrintAction,
  type PythonError,
  type PythonFiles,
  type PythonModules,
  type PythonProgram,
  printedText,
  type RobotMessage,
  type RunEnd,
} from './messages';

const sources = import.meta.glob<string>('./pelmora_runtime/*.py', {
  query: '?raw',
  import: 'default',
  eager: true,
});

/** The functions of pelmora_runtime/program.py. Records cross as JSON, so that neither side holds the other's objects. */
interface PythonSide {
  prepare(modules: string): void;
  start(program: string): void;
  receive(message: string): void;
  step(keepsStepping: boolean): void;
  stop(): void;
  turn(): string;
  forget(): void;
  hear_now(tell: (message: string) => void): void;
}

interface Internals {
  memory: WebAssembly.Memory;
  /** Writes the calls that are under way, the innermost one first. Takes no memory. */
  _dump_traceback(): void;
}

interface Turn {
  messages: RobotMessage[];
  /** Seconds until the next turn; null when only a message can wake the program. */
  delay: number | null;
  end: RunEnd['reason'] | null;
  error: PythonError;
}

/** In bytes. A school's tablet has little more to give. */
const MOST_MEMORY = 2 ** 28;

/** Runs the action once the messages that wait have been heard, without the 4 ms that nested timers take. */
function createYield(): (action: () => void) => void {
  if (typeof setImmediate === 'function') return setImmediate;
  const waiting: (() => void)[] = [];
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => waiting.shift()?.();
  return (action) => {
    waiting.push(action);
    port2.postMessage(null);
  };
}

export class PythonRun {
  readonly ended: Promise<RunEnd>;
  /** Settles some time after `ended`. False when the program has left no room in Python for another one. */
  readonly forgotten: Promise<boolean>;
  private settle!: (end: RunEnd) => void;
  private settleForgotten!: (isPythonWhole: boolean) => void;
  private isOver = false;
  private isToBeForgotten = false;
  private isTurnDue = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly python: PythonSide,
    private readonly soon: (action: () => void) => void,
    private readonly hear: (message: RobotMessage) => void,
    private readonly lastWords: readonly string[],
    program: PythonProgram,
  ) {
    this.ended = new Promise((resolve) => {
      this.settle = resolve;
    });
    this.forgotten = new Promise((resolve) => {
      this.settleForgotten = resolve;
    });
    this.tell(() => python.start(JSON.stringify(program)));
  }

  /** A reply, a sensor record or a typed line. What is given right after the start is there before the first line runs. */
  receive(message: RobotMessage): void {
    this.tell(() => this.python.receive(JSON.stringify(message)));
  }

  /** Every thread runs up to its next block. */
  step(): void {
    this.tell(() => this.python.step(true));
  }

  resume(): void {
    this.tell(() => this.python.step(false));
  }

  /** No further line of the program runs, not even of a `finally`. */
  stop(): void {
    this.tell(() => this.python.stop());
    this.turn();
  }

  private attempt<T>(action: () => T): T | undefined {
    if (this.isOver) return undefined;
    try {
      return action();
    } catch (error) {
      this.isOver = true;
      this.settle({ reason: 'error', error: lastError(breakdown(error), this.lastWords) });
      this.settleForgotten(false);
      return undefined;
    }
  }

  private tell(action: () => void): void {
    this.attempt(action);
    this.turnSoon();
  }

  /** In the middle of a turn. */
  hearNow(message: string): void {
    if (!this.isOver) this.hear(JSON.parse(message));
  }

  private turnSoon(): void {
    if (this.isTurnDue || this.isOver) return;
    this.isTurnDue = true;
    this.soon(() => {
      this.isTurnDue = false;
      this.turn();
    });
  }

  private turn(): void {
    clearTimeout(this.timer);
    const turn = this.attempt((): Turn => JSON.parse(this.python.turn()));
    if (!turn) return;
    const { messages, delay, end, error } = turn;
    if (end) {
      this.isOver = true;
      this.settle(
        end === 'error'
          ? { reason: end, error: error.line ? error : lastError(error, this.lastWords) }
          : { reason: end },
      );
    } else if (delay === 0) this.turnSoon();
    // Timers cut off fractions, and a turn that comes too early has to wait a second time. They overflow after 24 days.
    else if (delay !== null)
      this.timer = setTimeout(() => this.turn(), Math.ceil(Math.min(delay, 3600) * 1000));
    for (const message of messages) this.hear(message);
    if (!end) return;
    this.isToBeForgotten = true;
    if (error?.name === 'MemoryError') this.settleForgotten(false);
    this.soon(() => this.forget());
  }

  /**
   * Takes time after a program with much in it. The page hears of the end before, since it stops the robot then, and takes a worker
   * that is slow to answer Stop for stuck.
   */
  forget(): void {
    if (!this.isToBeForgotten) return;
    this.isToBeForgotten = false;
    try {
      this.python.forget();
      this.settleForgotten(true);
    } catch {
      this.settleForgotten(false);
    }
  }
}

export interface RunResult {
  end: RunEnd;
  /** The console's text at the end. */
  output: string;
  /** All but the printed text, in order. */
  messages: RobotMessage[];
}

export class PythonRuntime {
  private readonly soon = createYield();
  private current?: PythonRun;

  constructor(
    private readonly python: PythonSide,
    private readonly lastWords: string[],
  ) {
    python.hear_now((message) => this.current?.hearNow(message));
  }

  /** Compiles modules now, so that the first run that uses them begins sooner. */
  prepare(modules: PythonModules): void {
    this.python.prepare(JSON.stringify(modules));
  }

  /** One program runs at a time: an earlier one is stopped. `hear` gets each `ProgramMessage` and the modules' own. */
  start(program: PythonProgram, hear: (message: RobotMessage) => void): PythonRun {
    this.current?.stop();
    this.current?.forget();
    // An earlier program may have gone on after them.
    this.lastWords.length = 0;
    this.current = new PythonRun(this.python, this.soon, hear, this.lastWords, program);
    return this.current;
  }

  /** Runs a program to its end, by default in virtual time and for a minute of it at most. */
  async run(
    program: PythonProgram,
    hear?: (message: RobotMessage, run: PythonRun) => void,
  ): Promise<RunResult> {
    let output = '';
    const messages: RobotMessage[] = [];
    const run = this.start({ virtualTime: true, timeLimit: 60, ...program }, (message) => {
      if (message.command === 'PrintUpdate') output = printedText(message.actions as PrintAction[], output);
      else messages.push(message);
      hear?.(message, run);
    });
    const end = await run.ended;
    return { end, output, messages };
  }
}

/** Python asks for two files by their names, and gets what the page has fetched: a server may call them what it likes. */
async function startInPage({ folder, engine, library }: PythonFiles): Promise<Pyodide.PyodideInterface> {
  const [{ loadPyodide, lockFileContents }, { default: createPyodideModule }] = await Promise.all([
    import(/* @vite-ignore */ `${folder}pyodide.js`),
    import(/* @vite-ignore */ `${folder}pyodide.asm.js`),
  ]);
  const [engineURL, stdLibURL] = [engine, library].map((file) => URL.createObjectURL(file));
  try {
    return await loadPyodide({
      lockFileContents,
      createPyodideModule,
      // The engine's name is written behind this, and no part of the address any more.
      indexURL: `${engineURL}#`,
      stdLibURL,
      jsglobals: Object.create(null),
    });
  } finally {
    for (const url of [engineURL, stdLibURL]) URL.revokeObjectURL(url!);
  }
}

async function startInNode(): Promise<Pyodide.PyodideInterface> {
  // No build takes it along.
  const name = 'pyodide';
  const { loadPyodide }: typeof Pyodide = await import(/* @vite-ignore */ name);
  return loadPyodide({ jsglobals: Object.create(null) });
}

/** Python itself takes up to four gigabytes, and from two on what it says is no text any more. */
function limitMemory({ memory, _dump_traceback }: Internals, lastWords: readonly string[]): void {
  const grow = memory.grow.bind(memory);
  memory.grow = (pages) => {
    if (memory.buffer.byteLength + pages * 2 ** 16 <= MOST_MEMORY) return grow(pages);
    // Where the program is now, Python has no room to remember.
    if (lastWords.length === 0) _dump_traceback();
    throw new RangeError('Python has all the memory that it gets');
  };
}

/** Takes seconds. Under Node, `files` are left out. */
export async function loadPythonRuntime(files?: PythonFiles): Promise<PythonRuntime> {
  const pyodide = await (files ? startInPage(files) : startInNode());
  const lastWords: string[] = [];
  // What programs print goes another way.
  pyodide.setStdout({ batched: (line) => lastWords.push(line) });
  limitMemory((pyodide as unknown as { _module: Internals })._module, lastWords);
  const home = '/home/pyodide';
  pyodide.FS.mkdirTree(`${home}/pelmora_runtime`);
  for (const [path, source] of Object.entries(sources)) pyodide.FS.writeFile(`${home}/${path}`, source);
  const program = pyodide.pyimport('pelmora_runtime.program');
  const { prepare, start, receive, step, stop, turn, forget, hear_now } = program;
  return new PythonRuntime({ prepare, start, receive, step, stop, turn, forget, hear_now }, lastWords);
}
