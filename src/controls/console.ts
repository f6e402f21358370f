import { createStore } from '../store';
import { createPort } from './port';
import { isNews } from './told';

/** A run of characters written in one colour. */
export interface ConsoleSegment {
  text: string;
  /** A colour's name, or any colour that a style takes. */
  color: string;
}

export interface ConsoleLine {
  /** Identifies the line: a line started later has a higher number, also after older ones were dropped. */
  lineNumber: number;
  text: ConsoleSegment[];
}

/**
 * Long runs print for hours; the newest lines are the ones that people read. Old ones go one by one: a list that became much
 * shorter would be blank for a moment.
 */
const keptLines = 5000;
/** A program that never starts a new line goes on in the next one after so many characters. */
const longestLine = 2000;
export const startColor = 'black';

/**
 * Tells of changes of the console. Programs print in quick bursts, so the lines are changed in place, and views look at
 * them when they draw next.
 */
export const consoleStore = createStore<{ version: number }>({ version: 0 });

/** Whether the strip below the program has been opened into the console. */
export const consoleDockStore = createStore({ isOpen: false });

/** For words that people have to read there, such as an error. */
export function showConsole(words: readonly string[]): void {
  if (isNews('console', [words.join('\n')])) consoleDockStore.set({ isOpen: true });
}

let newestNumber = 1;
/** The line that the newest program began in. */
let beginning = newestNumber;
let lines: ConsoleLine[] = [{ lineNumber: newestNumber, text: [] }];
let lastLength = 0;
let userColor = startColor;
let currentColor = startColor;

const changed = () => consoleStore.set(({ version }) => ({ version: version + 1 }));
const lastLine = () => lines[lines.length - 1] as ConsoleLine;
export const lineText = (line: ConsoleLine) => line.text.map(({ text }) => text).join('');
const copyOf = ({ lineNumber, text }: ConsoleLine): ConsoleLine => ({
  lineNumber,
  text: text.map((segment) => ({ ...segment })),
});

function startLine(): void {
  lines.push({ lineNumber: ++newestNumber, text: [] });
  lastLength = 0;
  if (lines.length > keptLines) lines.shift();
}

function write(text: string): void {
  const { text: segments } = lastLine();
  const last = segments[segments.length - 1];
  if (last?.color === currentColor) last.text += text;
  else segments.push({ text, color: currentColor });
  lastLength += text.length;
}

/** The lines as they are now, for drawing. There is always a last one, which the next text goes to. */
export const consoleLines = (): readonly ConsoleLine[] => lines;

/** The last line with something in it that the newest program has printed, or that was said of it. */
export const newestLine = (): ConsoleLine | undefined =>
  lines.findLast(({ lineNumber, text }) => lineNumber >= beginning && text.length > 0);

export const isConsoleEmpty = (): boolean => lines.length === 1 && lastLength === 0;

/** What a running program prints, also while no console is drawn. */
export const PRINTCONSOLECONTROLLER = {
  addText(text: string): void {
    if (text === '') return;
    let rest = text;
    while (lastLength + rest.length > longestLine) {
      const room = longestLine - lastLength;
      if (room > 0) write(rest.slice(0, room));
      rest = rest.slice(room);
      startLine();
    }
    if (rest !== '') write(rest);
    changed();
  },
  addNewLine(): void {
    startLine();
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
    lines = [{ lineNumber: ++newestNumber, text: [] }];
    lastLength = 0;
    changed();
  },
  /** A copy: what is printed later does not change it. */
  getConsoleData: (): ConsoleLine[] => lines.map(copyOf),
  addTextFromBuffer(data: readonly ConsoleLine[]): void {
    if (data.length === 0) {
      PRINTCONSOLECONTROLLER.clearConsoleNow();
      return;
    }
    lines = data.slice(-keptLines).map(copyOf);
    lastLength = lineText(lastLine()).length;
    changed();
  },
  consoleToString: (): string => lines.map(lineText).join('\n'),
  /** Answers whether there is a file now. */
  saveConsoleToFile: async (): Promise<boolean> => (await saveConsolePort.current?.()) ?? false,
};

/** Every program begins in black and in a line of its own, also after one that ended in red or in the middle of a line. */
export function beginOutput(): void {
  if (PRINTCONSOLECONTROLLER.getCurrentLineText() !== '') PRINTCONSOLECONTROLLER.addNewLine();
  PRINTCONSOLECONTROLLER.setConsoleTextColor(null);
  beginning = newestNumber;
  changed();
}

/**
 * Lines of the system's own, such as an error, after what the program has printed. They leave it its colour. Answers how to
 * take them back.
 */
export function printNotice(words: readonly string[]): () => void {
  const output = PRINTCONSOLECONTROLLER;
  if (output.getCurrentLineText() !== '') output.addNewLine();
  const first = newestNumber;
  output.setConsoleSystemTextColor('red');
  for (const line of words) {
    output.addText(line);
    output.addNewLine();
  }
  output.resetConsoleUserTextColor();
  const next = newestNumber;
  return () => {
    lines = lines.filter(({ lineNumber }) => lineNumber < first || lineNumber >= next);
    changed();
  };
}

/** Connected by the window, which knows how this host saves. */
export const saveConsolePort = createPort<() => Promise<boolean>>();

/** Hands a text file to the share sheet of the phone or tablet app. Connected by the host bridge. */
export const shareTextPort = createPort<{
  /** `extension` has its dot. Settles when the host is done. */
  shareText(text: string, name: string, extension: string): Promise<void>;
}>();
