import { createStore } from '../store';

/** A run of characters written in one colour. */
export interface ConsoleSegment {
  text: string;
  color: string;
}

export interface ConsoleLine {
  /** Identifies the line: a line started later has a higher number, also after older ones were dropped. */
  lineNumber: number;
  text: ConsoleSegment[];
}

/** Long runs print for hours; the newest lines are the ones that people read. */
const keptLines = 5000;
const startColor = 'black';

/**
 * What a running program prints. It keeps text that arrives while the console is hidden or not yet drawn. The lines are
 * changed in place and `version` rises with each change, so that bursts of small pieces stay cheap.
 */
export const consoleStore = createStore<{ version: number }>({ version: 0 });

let lines: ConsoleLine[] = [{ lineNumber: 1, text: [] }];
let userColor = startColor;
let currentColor = startColor;

const changed = () => consoleStore.set(({ version }) => ({ version: version + 1 }));
const lastLine = () => lines[lines.length - 1] as ConsoleLine;
const lineText = (line: ConsoleLine) => line.text.map((segment) => segment.text).join('');

export const PRINTCONSOLECONTROLLER = {
  addText(text: string): void {
    if (text === '') return;
    const { text: segments } = lastLine();
    const last = segments[segments.length - 1];
    if (last?.color === currentColor) last.text += text;
    else segments.push({ text, color: currentColor });
    changed();
  },
  addNewLine(): void {
    lines.push({ lineNumber: lastLine().lineNumber + 1, text: [] });
    if (lines.length > keptLines + 500) lines = lines.slice(-keptLines);
    changed();
  },
  getCurrentLineText: (): string => lineText(lastLine()),
  setConsoleTextColor(name: string | null): void {
    userColor = name ?? startColor;
    currentColor = userColor;
  },
  /** Colours the system's own words without touching the colour that the program has chosen. */
  setConsoleSystemTextColor(color: string): void {
    currentColor = color;
  },
  resetConsoleUserTextColor(): void {
    currentColor = userColor;
  },
  clearConsole: (): void => PRINTCONSOLECONTROLLER.clearConsoleNow(),
  clearConsoleNow(): void {
    lines = [{ lineNumber: lastLine().lineNumber + 1, text: [] }];
    changed();
  },
  getConsoleData: (): readonly ConsoleLine[] => lines,
  addTextFromBuffer(data: readonly ConsoleLine[]): void {
    if (data !== lines)
      lines = data.length > 0 ? [...data] : [{ lineNumber: lastLine().lineNumber + 1, text: [] }];
    changed();
  },
  consoleToString: (): string => lines.map(lineText).join('\n'),
  /** Set by the console panel, which knows how this host saves a file. */
  saveConsoleToFile: (): Promise<boolean> => Promise.resolve(false),
};
