/**
 * The frame on which every palette stands: a block is one row of a table. `defineBlocks` turns rows into the descriptors
 * that the block editor asks for each time it makes a block, so that texts and pictures are those of the moment.
 */
import { i18n } from '../../i18n';
import {
  type Alignment,
  type BlockArgument,
  BlockEditor,
  type EditorBlock,
  type OptionRow,
  type ValueCheck,
} from '../BlockEditorAccess';
import type { Choice } from './options';

/** Makes the argument for a new block. The suffix names the picture variant of the workspace's theme. */
export type Argument = (themeSuffix: string) => BlockArgument;

/** A line of a block below its first: a slot for blocks, words, buttons. */
export interface BlockLine {
  textKey?: string;
  args: Argument[];
  align?: Alignment;
}

export interface BlockRow {
  type: string;
  /** Worked out for each new block where it depends on the program's state. */
  shape: Shape | (() => Shape);
  args: Argument[];
  /** The key of the block's words, where it isn't made from the type. The empty key stands for a block without words. */
  textKey?: string;
  /** The theme's style, where it isn't the category's. */
  style?: string;
  below?: BlockLine[];
  align?: Alignment;
  /** False puts each socket on a line of its own. */
  inputsInline?: boolean;
  /** Connection kind of a reporter that only fits one kind of socket. */
  output?: string;
  checkboxInFlyout?: boolean;
  mutator?: string;
}

const statement = ['shape_statement', 'context_menu_convert'];
const number = ['output_number', 'context_menu_convert_output_number'];
const boolean = ['output_boolean', 'context_menu_convert_output_boolean'];

/** What a block is, told by the extensions that give it its connections and its entries in the context menu. */
const shapes = {
  statement,
  plainStatement: ['shape_statement'],
  cap: ['shape_end', 'context_menu_convert'],
  hat: ['shape_hat', 'context_menu_convert', 'context_menu_convert_dummy'],
  branch: ['shape_statement', 'context_menu_convert_group_c'],
  twoBranches: ['shape_statement', 'context_menu_convert_group_e'],
  manyBranches: ['shape_statement', 'context_menu_convert_group_ce'],
  number,
  boolean,
  /** Words have no conversion of their own: they take the numbers'. */
  text: ['output_string', 'context_menu_convert_output_number'],
  numberOrText: ['output_number_string', 'context_menu_convert_output_number'],
  watchedNumber: [...number, 'enable_monitor'],
  watchedBoolean: [...boolean, 'enable_monitor'],
  numberGetter: ['contextMenu_getVariableBlock', ...number],
  booleanGetter: ['contextMenu_getVariableBlock', ...boolean],
  watchedNumberGetter: ['contextMenu_getVariableBlock', ...number, 'enable_monitor'],
  watchedBooleanGetter: ['contextMenu_getVariableBlock', ...boolean, 'enable_monitor'],
  plainNumber: ['output_number'],
  plainText: ['output_string'],
  truth: ['output_boolean', 'context_menu_convert'],
} as const;

type Shape = keyof typeof shapes;
type Category = keyof typeof BlockEditor.Categories;

/** Styles are named after their category, but for these. */
const styles: Partial<Record<Category, string>> = {
  act: 'actions_blocks',
  sound: 'sounds_blocks',
  dataLists: 'data_lists_blocks',
};

const blockText = (key: string): string => i18n.t(`blockeditor:${key}`);

/**
 * Registers the rows' types. A type that is there already is replaced. The key of a block's words is its type after the
 * prefix.
 */
export function defineBlocks(category: Category | null, rows: BlockRow[], keyPrefix = ''): void {
  const categoryStyle = category ? (styles[category] ?? `${category}_blocks`) : 'text_blocks';
  for (const row of rows) {
    const textKey = row.textKey ?? keyPrefix + row.type;
    const style = row.style ?? (row.shape === 'hat' ? `${categoryStyle}_hat` : categoryStyle);
    BlockEditor.Blocks[row.type] = {
      init() {
        const suffix = themeSuffix(this);
        const shape = typeof row.shape === 'function' ? row.shape() : row.shape;
        this.jsonInit({
          ...line(0, { textKey, args: row.args, align: row.align }, suffix),
          ...Object.assign({}, ...(row.below ?? []).map((each, index) => line(index + 1, each, suffix))),
          ...(category && { category: BlockEditor.Categories[category] }),
          style,
          extensions: [...shapes[shape]],
          inputsInline: row.inputsInline ?? true,
          ...(row.checkboxInFlyout && { checkboxInFlyout: true }),
          ...(row.mutator && { mutator: row.mutator }),
        });
        if (row.output) this.setOutput(true, row.output);
        this.setTooltip(() => tooltip(textKey || keyPrefix + row.type));
      },
    };
  }
}

function line(number: number, { textKey, args, align }: BlockLine, suffix: string) {
  return {
    [`message${number}`]: textKey ? blockText(textKey) : args.map((_, index) => `%${index + 1}`).join(' '),
    [`args${number}`]: args.map((make) => make(suffix)),
    ...(align && { [`lastDummyAlign${number}`]: align }),
  };
}

const tooltip = (textKey: string): string => {
  const key = `blockeditor:${textKey} tooltip`;
  return i18n.exists(key) ? i18n.t(key) : '';
};

/**
 * Which variant of its pictures a new block shows: the suffix of its workspace's theme. A workspace without a view has no
 * theme.
 */
export function themeSuffix(block: EditorBlock): string {
  const { workspace } = block as { workspace: { getTheme?: () => { suffix?: string } } };
  return workspace.getTheme ? (workspace.getTheme().suffix ?? '') : 'hc';
}

/** A line's own names for blocks that are defined already: each builds exactly the same block. */
export function defineAliases(aliases: Record<string, string>): void {
  for (const [alias, type] of Object.entries(aliases)) {
    const definition = BlockEditor.Blocks[type];
    if (!definition) throw new Error(`${alias} stands for ${type}, which is not defined`);
    BlockEditor.Blocks[alias] = definition;
  }
}

type Rest = Partial<Omit<BlockRow, 'type' | 'shape' | 'args'>>;

/** Makes rows of one shape: `statement('console_print', value('DATA'))`. */
const rowOf =
  (shape: BlockRow['shape'], rest: Rest = {}) =>
  (type: string, ...args: Argument[]): BlockRow => ({ type, shape, args, ...rest });

export const row = {
  statement: rowOf('statement'),
  plainStatement: rowOf('plainStatement'),
  cap: rowOf('cap'),
  hat: rowOf('hat'),
  number: rowOf('number'),
  boolean: rowOf('boolean'),
  text: rowOf('text'),
  numberOrText: rowOf('numberOrText'),
  /** Reporters that can be watched: the palette shows a check box beside them. */
  watchedNumber: rowOf('watchedNumber', { checkboxInFlyout: true }),
  watchedBoolean: rowOf('watchedBoolean', { checkboxInFlyout: true }),
};

/** A socket for a value. Without a check any reporter fits. */
export const value =
  (name: string, check?: ValueCheck): Argument =>
  () => ({ type: 'input_value', name, ...(check && { check }) });

export const numberInput = (name: string): Argument => value(name, 'Number');

/** A slot for blocks, on a line of its own. */
export const slot = (name: string): BlockLine => ({ args: [() => ({ type: 'input_statement', name })] });

/** Makes a drop-down field of the given name; picture lists also look at the theme. */
export type DropdownBuilder = (
  name: string,
  themeSuffix: string,
) => Extract<BlockArgument, { type: 'field_dropdown' }>;

export const dropdown =
  (name: string, build: DropdownBuilder): Argument =>
  (suffix) =>
    build(name, suffix);

/** A drop-down builder for fixed choices, with their texts in the present language. */
export const dropdownOf =
  (choices: readonly Choice[]) =>
  (name: string): ReturnType<DropdownBuilder> => ({
    type: 'field_dropdown',
    name,
    options: choices.map(optionRow),
  });

function optionRow(choice: Choice): OptionRow {
  if (typeof choice === 'string') return [choice, choice];
  if ('sign' in choice) return [choice.sign, choice.value];
  return [blockText(choice[0]), choice[1]];
}

/** At the end of a print block: printing also moves the cursor to the next row. */
export const nextRowToggle: Argument = () => ({
  type: 'field_mutatortoggle',
  name: 'andsetcursortonextrow_mutator',
  expandedText: blockText('com_looks_set_to_next_row'),
});
