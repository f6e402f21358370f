/** What has happened to the engine since the window opened, for a support report. */

export type LoggedError =
  string | { filename?: string; message?: string; error?: { message?: string; stack?: string } };

interface Entry {
  time: Date;
  type: string;
  error: LoggedError;
  level: 'error' | 'log';
}

function describe(error: LoggedError): string {
  if (typeof error === 'string' || !error.message) return String(error);
  const inner = [error.error?.message ?? '', error.error?.stack ?? ''];
  return [`Filename: ${error.filename ?? ''}`, `Base Message: ${error.message}`, ...inner].join('\n');
}

export class WorldLog {
  private readonly launchErrorLogs: Entry[] = [];

  /** A loader that fails tends to say the same many times over. */
  add(level: Entry['level'], error: LoggedError, type: string): void {
    const last = this.launchErrorLogs.at(-1);
    if (last?.type === 'loader' && last.error === error) return;
    this.launchErrorLogs.push({ time: new Date(), type, error, level });
  }

  toString(): string {
    return this.launchErrorLogs
      .map(({ time, type, error, level }) => {
        const [what, kind] = level === 'error' ? ['World Error', 'Error type'] : ['World log', 'Log type'];
        return `${what} at ${time.toISOString()}\n${kind}: ${type}\n${describe(error)}\n\n`;
      })
      .join('');
  }
}
