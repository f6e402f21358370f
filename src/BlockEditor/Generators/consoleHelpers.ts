/** What a program prints to clear the console or to colour it. These are source texts: they work inside a literal only. */

const ESCAPE = '\\033';

/** The colours that every robot's library has, each with what stands between ESC and "m" in the command that sets it. */
export const plainColors = {
  red: '31',
  green: '32',
  blue: '34',
  black: '30',
  white: '37',
  yellow: '33',
  orange: '91',
  purple: '35',
  cyan: '36',
  transparent: '97',
};

/** With those that only the colour wheel of Mibo's sensor has. */
export const consoleColors: Record<string, string> = {
  ...plainColors,
  red_violet: '38;5;207',
  violet: '38;5;213',
  blue_violet: '38;5;063',
  blue_green: '38;5;081',
  yellow_green: '38;5;118',
  yellow_orange: '38;5;190',
  red_orange: '38;5;214',
};

/** C++ sends nothing before a line is complete; Python's `print` ends the line by itself. */
export const getClearConsoleSequence = (lang: string): string => `${ESCAPE}[2J${lang === 'cpp' ? '\\n' : ''}`;

export const getConsoleColorSequences = (color: string): string =>
  ESCAPE + (Object.hasOwn(consoleColors, color) ? `[${consoleColors[color]}m` : '');
