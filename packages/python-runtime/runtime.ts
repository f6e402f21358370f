/** Real Python with robot calls that look blocking. Needs no page and no worker; the only module that loads `pyodide`. */
import type * as Pyodide from 'pyodide';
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
  hear_now(tell: (message: string) => void): void;
}

interface Turn {
  messages: RobotMessage[];
  /** Seconds until the next turn; null when only a message can wake the program. */
  delay: number | null;
  end: RunEnd['reason'] | null;
  error: PythonError;
}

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
  /** Fails only when Python itself has broken down. */
  readonly ended: Promise<RunEnd>;
  private settle!: { resolve(end: RunEnd): void; reject(error: unknown): void };
  private isOver = false;
  private isTurnDue = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly python: PythonSide,
    private readonly soon: (action: () => void) => void,
    private readonly hear: (message: RobotMessage) => void,
    program: PythonProgram,
  ) {
    this.ended = new Promise((resolve, reject) => {
      this.settle = { resolve, reject };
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
      this.settle.reject(error);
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
      this.settle.resolve(end === 'error' ? { reason: end, error } : { reason: end });
    } else if (delay === 0) this.turnSoon();
    // Timers cut off fractions, and a turn that comes too early has to wait a second time. They overflow after 24 days.
    else if (delay !== null)
      this.timer = setTimeout(() => this.turn(), Math.ceil(Math.min(delay, 3600) * 1000));
    for (const message of messages) this.hear(message);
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

  constructor(private readonly python: PythonSide) {
    python.hear_now((message) => this.current?.hearNow(message));
  }

  /** Compiles modules now, so that the first run that uses them begins sooner. */
  prepare(modules: PythonModules): void {
    this.python.prepare(JSON.stringify(modules));
  }

  /** One program runs at a time: an earlier one is stopped. `hear` gets each `ProgramMessage` and the modules' own. */
  start(program: PythonProgram, hear: (message: RobotMessage) => void): PythonRun {
    this.current?.stop();
    this.current = new PythonRun(this.python, this.soon, hear, program);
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

/** Takes seconds. Under Node, `files` are left out. */
export async function loadPythonRuntime(files?: PythonFiles): Promise<PythonRuntime> {
  const pyodide = await (files ? startInPage(files) : startInNode());
  const home = '/home/pyodide';
  pyodide.FS.mkdirTree(`${home}/pelmora_runtime`);
  for (const [path, source] of Object.entries(sources)) pyodide.FS.writeFile(`${home}/${path}`, source);
  const program = pyodide.pyimport('pelmora_runtime.program');
  const { prepare, start, receive, step, stop, turn, hear_now } = program;
  return new PythonRuntime({ prepare, start, receive, step, stop, turn, hear_now });
}
