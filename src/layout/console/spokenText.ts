/** What screen readers say of the console: a voice is slower than any program that prints. */
import { consoleLines, consoleStore, isConsoleEmpty, lineText } from '../../controls/console';

/** Text is said once nothing has been printed for so long, in milliseconds. */
const pause = 1000;
/** After a longer burst only its last lines are said; the others can be read in the console. */
const mostLines = 5;

function end(): { lineNumber: number; length: number } {
  const line = consoleLines().at(-1);
  return { lineNumber: line?.lineNumber ?? 0, length: line ? lineText(line).length : 0 };
}

/** Calls the listener with what has been printed since the last time, and with nothing once it was cleared. Answers the end. */
export function followNewText(say: (text: string) => void): () => void {
  let said = end();
  let saidVersion = consoleStore.get().version;
  let seenVersion = saidVersion;
  const timer = setInterval(() => {
    const { version } = consoleStore.get();
    const isStillPrinting = version !== seenVersion;
    seenVersion = version;
    if (isStillPrinting || version === saidVersion) return;
    const added = consoleLines()
      .filter(({ lineNumber }) => lineNumber >= said.lineNumber)
      .map((line) => lineText(line).slice(line.lineNumber === said.lineNumber ? said.length : 0))
      .filter((text) => text.trim() !== '');
    said = end();
    saidVersion = version;
    if (added.length > 0 || isConsoleEmpty()) say(added.slice(-mostLines).join('\n'));
  }, pause);
  return () => clearInterval(timer);
}
