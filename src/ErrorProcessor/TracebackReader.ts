import { TRACEBACK_HEADER } from './tracebackChecks';

/** An endless recursion writes very many frames; the innermost ones tell where it was. */
const keptLines = 200;
const longestLine = 2000;
// biome-ignore lint/suspicious/noControlCharactersInRegex: the commands that colour a console begin with ESC
const consoleCommand = /\x1b\[[\d;?]*[@-~]/g;

/** Picks the tracebacks out of a robot's output, which arrives in pieces of any size. */
export class TracebackReader {
  private unfinished = '';
  private traceback: string[] | undefined;

  constructor(private readonly onTraceback: (lines: string[]) => void) {}

  receive(chunk: string): void {
    const lines = (this.unfinished + chunk).split(/[\r\n]/);
    this.unfinished = (lines.pop() ?? '').slice(-longestLine);
    for (const line of lines) if (line !== '') this.read(line.replace(consoleCommand, ''));
  }

  private read(line: string): void {
    // The program may have left a line open when it failed.
    if (line.endsWith(TRACEBACK_HEADER)) {
      this.traceback = [TRACEBACK_HEADER];
      return;
    }
    const { traceback } = this;
    if (!traceback) return;
    if (traceback.push(line) > keptLines) traceback.splice(1, 1);
    if (line.startsWith(' ')) return;
    this.traceback = undefined;
    this.onTraceback(traceback);
  }
}
