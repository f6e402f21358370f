/** Writes the help of a command from what the robot's library says about it. */
import type { ApiParameter } from '@pelmora/robot-api';
import { HELPFUNCTION } from '../../../controls/help';
import { fenced } from '../../../HelpSystem/helpTexts';
import { showCommandPage, usesHelpSite } from '../../../HelpSystem/sitePages';
import { i18n } from '../../../i18n';
import { type Scope, valuesOfType } from '../../autocomplete/argumentValues';
import { indentUnits } from '../../utils/placeCommand';
import { buildLookupTable, getHelpObjectsForCommand } from './helpSystemData';
import { tryItProgram } from './tryIt';

const code = (text: string) => `\`${text}\``;

/** What a number counts: that is settled, or another parameter behind it says it. */
function unitsOf(parameter: ApiParameter, parameters: readonly ApiParameter[], scope: Scope): string[] {
  // A unit that the library states for the parameter wins over anything that stands behind it.
  if (parameter.unit) return [i18n.t(`text.unit.${parameter.unit}`)];
  // `indexOf` compares by identity, so `parameter` must be an element of this very array.
  // Parameters before it are not searched.
  const behind = parameters.slice(parameters.indexOf(parameter) + 1);
  // Takes the nearest parameter behind whose name ends in "units", in capitals or not. Without one
  // the list of units is empty.
  const units = behind.find(({ name }) => /units$/i.test(name));
  return units?.types.flatMap((type) => valuesOfType(type, scope)).map(code) ?? [];
}

/**
 * Writes one list item for a parameter. A type with named values is described by those values;
 * other types get the help text of their class or general words, and numbers also their units,
 * joined with the language's word for "or".
 */
function describe(parameter: ApiParameter, parameters: readonly ApiParameter[], scope: Scope): string {
  const { db } = scope;
  const values = parameter.types.flatMap((type) => {
    // A callback skips its values and is described in words, like a type that has none.
    const named = type === 'callback' ? [] : valuesOfType(type, scope).map(code);
    if (named.length > 0) return named;
    const kind = db.classOfType(type)?.help.replace(/\.$/, '') ?? i18n.t(`text.type.${type}`);
    const units = type === 'number' || type === 'count' ? unitsOf(parameter, parameters, scope) : [];
    const either = new Intl.ListFormat(i18n.language, { type: 'disjunction' }).format(units);
    return units.length > 0 ? i18n.t('text.inUnits', { kind, units: either }) : kind;
  });
  const note = parameter.isOptional ? ` (${i18n.t('text.optional')})` : '';
  // The set drops repeats, which arise when two types of a parameter lead to the same words.
  return `- **${parameter.name}**${note}: ${[...new Set(values)].join(', ')}`;
}

/**
 * Builds the page as a list of sections in which those that do not apply are `false`, empty or
 * undefined. The filter removes them before the join, so a command without parameters leaves
 * neither a heading nor a gap.
 */
export function findCommandMarkdownByID(id: string): string {
  const { catalogue, scope } = buildLookupTable();
  const command = catalogue.get(id);
  // Every character that is neither letter nor digit gets a backslash, so "a_b" is written "a\_b"
  // and Markdown shows it as typed.
  if (!command) return i18n.t('Text Help Not Implemented', { textId: id.replace(/[^\p{L}\p{N}]/gu, '\\$&') });
  const { path, help, signature, parameters, isAvailable } = command;
  const { language } = scope.db;
  const program = tryItProgram(command, catalogue, language, i18n.t('help.example.yes'));
  const listing = (text: string) => fenced('', text.replaceAll('\t', indentUnits[language]));
  return [
    `# ${path.replaceAll('_', '\\_')}`,
    help,
    listing(signature),
    parameters.length > 0 && `## ${i18n.t('text.parameters')}`,
    parameters.map((parameter) => describe(parameter, parameters, scope)).join('\n'),
    program && `## ${i18n.t('help.tryIt')}\n\n${listing(program)}`,
    !isAvailable && i18n.t('text.needsDevice'),
  ]
    .filter(Boolean)
    .join('\n\n');
}

/**
 * The key is kept and not the page, so that the page can be written anew in another language.
 */
let currentTextSelected = '';

/** After a change of language. */
export const showCommandAgain = (): void => setCurrentCommandSelected(currentTextSelected);

/**
 * Remembers the key, then writes the local page, and only then turns to the help site. That last
 * step is not awaited, so the local text does not depend on it.
 */
export function setCurrentCommandSelected(commandKey: string): void {
  currentTextSelected = commandKey;
  HELPFUNCTION.updateMarkdown(findCommandMarkdownByID(commandKey));
  const { catalogue, scope } = buildLookupTable();
  // The site has no page for a word that is no command.
  if (usesHelpSite() && catalogue.has(commandKey)) void showCommandPage(scope.db.language, commandKey);
}

/** Shows the help of the command that a word or a key names, or lets people choose where it names several. */
export function displayTextHelp(search: string): void {
  // A word that names no command leaves `first` undefined, and the search itself is then tried as
  // a key of the catalogue. One match opens at once; several are offered by their signatures.
  const [first, ...others] = getHelpObjectsForCommand(search) ?? [];
  // An empty search clears the help but leaves the remembered key as it was.
  if (!search) HELPFUNCTION.updateMarkdown('');
  else if (!first || others.length === 0) setCurrentCommandSelected(first?.key ?? search);
  else
    HELPFUNCTION.showCandidates([first, ...others].map(({ key, signature }) => ({ key, name: signature })));
}
