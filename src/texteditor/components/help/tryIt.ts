/** Small programs for the commands that are used most: something is seen, and nothing moves at the end. */
import type { TextLanguage } from '../../../lines/types';
import type { CommandRecord } from './catalogue';

type Catalogue = ReadonlyMap<string, CommandRecord>;

/** By name, whichever the language's spelling. A star stands for the command itself, a bar for "or". */
const programs: Record<string, string> = {
  drive: '* wait stop',
  turn: '* wait stop|stopallmovement|hover',
  spin: '* wait stop',
  moveat: '* wait stopallmovement|hover',
  stop: 'drive|spin wait *',
  drivefor: '* turnfor *',
  movefor: '* turnfor *',
  turnfor: '* drivefor|movefor *',
  turntoheading: '* drivefor',
  turnto: '* movefor',
  spinfor: '* wait *',
  setdrivevelocity: '* drivefor',
  setmovevelocity: '* movefor',
  setturnvelocity: '* turnfor',
  setvelocity: '* spinfor',
  wait: 'print * print',
  print: '* nextrow|newline *',
  nextrow: 'print * print',
  newline: 'print * print',
  clearscreen: 'print wait *',
};
const readings = /^(get)?(heading|distance|objectdistance|position|time)$/;
const questions = /^(pressing|ispressed|(is)?nearobject|isobjectdetected|foundobject)$/;

/** What goes into a frame such as "if" or "for". */
const filled = (frame: string, lines: string[]): string =>
  frame.replace(/\t(pass)?$/m, () => lines.map((line) => line.replace(/^/gm, '\t')).join('\n'));

const printing: Record<TextLanguage, (value: string) => string[]> = {
  python: (value) => [`print(${value})`],
  cpp: (value) => [`Brain.Screen.print(${value});`, 'Brain.Screen.newLine();'],
};

/** Undefined for an unknown command, and where the robot lacks what the program needs. `yes` is printed for a true answer. */
export function tryItProgram(
  command: CommandRecord,
  catalogue: Catalogue,
  language: TextLanguage,
  yes: string,
): string | undefined {
  const wordOf = ({ path }: CommandRecord) => path.replace(/.*\./, '').replaceAll('_', '').toLowerCase();
  const all = [...catalogue.values()].filter(({ isAvailable }) => isAvailable);
  const word = wordOf(command);
  const textOf = (key: string) => catalogue.get(key)?.signature ?? '';
  const isValue = command.device_class !== '' && !command.addLineBelow;
  if (isValue && (readings.test(word) || questions.test(word))) {
    const lines = questions.test(word)
      ? [
          filled(
            textOf('if').replace(/true/i, () => command.signature),
            printing[language](JSON.stringify(yes)),
          ),
        ]
      : printing[language](command.signature);
    return filled(textOf('for'), [...lines, textOf('wait')]);
  }
  const find = (names: string) =>
    all.find(
      (each) => each.device_class === command.device_class && names.split('|').includes(wordOf(each)),
    ) ?? all.find((each) => each.device_class === '' && names === wordOf(each));
  const steps = Object.hasOwn(programs, word) ? (programs[word]?.split(' ') ?? []) : [];
  // A drone has to take off before everything else, and to land at the end.
  const [up, down] = [find('takeoff'), find('land')];
  const whole = up && down ? ['takeoff', ...steps, 'land'] : steps;
  const texts = whole.map((step) => (step === '*' ? command : find(step))?.signature);
  return steps.length > 0 && texts.every(Boolean) ? texts.join('\n') : undefined;
}
