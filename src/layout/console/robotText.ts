/**
 * Text that a robot's Python shell and its programs send: prompts, the echo of typed input, commands that clear and colour,
 * error reports. Some of it is hidden, some coloured, the rest printed as it is.
 */
import { PRINTCONSOLECONTROLLER } from '../../controls/console';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { soundRequest } from '../../globals';
import { getLogger } from '../../logger';
import {
  ESC,
  getColorFromCommand,
  SARVIK_CONSOLE_COMMAND_COLOR,
  SYSTEM_MESSAGE_COLOR,
  USER_INPUT_COLOR,
} from './colors';

const log = getLogger('PrintConsole');

const inputPrompt = '>>> ';
const continuedPrompt = '... ';
const traceback = 'Traceback (most recent call last):';
const connectedNotice = 'Console connected';
const clearScreen = `${ESC}[2J`;

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
/** ESC, "[", parameters and a letter; or ESC and one character. */
const anyCommand = new RegExp(`${ESC}(?:\\[[\\d;?]*[@-~]|[^[])`);
const unfinishedCommand = new RegExp(`${ESC}(?:\\[[\\d;?]*)?$`);

interface HandlerResult {
  /** What is still to be processed. */
  remainingLine: string;
  /** The console shows something else now. */
  modifiedDisplayBuffer: boolean;
}

interface DisplayPattern {
  pattern: RegExp;
  handler: (line: string, found: PatternCheck) => HandlerResult;
  /** The text that the pattern looks at, where that is always the same. */
  literal?: string;
}

export interface PatternCheck {
  matches: RegExpExecArray;
  index: number;
  patternInfo: DisplayPattern;
}

/** In milliseconds: how long an incomplete pattern at the end of a text waits for its rest. */
const patience = 250;

type Output = Pick<
  typeof PRINTCONSOLECONTROLLER,
  | 'addText'
  | 'addNewLine'
  | 'getCurrentLineText'
  | 'setConsoleTextColor'
  | 'setConsoleSystemTextColor'
  | 'resetConsoleUserTextColor'
  | 'clearConsoleNow'
>;

export class RobotTextReader {
  DISPLAY_PATTERNS: DisplayPattern[] = [];
  private lastInputText = '';
  /** Received, but not complete enough to be understood. */
  private waiting = '';
  private timer?: ReturnType<typeof setTimeout>;
  private endedWithReturn = false;

  constructor(private readonly output: Output = PRINTCONSOLECONTROLLER) {
    this.rebuildDisplayPatterns();
  }

  /** Takes the next piece of text from the robot, wherever it was cut off. */
  receive(chunk: string): void {
    clearTimeout(this.timer);
    // "\r\n" is one line end, also when the two arrive apart.
    const text = this.endedWithReturn && chunk.startsWith('\n') ? chunk.slice(1) : chunk;
    if (chunk !== '') this.endedWithReturn = chunk.endsWith('\r');
    const pieces = (this.waiting + text).split(/\r\n|\r|\n/);
    const last = pieces.pop() ?? '';
    for (const line of pieces) {
      const [shown = '', sound] = line.split(soundRequest);
      this.processLine(shown);
      if (sound === undefined) this.output.addNewLine();
      else GlobalEventSystem.fireEvent('HWInterface.SoundRequested', sound);
    }
    this.waiting = this.processBeginning(last);
    if (this.waiting) this.timer = setTimeout(() => this.flush(), patience);
  }

  /** Processes as much of a line as no further text can change. Answers the rest. */
  private processBeginning(line: string): string {
    let rest = line;
    for (;;) {
      const complete = rest.length - this.unfinishedLength(rest);
      const found = this.checkLineForPatterns(rest);
      if (!found || found.index >= complete) {
        this.output.addText(rest.slice(0, complete));
        return rest.slice(complete);
      }
      // The match begins before the incomplete end, so it holds. The rest is read again after it.
      const end = found.index + found.matches[0].length;
      this.processLine(rest.slice(0, end));
      rest = rest.slice(end);
    }
  }

  /** The rest never came: what waits is ordinary text. */
  private flush(): void {
    const text = this.waiting;
    this.waiting = '';
    this.processLine(text);
  }

  /** How many characters at the end may be the beginning of something that the table looks for. */
  private unfinishedLength(text: string): number {
    const command = unfinishedCommand.exec(text);
    if (text.includes(soundRequest)) return text.length - text.indexOf(soundRequest);
    const lengths = [...this.DISPLAY_PATTERNS, { literal: soundRequest }].map(({ literal = '' }) => {
      let length = Math.min(literal.length - 1, text.length);
      while (length > 0 && !literal.startsWith(text.slice(-length))) length--;
      return length;
    });
    return Math.max(0, command?.[0].length ?? 0, ...lengths);
  }

  /** Answers whether the console shows something else now: a prompt alone changes nothing. */
  processLine(line: string): boolean {
    let rest = line;
    let isModified = false;
    while (rest !== '') {
      const found = this.checkLineForPatterns(rest);
      if (!found) {
        this.output.addText(rest);
        return true;
      }
      const { remainingLine, modifiedDisplayBuffer } = found.patternInfo.handler(rest, found);
      isModified ||= modifiedDisplayBuffer;
      rest = remainingLine;
    }
    return isModified;
  }

  /** The match that comes first in the line; of several at one place, the one that comes first in the table. */
  checkLineForPatterns(line: string): PatternCheck | undefined {
    let first: PatternCheck | undefined;
    for (const patternInfo of this.DISPLAY_PATTERNS) {
      const matches = patternInfo.pattern.exec(line);
      if (!matches) continue;
      const { index } = matches;
      if (!first || index < first.index) first = { matches, index, patternInfo };
      if (index === 0) break;
    }
    return first;
  }

  /** The echo of this text is the person's own line. */
  setLastInputText(text: string): void {
    this.lastInputText = text;
    this.rebuildDisplayPatterns();
  }

  clearLastInputText(): void {
    this.setLastInputText('');
  }

  private rebuildDisplayPatterns(): void {
    const find = (literal: string, handler: DisplayPattern['handler']): DisplayPattern => ({
      pattern: new RegExp(literally(literal)),
      handler: handler.bind(this),
      literal,
    });
    // If anything else follows, a program has printed this text.
    const echo = this.lastInputText && `${literally(this.lastInputText)}(?=$|${ESC})`;
    this.DISPLAY_PATTERNS = [
      {
        pattern: new RegExp(`${inputPrompt}(?=${echo && `${echo}|`}$)`),
        handler: this.processPatternInputPrompt.bind(this),
        literal: `${inputPrompt}${this.lastInputText}\n`,
      },
      find(continuedPrompt, this.processPatternInputPrompt2),
      ...(echo
        ? [
            {
              pattern: new RegExp(echo),
              handler: this.processPatternUserInput.bind(this),
              literal: `${this.lastInputText}\n`,
            },
          ]
        : []),
      { pattern: anyCommand, handler: this.processPatternCommand.bind(this) },
      find(traceback, this.processPatternTraceback),
      find(connectedNotice, this.processPatternConsoleConnected),
    ];
  }

  /** Prints what stands before the match. Answers it, with the match and what follows. */
  private split(line: string, { matches, index }: PatternCheck) {
    const [match] = matches;
    const before = line.slice(0, index);
    this.output.addText(before);
    return { before, match, remainingLine: line.slice(index + match.length) };
  }

  private say(text: string, color: string): void {
    this.output.setConsoleSystemTextColor(color);
    this.output.addText(text);
    this.output.resetConsoleUserTextColor();
  }

  private processPatternInputPrompt(line: string, found: PatternCheck): HandlerResult {
    const { before, remainingLine } = this.split(line, found);
    if (before) log.warn('There should not be text before the input prompt.');
    const startsLine = this.output.getCurrentLineText() !== '';
    if (startsLine) this.output.addNewLine();
    return { remainingLine, modifiedDisplayBuffer: before !== '' || startsLine };
  }

  private processPatternInputPrompt2(line: string, found: PatternCheck): HandlerResult {
    const { before, match, remainingLine } = this.split(line, found);
    if (before) log.warn('There should not be text before the input prompt.');
    this.say(match, SYSTEM_MESSAGE_COLOR);
    return { remainingLine, modifiedDisplayBuffer: true };
  }

  private processPatternUserInput(line: string, found: PatternCheck): HandlerResult {
    const { match, remainingLine } = this.split(line, found);
    const current = this.output.getCurrentLineText();
    if (/\S$/.test(current)) {
      this.output.addText(match);
      return { remainingLine, modifiedDisplayBuffer: true };
    }
    if (current.startsWith(continuedPrompt)) this.output.addNewLine();
    // The prompt is left out after a program's own question.
    else if (current === '') this.say(inputPrompt, SYSTEM_MESSAGE_COLOR);
    this.say(match, USER_INPUT_COLOR);
    this.clearLastInputText();
    return { remainingLine, modifiedDisplayBuffer: true };
  }

  private processPatternCommand(line: string, found: PatternCheck): HandlerResult {
    const { before, match, remainingLine } = this.split(line, found);
    const isClear = match === clearScreen;
    const isColor = SARVIK_CONSOLE_COMMAND_COLOR.test(match);
    if (isClear) this.output.clearConsoleNow();
    else if (isColor) this.output.setConsoleTextColor(getColorFromCommand(match));
    else log.warn("found a command but don't know how to process it. This should not happen.");
    return { remainingLine, modifiedDisplayBuffer: before !== '' || isClear || isColor };
  }

  /** The report's other lines stay red too, until something else sets the colour. */
  private processPatternTraceback(line: string, found: PatternCheck): HandlerResult {
    this.output.addText(line.slice(0, found.index));
    this.output.setConsoleSystemTextColor('red');
    this.output.addText(traceback);
    return { remainingLine: line.slice(found.index + traceback.length), modifiedDisplayBuffer: true };
  }

  private processPatternConsoleConnected(line: string, found: PatternCheck): HandlerResult {
    const { match, remainingLine } = this.split(line, found);
    this.say(match, SYSTEM_MESSAGE_COLOR);
    return { remainingLine, modifiedDisplayBuffer: true };
  }
}
