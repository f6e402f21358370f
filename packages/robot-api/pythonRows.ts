/** Short rows for the libraries that exist in Python only. */
import { enumeration, field, method } from './define';
import type { Placement } from './types';

export const command = (name: string, list: string, help: string, place?: Placement) =>
  method(`|${name}`, list, 'void', help, place);
export const question = (name: string, help: string, list = '') => method(`|${name}`, list, 'boolean', help);
export const reading = (name: string, help: string, list = '') => method(`|${name}`, list, 'number', help);
export const part = (name: string, type: string, help: string) => field(`|${name}`, type, help);

/** Constants, parted by blanks. They stand alone, without the name of their kind, unless `allBare` is false. */
export const constants = (name: string, help: string, names: string, allBare = true) =>
  enumeration(
    `|${name}`,
    help,
    names.split(' ').map((each) => `|${each}`),
    { allBare },
  );
