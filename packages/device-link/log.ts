/** Where the package writes its lines. A host puts its own named loggers in place, so that they reach a support report. */
export type DeviceLog = Record<'debug' | 'info' | 'warn' | 'error', (...values: unknown[]) => void>;

const warningsOnly: DeviceLog = {
  debug: () => {},
  info: () => {},
  warn: (...values) => console.warn(...values),
  error: (...values) => console.error(...values),
};

let findLogger: (name: string) => DeviceLog = () => warningsOnly;

export function setLoggers(getLogger: (name: string) => DeviceLog): void {
  findLogger = getLogger;
}

export const getLog = (name: string): DeviceLog => ({
  debug: (...values) => findLogger(name).debug(...values),
  info: (...values) => findLogger(name).info(...values),
  warn: (...values) => findLogger(name).warn(...values),
  error: (...values) => findLogger(name).error(...values),
});

/** The one logger of the devices themselves. */
export const deviceLoggerName = 'OrvaneSerialDevice';
