/** The colours of console text: how robots command them, and how they are drawn. */
import { consoleColors } from '../../BlockEditor/Generators/consoleHelpers';
import { targetIsSarvik } from '../../targetPlatform';

export const ESC = '\u001b';

/** What the program itself says between the robot's words. */
export const SYSTEM_MESSAGE_COLOR = 'var(--color-ink-soft)';
/** What a person has typed and the robot echoes. */
export const USER_INPUT_COLOR = 'var(--color-accent)';

/** Some robots leave out the zero before a short number. */
export const CONSOLE_COLOR_PATTERNS = Object.entries(consoleColors).map(([color, parameters]) => ({
  color,
  pattern: new RegExp(`^\\[${parameters.replace(';0', ';0?')}m$`),
}));

/** The form of every command that sets a colour. */
export const SARVIK_CONSOLE_COMMAND_COLOR = new RegExp(`^${ESC}\\[[\\d;]*m$`);

/** The colour that a command names; null for a command that goes back to the plain colour, or names one that we lack. */
export function getColorFromCommand(command: string): string | null {
  const rest = command.replace(ESC, '').trim();
  return CONSOLE_COLOR_PATTERNS.find(({ pattern }) => pattern.test(rest))?.color ?? null;
}

/** Colours that have no name in styles: entries of the 256-colour palette of terminals. */
const drawn: Record<string, string> = {
  ...(targetIsSarvik && { blue: '#001a70' }),
  red_violet: '#FF5FFF',
  violet: '#FF87FF',
  blue_violet: '#5F5FFF',
  blue_green: '#5FD7FF',
  yellow_green: '#87FF00',
  yellow_orange: '#D7FF00',
  red_orange: '#FFAF00',
};

export const getMappedColor = (color: string): string => drawn[color] ?? color;

/** Colours that are too light to be read on a white page. They stand on a dark ground. */
const light = new Set([
  'white',
  'yellow',
  'orange',
  'cyan',
  'red_violet',
  'violet',
  'blue_green',
  'yellow_green',
  'yellow_orange',
  'red_orange',
]);

export const isLightColor = (color: string): boolean => light.has(color);
