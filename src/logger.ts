/**
 * Named loggers. Each prints to the page's console at or above its level; a history logger also keeps recent lines in
 * memory, so that a support report can tell what happened before a problem.
 */
export const LoggerLevels = { TRACE: 0, DEBUG: 1, INFO: 2, WARN: 3, ERROR: 4, SILENT: 5 } as const;
export type LoggerLevel = (typeof LoggerLevels)[keyof typeof LoggerLevels];

const methods = ['trace', 'debug', 'info', 'warn', 'error'] as const;
export type LoggerMethod = (typeof methods)[number];
export type LogOutput = (...values: unknown[]) => void;
export type MethodFactory = (method: LoggerMethod, level: LoggerLevel, loggerName: string) => LogOutput;

const nothing: LogOutput = () => {};

/** Binds the console's own method, so that the console shows where a line really came from. */
const consoleOutput: MethodFactory = (method) => {
  const target = globalThis.console as Console | undefined;
  if (!target) return nothing;
  const output = target[method === 'debug' ? 'log' : method] ?? target.log;
  return output ? output.bind(target) : nothing;
};

export interface HistoryLine {
  time: number;
  logger: string;
  method: LoggerMethod;
  text: string;
}

/** Enough for the minutes before a problem, little enough to send with a report. */
const historyLimit = 500;

/** For lines of a log that people send with a report. */
export const asText = (value: unknown): string => {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return `${value.name}: ${value.message}`;
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
};

class HistoryLogger {
  private level: LoggerLevel = LoggerLevels.WARN;
  private kept: HistoryLine[] = [];
  constructor(readonly name: string) {}

  setLevel(level: LoggerLevel): void {
    this.level = level;
  }

  add(method: LoggerMethod, logger: string, values: unknown[]): void {
    if (methods.indexOf(method) < this.level) return;
    this.kept.push({ time: Date.now(), logger, method, text: values.map(asText).join(' ') });
    if (this.kept.length > historyLimit) this.kept.splice(0, this.kept.length - historyLimit);
  }

  lines(): readonly HistoryLine[] {
    return this.kept;
  }

  toString(): string {
    return this.kept
      .map((line) => `[${new Date(line.time).toISOString()}] ${line.method} (${line.logger}): ${line.text}`)
      .join('\n');
  }
}

const histories = new Map<string, HistoryLogger>();

/** The history of that name, made on first use. Several loggers may write into one. */
export function getHistory(name: string): HistoryLogger {
  const known = histories.get(name);
  if (known) return known;
  const made = new HistoryLogger(name);
  histories.set(name, made);
  return made;
}

/** Every history there is, for a support report. */
export const allHistories = (): HistoryLogger[] => [...histories.values()];

export class Logger {
  readonly levels = LoggerLevels;
  methodFactory: MethodFactory = consoleOutput;
  private level: LoggerLevel = LoggerLevels.WARN;
  private history?: HistoryLogger;

  trace: LogOutput = nothing;
  debug: LogOutput = nothing;
  info: LogOutput = nothing;
  warn: LogOutput = nothing;
  error: LogOutput = nothing;

  constructor(readonly name: string) {
    this.setLevel(this.level);
  }

  setLevel(level: LoggerLevel): void {
    this.level = level;
    methods.forEach((method, index) => {
      const print = index < level ? nothing : this.methodFactory(method, index as LoggerLevel, this.name);
      const { history } = this;
      this[method] = history
        ? (...values) => {
            history.add(method, this.name, values);
            print(...values);
          }
        : print;
    });
  }

  enableAll(): void {
    this.setLevel(LoggerLevels.TRACE);
  }

  setHistoryLogger(name: string): HistoryLogger {
    this.history = getHistory(name);
    this.setLevel(this.level);
    return this.history;
  }
}

const loggers = new Map<string, Logger>();

export function getLogger(name: string): Logger {
  const known = loggers.get(name);
  if (known) return known;
  const made = new Logger(name);
  loggers.set(name, made);
  return made;
}

/** The default logger, which also reaches every other logger when all output is switched on. */
export const logger = Object.assign(getLogger('default'), {
  getLogger,
  enableAll: () => {
    for (const each of loggers.values()) each.setLevel(LoggerLevels.TRACE);
  },
});
