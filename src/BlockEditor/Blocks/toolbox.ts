/**
 * Palettes as data: categories, section labels and blocks with the values that they come with. One function writes them as
 * the XML text that the block editor reads.
 */
import { appState } from '../../AppInfo';
import { i18n } from '../../i18n';
import { storageInterface } from '../../StorageInterface';
import type { TextKey } from '../../textKeys';
import { BlockEditor } from '../BlockEditorAccess';

/** A value that a block comes with: the block that holds it, and its field and text. */
export interface TypedValue {
  type: string;
  field: string;
  value: string;
}

export type Entry =
  | string
  | { block: string; values?: Record<string, TypedValue>; fields?: Record<string, string> }
  | { label: TextKey }
  /** A section that the block editor fills with the program's own variables or blocks. */
  | { generated: string; id: string; style: string }
  | typeof SEPARATOR;

export interface Category {
  /** Text key of the name. */
  name: TextKey;
  id: string;
  style: string;
  entries: Entry[];
}

export const category = (id: string, name: TextKey, style: string, entries: Entry[]): Category => ({
  id,
  name,
  style: `${style}_category`,
  entries,
});

/** Parts groups of blocks within a category. */
export const SEPARATOR = { gap: 40 } as const;

const typed =
  (type: string, field: string) =>
  (value: string | number): TypedValue => ({ type, field, value: String(value) });

export const aNumber = typed('math_number', 'NUM');
export const aPositiveNumber = typed('math_positive_number_only', 'NUM');
export const aValue = typed('math_number_string', 'NUM');
const aComment = typed('comment_text', 'comment');

const signs: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};
const escaped = (text: string) => text.replace(/[&<>"']/g, (sign) => signs[sign] ?? sign);

/** An element with its end written out: a label without one would swallow the blocks that follow. */
const element = (name: string, attributes: Record<string, string | number>, content = '') =>
  `<${name}${Object.entries(attributes)
    .map(([attribute, value]) => ` ${attribute}="${escaped(String(value))}"`)
    .join('')}>${content}</${name}>`;

export function entryText(entry: Entry): string {
  if (typeof entry === 'string') return entryText({ block: entry });
  if ('gap' in entry) return element('sep', { gap: entry.gap });
  if ('label' in entry)
    return element('label', { text: i18n.t(entry.label), 'web-class': 'subcategoryLabel' });
  if ('generated' in entry)
    return element('label', { id: entry.id, categoryStyle: entry.style, custom: entry.generated });
  const fields = Object.entries(entry.fields ?? {}).map(([name, text]) =>
    element('field', { name }, escaped(text)),
  );
  const values = Object.entries(entry.values ?? {}).map(([name, { type, field, value }]) =>
    element(
      'value',
      { name },
      element('shadow', { type }, element('field', { name: field }, escaped(value))),
    ),
  );
  return element('block', { type: entry.block, id: entry.block }, [...fields, ...values].join(''));
}

export const toolboxText = (categories: Category[]): string =>
  element(
    'xml',
    { id: 'toolbox', style: 'display: none' },
    categories
      .map(({ name, id, style, entries }) =>
        element(
          'category',
          { name: i18n.t(name), id, categoryStyle: style },
          entries.map(entryText).join(''),
        ),
      )
      .join(''),
  );

/** Whether each section of the logic group is a category of its own. */
export function isLogicExpanded(): boolean {
  if (appState.getAppState().logicCategoryExpanded === 'enabled') return true;
  return storageInterface.readKey('expandLogicCategory') === 'enabled';
}

/** A part of the logic group: a category of its own, or a labelled section of the one logic category. */
export interface LogicSection extends Category {
  label: TextKey;
}

export function logicCategories(sections: LogicSection[]): Category[] {
  if (isLogicExpanded()) return sections;
  const entries = sections.flatMap(({ label, entries }): Entry[] => [{ label }, ...entries]);
  return [{ name: 'Logic', id: 'logic', style: 'control_category', entries }];
}

export const variablesSection: LogicSection = {
  label: 'logic_sub_category_variables',
  name: 'Variables',
  id: 'control',
  style: 'data_category',
  entries: [{ generated: BlockEditor.VARIABLE_TYPED_CATEGORY_NAME, id: 'data', style: 'data_category' }],
};

export const myBlocksSection: LogicSection = {
  label: 'logic_sub_category_my_blocks',
  name: 'My Blocks',
  id: 'myblocks',
  style: 'myblocks_category',
  entries: [{ generated: BlockEditor.PROCEDURE_CATEGORY_NAME, id: 'myblocks', style: 'myblocks_category' }],
};

/** Comments come with a text that says what to do. */
export const commentSection = (type: string): LogicSection => ({
  label: 'logic_sub_category_comments',
  name: 'comments',
  id: 'comment',
  style: 'comment_category',
  entries: [{ block: type, values: { COMMENT: aComment(i18n.t('blockeditor:com_other_comment')) } }],
});
