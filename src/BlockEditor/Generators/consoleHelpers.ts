/** What a program prints to clear the console or to colour it. These are source texts: they work inside a literal only. */

const ESCAPE = '\\033';

const colorCodes = new Map(
  Object.entries({
    red: '[31m',
    green: '[32m',
    blue: '[34m',
    black: '[30m',
    white: '[37m',
    yellow: '[33m',
    orange: '[91m',
    purple: '[35m',
    cyan: '[36m',
    transparent: '[97m',
    red_violet: '[38;5;207m',
    violet: '[38;5;213m',
    blue_violet: '[38;5;063m',
    blue_green: '[38;5;081m',
    yellow_green: '[38;5;118m',
    yellow_orange: '[38;5;190m',
    red_orange: '[38;5;214m',
  }),
);

/** C++ sends nothing before a line is complete; Python's `print` ends the line by itself. */
export const getClearConsoleSequence = (lang: string): string => `${ESCAPE}[2J${lang === 'cpp' ? '\\n' : ''}`;

export const getConsoleColorSequences = (color: string): string => ESCAPE + (colorCodes.get(color) ?? '');
