/** Says what can be chosen and filled in on a block, by looking at the block. */
import type { Blockly } from '../../BlockEditor/BlockEditorAccess';
import { i18n } from '../../i18n';

/** A longer list is not read; it is shown by its beginning. */
const mostChoices = 8;

/** Names of devices are typed by people, and must not be taken for markdown. */
const plain = (text: string): string => text.trim().replace(/[\\`*_[\]<>!#&]/g, '\\$&');

/** What a number means that its block does not say itself, by the ends of the block's type and of the socket's name. */
const meanings: [meaning: string, socket: RegExp][] = [
  ['angle', /_move_at(_angle)?(\.|_for\.(ANGLE|DEGREES))/],
  ['turn', /_turn(_direction)?_for\./],
  ['rotation', /(drive|to|gyro)_rotation\./],
  ['heading', /_heading\.|gps_set_location\.DEGREES/],
  ['percent', /_(velocity|power|brightness|torque|volume)\./],
  ['seconds', /_(control_wait|when_timer|timeout)\./],
  ['first', /_(vision_object|object_index)\./],
  ['row', /_(set_cursor|clear_row)\.ROW/],
  ['column', /_set_cursor\.COLUMN/],
  ['across', /_screen_.*\.X/],
  ['down', /_screen_.*\.Y/],
];

const say = (kind: string, shown = '', choices = '') =>
  i18n.t(`help.input.${kind}`, { shown: plain(shown), choices });

function aboutChoice(field: Blockly.FieldDropdown): string | undefined {
  const labels = field
    .getOptions(false)
    .flatMap((row) => (row === 'separator' ? [] : [row[0]]))
    .flatMap((label) => (typeof label === 'string' ? label : 'alt' in label ? label.alt : []))
    .map((label) => `**${plain(label)}**`);
  // The only device may get company; the only unit will not.
  if (labels.length < 2)
    return /UNIT/i.test(field.name ?? '') ? undefined : say('onlyChoice', field.getText());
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

/** Several gaps may hold the same number. The last words before each tell them apart, as in "x 10" and "y 10". */
function wordsBefore(input: Blockly.Input): string {
  const gaps = input
    .getSourceBlock()
    .inputList.filter(({ connection }) => connection?.targetBlock()?.isShadow());
  const label = input.fieldRow.at(-1);
  if (gaps.length < 2 || !label || label.EDITABLE) return '';
  return label
    .getText()
    .replace(/^\p{P}+/u, '')
    .trim()
    .split(/\s+/)
    .slice(-2)
    .join(' ');
}

function aboutSocket(input: Blockly.Input): string | undefined {
  const { name, connection } = input;
  if (!connection || name.startsWith('SUBSTACK')) return;
  const [kind = ''] = connection.getCheck() ?? [];
  if (kind === 'Boolean') return say('question');
  const typed = connection.targetBlock();
  // A table's row is no gap.
  if (typed?.isShadow() === false) return;
  const [field] = typed?.getFields() ?? [];
  if (!field?.getText().trim()) return say('gap');
  const socket = `${input.getSourceBlock().type}.${name}`;
  const [meaning] = meanings.find(([, sockets]) => sockets.test(socket)) ?? [];
  return aboutField(field) ?? (meaning && say(meaning, `${wordsBefore(input)} ${field.getText()}`));
}

/** A markdown list, in the order in which the block is read. */
export function describeInputs(block: Blockly.Block): string {
  if (block.type.includes('mixed_')) return `- ${say('python')}`;
  const lines = block.inputList.flatMap((input) => [...input.fieldRow.map(aboutField), aboutSocket(input)]);
  return [...new Set(lines.filter(Boolean))].map((line) => `- ${line}`).join('\n');
}
