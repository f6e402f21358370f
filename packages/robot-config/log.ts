/** Where the package writes its lines. The host may put its own logger in place, so that they reach a support report. */
export interface PackageLog {
  debug(...values: unknown[]): void;
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

let output: PackageLog = {
  debug: () => {},
  info: () => {},
  warn: (...values) => console.warn(...values),
  error: (...values) => console.error(...values),
};

export const setLog = (log: PackageLog): void => {
  output = log;
};

export const log: PackageLog = {
  debug: (...values) => output.debug(...values),
  info: (...values) => output.info(...values),
  warn: (...values) => output.warn(...values),
  error: (...values) => output.error(...values),
};
