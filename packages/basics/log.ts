export interface PackageLog {
  debug(...values: unknown[]): void;
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

/** Where a package writes its lines. The host may put its own logger in place, so that they reach a support report. */
export function createPackageLog(): { log: PackageLog; setLog(log: PackageLog): void } {
  let output: PackageLog = {
    debug: () => {},
    info: () => {},
    warn: (...values) => console.warn(...values),
    error: (...values) => console.error(...values),
  };
  return {
    log: {
      debug: (...values) => output.debug(...values),
      info: (...values) => output.info(...values),
      warn: (...values) => output.warn(...values),
      error: (...values) => output.error(...values),
    },
    setLog(log) {
      output = log;
    },
  };
}
