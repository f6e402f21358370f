/** Where the package writes its lines. The host may put its own logger in place, so that they reach a support report. */
export interface VMLog {
  debug(...values: unknown[]): void;
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

let output: VMLog = {
  debug: () => {},
  info: () => {},
  warn: (...values) => console.warn(...values),
  error: (...values) => console.error(...values),
};

export const setVMLog = (log: VMLog): void => {
  output = log;
};

export const log: VMLog = {
  debug: (...values) => output.debug(...values),
  info: (...values) => output.info(...values),
  warn: (...values) => output.warn(...values),
  error: (...values) => output.error(...values),
};
