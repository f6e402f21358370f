/** Short rows for the libraries that exist in Python only. */
import { words } from '@pelmora/basics';
import { enumeration, field, kindOf, method } from './define';

export const command = (name: string, list: string, help: string, more?: Parameters<typeof method>[4]) =>
  method(`|${name}`, list, 'void', help, more);
export const question = (name: string, help: string, list = '') => method(`|${name}`, list, 'boolean', help);
export const reading = (name: string, help: string, list = '') => method(`|${name}`, list, 'number', help);
export const part = (name: string, type: string, help: string) => field(`|${name}`, type, help);

const inPython = (names: string) => words(names).map((each) => `|${each}`);

/** Constants, parted by blanks. They stand alone, without the name of their kind, unless `allBare` is false. */
export const constants = (name: string, help: string, names: string, allBare = true) =>
  enumeration(`|${name}`, help, inPython(names), { allBare });

/** The same where the library has no name for their kind. A constant can be of several kinds. */
export const kind = (name: string, help: string, names: string) => kindOf(name, help, inPython(names));
