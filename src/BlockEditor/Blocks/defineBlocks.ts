/**
 * The frame on which every palette stands: a block is one row of a table. `defineBlocks` turns rows into the descriptors
 * that the block editor asks for each time it makes a block, so that texts and pictures are those of the moment.
 */
import { didDeviceValueChange, forceUpdateDropdownDisplay } from '../../helpers';
import { i18n } from '../../i18n';
import {
  type Alignment,
  type BlockArgument,
  BlockEditor,
  type Blockly,
  type EditorBlock,
  type Naming,
  type OptionRow,
  type ValueCheck,
} from '../BlockEditorAccess';
import { type DeveloperVariable, variablesOfBlocks } from './developerVariables';
import type { Choice } from './options';

/** Makes the argument for a new block. The suffix names the picture variant of the workspace's theme. */
export type Argument = (themeSuffix: string, block: EditorBlock) => BlockArgument;

/** A line of a block below its first: a slot for blocks, words, buttons. */
export interface BlockLine {
  textKey?: string;
  text?: string;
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
  /** Words that are the same in every language, in place of a key. */
  text?: string;
  /** Where it isn't that of the rows around it. */
  category?: Category;
  /** The theme's style, where it isn't the category's. */
  style?: string;
  below?: BlockLine[];
  align?: Alignment;
  /** False puts each socket on a line of its own. */
  inputsInline?: boolean;
  /** Connection kind of a reporter that only fits one kind of socket. */
  output?: string | (() => string | undefined);
  checkboxInFlyout?: boolean | (() => boolean);
  /** Whether a new block gets the monitor's extension after those of its shape. */
  monitor?: () => boolean;
  mutator?: string;
  refresh?: Refresh;
  /** Asked while a program that holds the block is generated. They are the same for every block of the type. */
  developerVariables?: () => DeveloperVariable[];
  /** In their place where they depend on the block. */
  ownVariables?: (block: EditorBlock) => DeveloperVariable[];
}

/** A drop-down whose labels follow another, as a motor's direction names follow the motor. A redraw never changes a value. */
export interface Refresh {
  field: string;
  follows: string;
  /** Also when the choice is set to what it was. */
  always?: boolean;
  /** The time after which a new block is redrawn once, in ms. */
  afterCreation?: number;
}

/** A validator runs before its field has the new value. After this time it has. */
const REFRESH_DELAY_MS = 10;

const statement = ['shape_statement', 'context_menu_convert'];
const number = ['output_number', 'context_menu_convert_output_number'];
const boolean = ['output_boolean', 'context_menu_convert_output_boolean'];

/** What a block is, told by the extensions that give it its connections and its entries in the context menu. */
const shapes = {
  statement,
  plainStatement: ['shape_statement'],
  cap: ['shape_end', 'context_menu_convert'],
  plainHat: ['shape_hat'],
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
  plainBoolean: ['output_boolean'],
  plainValue: ['output_number_string'],
  plainText: ['output_string'],
  truth: ['output_boolean', 'context_menu_convert'],
} as const;

type Shape = keyof typeof shapes;
export type Category = keyof typeof BlockEditor.Categories;

/** Styles are named after their category, but for these. */
const styles: Partial<Record<Category, string>> = {
  act: 'actions_blocks',
  sound: 'sounds_blocks',
  dataLists: 'data_lists_blocks',
};

export const blockText = (key: string): string => i18n.t(`blockeditor:${wordsKey(key)}`);

/**
 * Registers the rows' types. A type that is there already is replaced. The key of a block's words is its type after the
 * prefix.
 */
export function defineBlocks(category: Category | null, rows: BlockRow[], keyPrefix = ''): void {
  const categoryStyle = category ? (styles[category] ?? `${category}_blocks`) : 'text_blocks';
  for (const row of rows) {
    const textKey = row.textKey ?? keyPrefix + row.type;
    const style =
      row.style ?? (row.shape === 'hat' || row.shape === 'plainHat' ? `${categoryStyle}_hat` : categoryStyle);
    const { developerVariables, ownVariables = developerVariables } = row;
    if (developerVariables) variablesOfBlocks.set(row.type, developerVariables);
    BlockEditor.Blocks[row.type] = {
      init() {
        const suffix = themeSuffix(this);
        const shape = typeof row.shape === 'function' ? row.shape() : row.shape;
        const { checkboxInFlyout } = row;
        const hasBox = typeof checkboxInFlyout === 'function' ? checkboxInFlyout() : checkboxInFlyout;
        this.jsonInit({
          ...line(0, { textKey, text: row.text, args: row.args, align: row.align }, suffix, this),
          ...Object.assign(
            {},
            ...(row.below ?? []).map((each, index) => line(index + 1, each, suffix, this)),
          ),
          ...(category && { category: BlockEditor.Categories[row.category ?? category] }),
          style,
          extensions: [...shapes[shape], ...(row.monitor?.() ? ['enable_monitor'] : [])],
          inputsInline: row.inputsInline ?? true,
          ...(hasBox && { checkboxInFlyout: true }),
          ...(row.mutator && { mutator: row.mutator }),
        });
        const output = typeof row.output === 'function' ? row.output() : row.output;
        if (output) this.setOutput(true, output);
        this.setTooltip(() => ownTooltip(this.type) || tooltip(textKey || keyPrefix + row.type));
        if (textKey) countWords(this, textKey);
        if (row.refresh) keepRefreshed(this, row.refresh);
      },
      ...(ownVariables && {
        getDeveloperVariables() {
          return ownVariables(this);
        },
      }),
    };
  }
}

const controllerPrefix = /^(kelda|torra|mibo)_/;

/**
 * The controllers say most things alike. Where the catalogue has no text under a line's own key, such as
 * "torra_motion_spin", the one that they share serves: "com_motion_spin".
 */
function wordsKey(key: string): string {
  if (!controllerPrefix.test(key) || i18n.exists(`blockeditor:${key}`)) return key;
  return key.replace(controllerPrefix, 'com_');
}

/** Drawing takes long, and a project that opens sets the device of every block. */
const isOutOfDate = (field: Blockly.FieldDropdown): boolean =>
  field.getOptions(false).find(([, stored]) => stored === field.getValue())?.[0] !== field.getText();

function keepRefreshed(block: EditorBlock, { field, follows, always, afterCreation }: Refresh): void {
  const redrawAfter = (delay: number) =>
    setTimeout(() => {
      const shown = block.isDeadOrDying() ? null : (block.getField(field) as Blockly.FieldDropdown | null);
      if (shown && isOutOfDate(shown)) forceUpdateDropdownDisplay(shown);
    }, delay);
  block.getField(follows)?.setValidator((chosen: string) => {
    if (always || didDeviceValueChange(block, follows, chosen)) redrawAfter(REFRESH_DELAY_MS);
    return chosen;
  });
  if (afterCreation) redrawAfter(afterCreation);
}

function line(number: number, { textKey, text, args, align }: BlockLine, suffix: string, block: EditorBlock) {
  return {
    [`message${number}`]:
      text ?? (textKey ? blockText(textKey) : args.map((_, index) => `%${index + 1}`).join(' ')),
    [`args${number}`]: args.map((make) => make(suffix, block)),
    ...(align && { [`lastDummyAlign${number}`]: align }),
  };
}

/** The number that is typed in a socket; not what a block in it will give. */
const typedNumber = (input?: Blockly.Input | null): string | undefined =>
  input?.connection?.targetBlock()?.getFieldValue('NUM') ?? undefined;

/** Units, each with another form for some numbers, such as "com_options_rotation_units_degrees_one". */
const units = [
  'com_options_distance_units_steps',
  'com_options_distance_units_inches',
  'com_options_rotation_units_degrees',
  'com_options_rotation_units_turns',
];

/** The words in the form that a number asks for, if they begin with a unit. */
function inFormOf(rule: string, words: string): string | undefined {
  for (const key of units) {
    const unit = textIfAny(key);
    if (!unit || !words.startsWith(unit) || /^\p{L}/u.test(words.slice(unit.length))) continue;
    const form = textIfAny(`${key}_${rule}`);
    return form && form + words.slice(unit.length);
  }
  return undefined;
}

const pluralRules = new Map<string, Intl.PluralRules>();

/** Browsers take longer to make them than to make a block. */
function rulesOf(language: string): Intl.PluralRules {
  const rules = pluralRules.get(language) ?? new Intl.PluralRules(language);
  pluralRules.set(language, rules);
  return rules;
}

/**
 * "wait 1 second", but "2 seconds": the words behind a socket follow what is typed in it, where the catalogue has another form of
 * them for a number, as "com_control_wait_one", or of the unit that they begin with. Languages differ in which forms they have.
 */
function countWords(block: EditorBlock, textKey: string): void {
  const pieces = (key: string) => blockText(key).split(/%\d/);
  const rules = rulesOf(i18n.language);
  const hasForms = i18n.exists(`blockeditor:${wordsKey(`${textKey}_one`)}`);
  const words = hasForms ? pieces(textKey) : [];
  for (const [index, { fieldRow }] of block.inputList.entries()) {
    const [field] = fieldRow;
    const input = block.inputList[index - 1];
    if (!field || !input?.connection) continue;
    const isUnit = /^UNITS?$/.test(field.name ?? '');
    const place = words.findIndex((piece) => piece.trim() === field.getValue());
    if (!isUnit && place < 1 && !inFormOf(rules.select(1), String(field.getValue()))) continue;
    const getText = field.getText.bind(field);
    field.getText = () => {
      const typed = typedNumber(block.inputList[index - 1]);
      const rule = typed === undefined ? '' : rules.select(Number(typed));
      const form = `${textKey}_${rule}`;
      const own =
        rule && place > 0 && i18n.exists(`blockeditor:${wordsKey(form)}`) && pieces(form)[place]?.trim();
      return own || (rule && inFormOf(rule, getText())) || getText();
    };
    if (isUnit) field.getAriaValue = field.getText;
    // The block is redrawn when the number changes.
    const getSize = field.getSize.bind(field);
    let drawn = getText();
    field.getSize = () => {
      const shown = field.getText();
      if (shown !== drawn) field.markDirty();
      drawn = shown;
      return getSize();
    };
  }
}

const textIfAny = (key: string): string =>
  i18n.exists(`blockeditor:${key}`) ? i18n.t(`blockeditor:${key}`) : '';

const tooltip = (textKey: string): string => textIfAny(wordsKey(`${textKey} tooltip`));

/** What a line says of a common block, where that does something of its own there. */
export const ownTooltip = (type: string): string => textIfAny(`${type} tooltip`);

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

/** A socket for what is shown, joined or sent, and so stays as it was typed. */
export const wordsInput =
  (name: string, check?: ValueCheck): Argument =>
  () => ({ type: 'input_value', name, keepsWords: true, ...(check && { check }) });

export const numberInput = (name: string): Argument => value(name, 'Number');
export const anyValue = (name: string) => value(name, ['Number', 'String', 'ColorName']);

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

/** A drop-down builder for rows that are asked for each time they are needed, such as the configured motors. */
export const listOf =
  (rows: () => OptionRow[]) =>
  (name: string): ReturnType<DropdownBuilder> => ({ type: 'field_dropdown', name, options: rows });

/** Its rows are names that can go while a block still has them. */
export const naming =
  (names: Naming, build: ReturnType<typeof listOf>) =>
  (name: string): ReturnType<DropdownBuilder> => ({ ...build(name), names });

/** A drop-down of fixed choices. */
export const choice = (name: string, choices: readonly Choice[]): Argument =>
  dropdown(name, dropdownOf(choices));

/** A drop-down whose rows depend on another field. While the block is being made, that field's value is the empty text. */
export const dependent =
  (name: string, follows: string, rows: (chosen: string) => OptionRow[], names?: Naming): Argument =>
  (_, block) => ({ ...listOf(() => rows(block.getFieldValue(follows) ?? ''))(name), names });

export function optionRow(choice: Choice): OptionRow {
  if (typeof choice === 'string') return [choice, choice];
  if ('sign' in choice) return [choice.sign, choice.value];
  return [blockText(choice[0]), choice[1]];
}

/** A switch at the end of a block, which shows its words while it is on. */
export const toggle =
  (name: string, textKey: string): Argument =>
  () => ({ type: 'field_mutatortoggle', name, expandedText: blockText(textKey) });

/** At the end of a print block: printing also moves the cursor to the next row. */
export const nextRowToggleOf = (keyPrefix: string): Argument =>
  toggle('andsetcursortonextrow_mutator', `${keyPrefix}_looks_set_to_next_row`);
export const nextRowToggle = nextRowToggleOf('com');

/** At the end of a move: the program goes on while the robot moves. */
export const dontWaitToggle = toggle('anddontwait_mutator', 'com_block_and_dont_wait');
