/** A slot's name stands in programs as a Python name. */
import { topLevelNames } from '@pelmora/robot-api';
import { flennApi } from '@pelmora/robot-api/flenn';
import type { NameFault } from '../controls/projectMedia';

/** Names are in capitals, so only the library's constants can be in the way. */
const isReservedWord = (name: string): boolean => topLevelNames(flennApi, 'python').includes(name);

/** Why a slot cannot have this name; nothing when it can. */
export function faultOfName(name: string, taken: readonly string[]): NameFault | undefined {
  if (!/^[A-Z_][A-Z\d_]*$/.test(name)) return 'form';
  if (isReservedWord(name)) return 'reserved';
  return taken.includes(name) ? 'taken' : undefined;
}

/** A name from a file, made fit for a program and unlike the taken ones. */
export function repairedName(stored: string, taken: readonly string[]): string {
  const base = stored.toUpperCase().replace(/\W/g, '_').replace(/^\d/, '_$&');
  let name = base;
  for (let count = 2; faultOfName(name, taken); count++) name = `${base}_${count}`;
  return name;
}
