import type { BlockIds } from './lineMapping';
import { locateMistake } from './locateMistake';
import { explain, explainToBlocks } from './pythonMistakes';
import {
  anyFrame,
  checkGenericError,
  checkSyntaxError,
  checkTypeError,
  checkValueError,
  type PythonError,
} from './tracebackChecks';

/** The last one takes any error, so it comes last. */
const checks = [checkSyntaxError, checkTypeError, checkValueError, checkGenericError];

/** These end a program on purpose. */
const wantedEnds = ['KeyboardInterrupt', 'SystemExit'];

const programFrame = /^ {2}File "(?:[^"]*\/)?main\.py"/;
/** Its class, perhaps with the module's name before it, and perhaps a message. */
const errorLine = /^(?:\w+\.)*(\w+)(?:: ?(.*))?$/;

/** Finds in what a Python program has written the error that ended it. */
export class PythonErrorProcessor {
  /**
   * Answers the last error of the output, or null. Only the line that ends a traceback counts: programs print lines such as
   * "speed: 50" too. With `blockIds` the record names the block of its line. `source` has the program's lines as Python counts them.
   */
  process(output: string | readonly string[], blockIds?: BlockIds, source = ''): PythonError | null {
    const lines = typeof output === 'string' ? output.split(/\r\n|\r|\n/) : [...output];
    const lastFrame = lines.findLastIndex((line) => anyFrame.test(line));
    const end = lines.findIndex((line, index) => index > lastFrame && !line.startsWith(' '));
    const [, name, text = ''] = errorLine.exec(lines[end] ?? '') ?? [];
    if (lastFrame < 0 || name === undefined || wantedEnds.includes(name)) return null;

    // The line of a library tells nobody what to change: the program's own call of it does.
    const own = lines.findLastIndex((line) => programFrame.test(line));
    const frame = own < 0 ? lastFrame : own;
    const told = Number(/ line (\d+)/.exec(lines[frame] ?? '')?.[1]);
    const said = text ? `${name}: ${text}` : name;
    const { line } = locateMistake(said, source, told);
    const shown = lines.map((each, index) => {
      if (index === frame) return each.replace(/ line \d+/, ` line ${line}`);
      // The column below the frame is one of the line that was told.
      return index > frame && (line !== told || anyFrame.test(each)) ? '' : each;
    });
    const found = checks.reduce<PythonError | null>(
      (error, check) => error ?? check(shown, `${name}: ${text}`, end, blockIds),
      null,
    );
    if (!found) return null;
    const place = [source, told] as const;
    return {
      ...found,
      message: `${explain(said, ...place).words}\n${said}`,
      blockMessage: explainToBlocks(said, ...place),
    };
  }
}
