/** Says what can be chosen and filled in on a block, by looking at the block. */
import type { Blockly } from '../../BlockEditor/BlockEditorAccess';
import { i18n } from '../../i18n';

/** A longer list is not read; it is shown by its beginning. */
const mostChoices = 8;

/** Names of devices are typed by people, and must not be taken for markdown. */
const plain = (text: string): string => text.trim().replace(/[\\`*_[\]<>!#&]/g, '\\$&');

const say = (kind: string, shown = '', choices = '') =>
  i18n.t(`help.input.${kind}`, { shown: plain(shown), choices });

function aboutChoice(field: Blockly.FieldDropdown): string {
  const labels = field
    .getOptions(false)
    .flatMap((row) => (row === 'separator' ? [] : [row[0]]))
    .flatMap((label) => (typeof label === 'string' ? label : 'alt' in label ? label.alt : []))
    .map((label) => `**${plain(label)}**`);
  if (labels.length < 2) return say('onlyChoice', field.getText());
  const isLong = labels.length > mostChoices;
  const list = new Intl.ListFormat(i18n.language, { type: 'disjunction' }).format(
    isLong ? labels.slice(0, 3) : labels,
  );
  return say(isLong ? 'manyChoices' : 'choice', field.getText(), list);
}

function aboutField(field: Blockly.Field): string | undefined {
  if (field.referencesVariables()) return;
  if ('getOptions' in field) return aboutChoice(field as Blockly.FieldDropdown);
  return field.name?.endsWith('_mutator') ? say(field.name) : undefined;
}

function aboutSocket({ name, connection }: Blockly.Input): string | undefined {
  if (!connection || name.startsWith('SUBSTACK')) return;
  const [kind = ''] = connection.getCheck() ?? [];
  if (kind === 'Boolean') return say('question');
  const typed = connection.targetBlock();
  const [field] = typed?.getFields() ?? [];
  if (!field?.getText().trim()) return say('gap');
  return (
    aboutField(field) ??
    say(/^math_(?!number_string)/.test(typed?.type ?? '') ? 'number' : 'value', field.getText())
  );
}

/** A markdown list, in the order in which the block is read. */
export function describeInputs(block: Blockly.Block): string {
  if (block.type.includes('mixed_')) return `- ${say('python')}`;
  const lines = block.inputList.flatMap((input) => [...input.fieldRow.map(aboutField), aboutSocket(input)]);
  return [...new Set(lines.filter(Boolean))].map((line) => `- ${line}`).join('\n');
}
