/** Writes the help of a command from what the robot's library says about it. */
import type { ApiParameter } from '@pelmora/robot-api';
import { HELPFUNCTION, helpStore } from '../../../controls/help';
import { showCommandPage, usesHelpSite } from '../../../HelpSystem/sitePages';
import { i18n } from '../../../i18n';
import { type Scope, valuesOfType } from '../../autocomplete/argumentValues';
import { indentUnits } from '../../utils/placeCommand';
import { buildLookupTable, getHelpObjectsForCommand } from './helpSystemData';

const code = (text: string) => `\`${text}\``;

function describe(parameter: ApiParameter, scope: Scope): string {
  const { db } = scope;
  const values = parameter.types.flatMap((type) => {
    const named = type === 'callback' ? [] : valuesOfType(type, scope).map(code);
    return named.length > 0 ? named : (db.classOfType(type)?.help ?? i18n.t(`text.type.${type}`));
  });
  const note = parameter.isOptional ? ` (${i18n.t('text.optional')})` : '';
  return `- **${parameter.name}**${note}: ${[...new Set(values)].join(', ')}`;
}

export function findCommandMarkdownByID(id: string): string {
  const { catalogue, scope } = buildLookupTable();
  const command = catalogue.get(id);
  if (!command) return i18n.t('Text Help Not Implemented', { textId: id.replace(/[^\p{L}\p{N}]/gu, '\\$&') });
  const { help, signature, parameters, isAvailable } = command;
  return [
    `# ${id.replace(/ \d+$/, '').replace('.()', '()').replaceAll('_', '\\_')}`,
    help,
    `\`\`\`\n${signature.replaceAll('\t', indentUnits[scope.db.language])}\n\`\`\``,
    parameters.length > 0 && `## ${i18n.t('text.parameters')}`,
    parameters.map((parameter) => describe(parameter, scope)).join('\n'),
    !isAvailable && i18n.t('text.needsDevice'),
  ]
    .filter(Boolean)
    .join('\n\n');
}

let currentTextSelected = '';

/** After a change of language. */
export function showCommandAgain(): void {
  if (helpStore.get().markdown) setCurrentCommandSelected(currentTextSelected);
}

export function setCurrentCommandSelected(commandKey: string): void {
  currentTextSelected = commandKey;
  HELPFUNCTION.updateMarkdown(findCommandMarkdownByID(commandKey));
  const { catalogue, scope } = buildLookupTable();
  // The site has no page for a word that is no command.
  if (usesHelpSite() && catalogue.has(commandKey)) void showCommandPage(scope.db.language, commandKey);
}

/** Shows the help of the command that a word or a key names, or lets people choose where it names several. */
export function displayTextHelp(search: string): void {
  const [first, ...others] = getHelpObjectsForCommand(search) ?? [];
  if (!search) HELPFUNCTION.updateMarkdown('');
  else if (!first || others.length === 0) setCurrentCommandSelected(first?.key ?? search);
  else
    HELPFUNCTION.showCandidates([first, ...others].map(({ key, signature }) => ({ key, name: signature })));
}
