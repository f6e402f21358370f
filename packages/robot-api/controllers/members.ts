/** The four kinds of member that devices have, as short rows. */
import { method } from '../define';
import type { ApiFunction } from '../types';

type More = Parameters<typeof method>[4];

export const command = (name: string, list: string, help: string, more?: More): ApiFunction =>
  method(name, list, 'void', help, more);

export const reading = (name: string, list: string, help: string, more?: More): ApiFunction =>
  method(name, list, 'number', help, more);

export const question = (name: string, help: string, list = ''): ApiFunction =>
  method(name, list, 'boolean', help);

/** `when` ends the sentence "Runs the function ...". */
export const event = (name: string, when: string): ApiFunction =>
  command(name, 'callback: callback', `Runs the function ${when}.`, { category: 'events' });

/** The last parameter of a move: false lets the program go on while the robot moves. */
export const WAIT = 'wait?: boolean';
export const SMART_PORT = 'port: portType';
export const THREE_WIRE_PORT = 'port: triport::port';

export const unlisted = { isUnlisted: true };

export const pressable = (what: string): ApiFunction[] => [
  question('pressing', `Whether ${what} is held down.`),
  event('pressed', `when ${what} is pressed`),
  event('released', `when ${what} is let go`),
];

/** Where a device's commands are offered, and how one is made. */
export const device = (
  deviceClass: string,
  instance: string,
  category: string,
  ...constructors: string[]
) => ({ deviceClass, instance, category, subCategory: deviceClass, constructors });
