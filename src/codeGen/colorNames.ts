/*
 * Writes the source of a small function, in Python or else in C++, with which a generated program
 * turns a colour value into its name, or into "none" when no listed colour matches.
 */
import { consoleColors, plainColors } from '../BlockEditor/Generators/consoleHelpers';
import { lines } from '../BlockEditor/Generators/frames';
import { currentLine } from '../lines';
import type { ProgramLanguage } from '../lines/types';

const ofEverySensor = Object.keys(plainColors);

/** The colours that Mibo's colour sensor tells apart. */
export const colorWheel = Object.keys(consoleColors);

/** A function that answers a colour's name, for printing. */
export function generateColorToStringHelperFunc(
  language: ProgramLanguage,
  colors = currentLine.robots.brain.seesColorWheel ? colorWheel : ofEverySensor,
): string {
  // Where Color lacks a name, getattr answers the name itself, so the value is compared with a
  // plain text and the program goes on.
  if (language === 'python') {
    return lines([
      '',
      '# The name of a colour',
      'def convert_color_to_string(color):',
      `    for name in (${colors.map((name) => `"${name}"`).join(', ')}):`,
      '        if color == getattr(Color, name.upper(), name):',
      '            return name',
      '    return "none"',
      '',
    ]);
  }
  // Each name is pasted in as a member of colorType, so a name unknown there would keep the
  // program from compiling.
  return lines([
    '',
    '// The name of a colour',
    'const char* convertColorToString(colorType value) {',
    ...colors.map((name) => `  if (value == colorType::${name}) return "${name}";`),
    '  return "none";',
    '}',
  ]);
}
