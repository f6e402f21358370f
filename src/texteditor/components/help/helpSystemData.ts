/** The commands of the open project's robot, and the way from a word in the editor to them. */
import { competitionName } from '../../../HelpSystem/competitionNames';
import { i18n } from '../../../i18n';
import type { Scope } from '../../autocomplete/argumentValues';
import { buildCodeContext } from '../../autocomplete/codeContext';
import { customEnumStore, IntellisenseDB } from '../../autocomplete/IntellisenseDB';
import { currentHeader, currentLanguage, robotTextStore } from '../../robotText';
import { buildCatalogue, type CommandRecord } from './catalogue';

/** The word by which a command is known: "spin" for "motor.spin(FORWARD);". */
export function getCommandName(signature = ''): string {
  const head = (signature.split(/[(;]/)[0] ?? '').trim();
  const point = head.lastIndexOf('.');
  return point > 0 ? head.slice(point + 1) : head;
}

/** A line that makes an object is known by its class, and a construct of the language by its first word. */
const wordOf = ({ key, signature, device_class }: CommandRecord): string =>
  key === device_class || key === 'else' ? key : (getCommandName(signature).split(' ')[0] ?? '');

interface Lookup {
  madeFor: unknown[];
  scope: Scope;
  catalogue: Map<string, CommandRecord>;
  helpLookup: Map<string, CommandRecord[]>;
}

let lookup: Lookup | undefined;

/** It is rebuilt when the robot, its devices or a language have changed. */
export function buildLookupTable(): Lookup {
  const madeFor = [robotTextStore.get(), customEnumStore.get(), i18n.language];
  if (lookup?.madeFor.every((each, index) => each === madeFor[index])) return lookup;
  const db = new IntellisenseDB(currentLanguage());
  const scope = { db, context: buildCodeContext(currentHeader(db.language).split('\n'), db) };
  const catalogue = buildCatalogue(scope, (construct) => i18n.t(`text.help.${construct}`));
  const helpLookup = new Map<string, CommandRecord[]>();
  for (const command of catalogue.values()) {
    for (const word of new Set([wordOf(command), competitionName(wordOf(command))]))
      helpLookup.set(word, [...(helpLookup.get(word) ?? []), command]);
  }
  lookup = { madeFor, scope, catalogue, helpLookup };
  return lookup;
}

export const getCommandObject = (): ReadonlyMap<string, CommandRecord> => buildLookupTable().catalogue;
export const getHelpCommandList = (): CommandRecord[] => [...getCommandObject().values()];

/** Those that the robot has the devices for. */
export const getFilteredHelpCommandList = (): CommandRecord[] =>
  getHelpCommandList().filter(({ isAvailable }) => isAvailable);

/** The commands of that name. Where the robot has the devices for some of them, the others are left out. */
export function getHelpObjectsForCommand(name: string): CommandRecord[] | undefined {
  const commands = buildLookupTable().helpLookup.get(name);
  return commands?.some(({ isAvailable }) => isAvailable)
    ? commands.filter(({ isAvailable }) => isAvailable)
    : commands;
}
