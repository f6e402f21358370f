/** What a page and its Python worker say to each other. Every message names its kind in the field `command`. */

export enum InterpreterState {
  init = 0,
  loading = 1,
  running = 2,
  /** Idle, and ready to take a program. */
  stopped = 3,
  /** A stepped program waits for the next step. */
  paused = 4,
  /** The run waits for something else to be ready. */
  waiting = 5,
  /** There is no worker. */
  notRunning = 6,
}

export enum PyWorkerHighlightState {
  none = 0,
  active = 1,
  queued = 2,
}

/** Each member's name is a colour that the console knows. */
export enum PyWorkerPrintColorEnum {
  black = 0,
  red = 1,
  green = 2,
  blue = 3,
  white = 4,
  yellow = 5,
  orange = 6,
  purple = 7,
  cyan = 8,
}

export type PrintAction =
  | { action: 'print'; text: string }
  | { action: 'color'; color: PyWorkerPrintColorEnum }
  | { action: 'newline' | 'clear' };

export interface HighlightUpdate {
  id: string;
  state: PyWorkerHighlightState;
}

/** Python source by the name under which a program imports it. */
export type PythonModules = Record<string, string>;

export interface PythonProgram {
  code: string;
  modules?: PythonModules;
  /** Begins held before its first `highlight_block`. */
  stepping?: boolean;
  /** Sends "ValuesUpdate" ten times a second, and at the end. */
  reportsValues?: boolean;
  /** `input()` sends "InputWanted" and waits for `{ command: 'Input', text }`. Otherwise it is an error. */
  canInput?: boolean;
  /** Waits take no real time: the clock jumps whenever no thread is ready. The host's goes no further than each `Moment` lets it. */
  virtualTime?: boolean | 'host';
  /** The run ends after so many seconds of its own clock. */
  timeLimit?: number;
  /** Somebody answers each "Flood" with "Heard". */
  hasListener?: boolean;
}

export interface PythonError {
  name: string;
  message: string;
  /** In the program's text, from 1: the innermost line of its own that was involved. */
  line: number | null;
  traceback: string;
}

export type RunEnd =
  { reason: 'finished' | 'stopped' | 'timeLimit' } | { reason: 'error'; error: PythonError };

/** A message of a robot's module, or for it. The runtime passes these on unread. */
export interface RobotMessage {
  command: string;
  [field: string]: unknown;
}

/** Time has gone on by so many seconds for a program that lives in its host's time. What happened in it was told before. */
export type Moment = { command: 'Moment'; id: number; seconds: number };

/** What the runtime itself says about a running program. */
export type ProgramMessage =
  | { command: 'PrintUpdate'; actions: PrintAction[] }
  | { command: 'HighlightUpdates'; updates: HighlightUpdate[] }
  | { command: 'ValuesUpdate'; variables: Record<string, unknown>; readings: Record<string, unknown> }
  | { command: 'Paused' | 'Resumed' | 'InputWanted' }
  /**
   * All that the program does at this moment has been sent. For `rest` seconds it only waits, unless an answer or an event
   * comes; or it has just reckoned for so long without letting anything in.
   */
  | { command: 'MomentOver'; id: number; rest: number }
  /** No thread does anything before the next step. */
  | { command: 'Standstill'; isOn: boolean };

export type WorkerMessage =
  | { command: 'PythonReady'; isReady: boolean }
  /** Python could not be loaded, or has broken down. This worker is of no further use. */
  | { command: 'PythonFailed'; reason: string }
  | { command: 'InterpreterStatus'; status: InterpreterState }
  | { command: 'ProgramEnded'; end: RunEnd }
  /** Answers "StopInterpreter": nothing of the stopped run follows. */
  | { command: 'StopDone' }
  | { command: 'WatchdogUpdate' }
  /** The program has told a great deal. "Heard" answers once the host has come to it, and lets the program tell as much again. */
  | { command: 'Flood' };

/** What a page has fetched for Python. */
export interface PythonFiles {
  /** The address of its scripts. */
  folder: string;
  engine: Blob;
  library: Blob;
}

export type HostMessage =
  | { command: 'Setup'; files?: PythonFiles; modules: PythonModules }
  /** The standby worker takes over. Its earlier reports were ignored, so it sends its state again. */
  | { command: 'Promote' }
  | { command: 'RunProgram'; program: PythonProgram }
  | { command: 'StepInterpreter' | 'ResumeInterpreter' | 'StopInterpreter' | 'Heard' };

/** As much of a `Worker` as a host needs. */
export interface PythonWorker {
  postMessage(message: HostMessage | RobotMessage): void;
  terminate(): void;
  onmessage: ((event: MessageEvent) => void) | null;
  onerror: ((event: ErrorEvent) => void) | null;
}

/** The console's text after these actions. */
export function printedText(actions: readonly PrintAction[], before = ''): string {
  return actions.reduce((text, step) => {
    if (step.action === 'print') return text + step.text;
    if (step.action === 'newline') return `${text}\n`;
    return step.action === 'clear' ? '' : text;
  }, before);
}
