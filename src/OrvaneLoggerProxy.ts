/** Reads the loggers of the desktop shell's own process, such as those of the serial library and the compiler. */

import { within } from '@pelmora/basics';
import { getLogger, LoggerLevels } from './logger';

const log = getLogger('OrvaneLoggerProxy');
log.setHistoryLogger('OrvaneLoggerProxy');
log.setLevel(LoggerLevels.WARN);
log.enableAll();

/** The shell's loggers that help to find a fault. */
const shellLoggers = ['SerialPort', 'Compiler'];
/** Milliseconds. A report does not wait for a shell that says nothing. */
const answerLimit = 2000;

export class OrvaneLoggerProxy {
  constructor(readonly name: string) {}

  /** Answers none where there is no shell, or no logger of that name. */
  async getLines(): Promise<string[]> {
    try {
      return (await within(answerLimit, globalThis.desktopAPI?.logger?.getLines(this.name), () => [])) ?? [];
    } catch (error) {
      log.warn('no lines of', this.name, error);
      return [];
    }
  }
}

/** What the shell's loggers have kept, each under its name. Empty in every other host. */
export async function readShellLogs(): Promise<string[]> {
  const logs = await Promise.all(
    shellLoggers.map(async (name) => ({ name, lines: await new OrvaneLoggerProxy(name).getLines() })),
  );
  return logs
    .filter(({ lines }) => lines.length > 0)
    .map(({ name, lines }) => `== ${name}\n${lines.join('\n')}`);
}
