/**
 * Every line knows the common blocks under names of its own: "kelda_control_wait" is the block "control_wait". This is the
 * one table of those names; palettes, generators, checks and help read it. It needs no block editor.
 */
import { words } from '@pelmora/basics';

const linePrefixes = [
  'dibbit',
  'pello',
  'kelda',
  'torra',
  'wendal',
  'mibo',
  'sarvik',
  'flenn',
  'pg',
] as const;
export type LinePrefix = (typeof linePrefixes)[number];

/** The line's type, and the common type that it stands for. */
export type Aliases = Readonly<Record<string, string>>;

/** What follows the prefix and the category word, and the common type where it isn't made of these words. */
type Ending = string | [ending: string, common: string];

const events: Ending[] = [
  'when_started',
  'when_timer',
  'when_broadcasted',
  'broadcast',
  'broadcast_and_wait',
];

const control: Ending[] = [
  ...words('wait repeat forever if if_else if_elseif_else wait_until repeat_until while break stop_project'),
];

const random: Ending = ['random', 'mibo_operator_random'];

const operators: Ending[] = [
  ...words(`math comparison range logic not remainder_image function function_atan2 join find length
    contains convert`),
  ['round', 'mibo_operator_round'],
  ['remainder', 'mibo_operator_remainder'],
];

const consoleBlocks: Ending[] = ['print', 'next_row', 'clear', 'set_print_precision', 'set_font_color'];

const screen: Ending[] = [
  ...words(`print set_cursor cursor_next_row clear_row clear_all_rows set_font set_print_precision
    set_pen_width set_pen_color set_fill_color draw_pixel draw_line draw_rectangle draw_circle`),
];

const variables: Ending[] = [
  ['variable', 'data_variable'],
  ['boolean_variable', 'data_bool_variable'],
  ['set_variable', 'data_setvariableto'],
  ['change_variable', 'data_changevariableby'],
  ['set_boolean_variable', 'data_boolean_setvariableto'],
  ['set_item_of_array', 'data_replaceitemoflist'],
  ['item_of_array', 'data_itemoflist'],
  ['size_of_array', 'data_lengthoflist'],
  ['set_array_to', 'data_setlistto'],
  ['item_of_2d_array', 'data_itemof2dlist'],
  ['set_item_of_2d_array', 'data_replaceitemof2dlist'],
  ['set_2d_array_to', 'data_set2darrayto'],
  ['length_of_2d_array', 'data_lengthof2dlistdimension'],
];

/** The getters' twins with a check box in the palette. They are the same to a generator. */
export const watchedGetters: Aliases = {
  data_variable: 'data_variable_with_checkbox',
  data_bool_variable: 'data_bool_variable_with_checkbox',
};

const named = (beginning: string, commonWord: string, endings: Ending[]): Aliases =>
  Object.fromEntries(
    endings
      .map((each) => (typeof each === 'string' ? [each, `${commonWord}_${each}`] : each))
      .map(([ending, common]) => [`${beginning}_${ending}`, common])
      // Three common operators bear Mibo's prefix already.
      .filter(([type, common]) => type !== common),
  );

/** Sarvik and Flenn keep events, variables and random numbers under the word "logic". */
const wordOf = (prefix: LinePrefix, usual: string) =>
  prefix === 'sarvik' || prefix === 'flenn' ? 'logic' : usual;

/** What the types of a line's variable blocks begin with, such as "kelda_variables". */
export const variablesPrefixOf = (prefix: LinePrefix): string => `${prefix}_${wordOf(prefix, 'variables')}`;

const ofEveryLine = (prefix: LinePrefix): Aliases => ({
  ...named(`${prefix}_${wordOf(prefix, 'events')}`, 'events', events),
  ...named(`${prefix}_control`, 'control', control),
  ...named(`${prefix}_operator`, 'operator', operators),
  ...named(`${prefix}_${wordOf(prefix, 'operator')}`, 'operator', [random]),
  ...named(`${prefix}_console`, 'console', consoleBlocks),
  ...named(variablesPrefixOf(prefix), 'data', variables),
  [`${prefix}_other_comment`]: 'other_comment',
});

const withScreen = (prefix: LinePrefix): Aliases => ({
  ...ofEveryLine(prefix),
  ...named(`${prefix}_screen`, 'screen', screen),
});

/** How a virtual robot prints, in Kelda's programs and in the playground's alike. */
const virtualPrinting = named('kelda_looks', 'screen', [
  'print_virtual',
  ['next_row_virtual', 'screen_cursor_next_row_virtual'],
  'set_print_precision_virtual',
  'clear_all_rows_virtual',
]);

const borrowedComment = { sarvik_other_comment: 'other_comment' };

const tables: Record<LinePrefix, () => Aliases> = {
  dibbit: () => ofEveryLine('dibbit'),
  pello: () => ofEveryLine('pello'),
  kelda: () => ({ ...withScreen('kelda'), ...virtualPrinting }),
  torra: () => withScreen('torra'),
  // An arm's program is made of Torra's blocks, but for these.
  wendal: () => ({
    ...named('wendal_console', 'console', [
      ...words('print next_row_virtual clear_virtual set_print_precision_virtual'),
    ]),
    ...borrowedComment,
  }),
  mibo: () => withScreen('mibo'),
  sarvik: () => ofEveryLine('sarvik'),
  flenn: () => ofEveryLine('flenn'),
  pg: () => ({ ...ofEveryLine('pg'), ...virtualPrinting, ...borrowedComment }),
};

const made: Partial<Record<LinePrefix, Aliases>> = {};

/** The names that a line gives to common blocks. A line may define one of them anew, as the playground does its setters. */
export function aliasesOf(prefix: LinePrefix): Aliases {
  made[prefix] ??= tables[prefix]();
  return made[prefix];
}

let all: Map<string, string> | undefined;

/** The common type that a type stands for, whatever its line; any other type is answered as it is. */
export function commonTypeOf(type: string): string {
  all ??= new Map(linePrefixes.flatMap((prefix) => Object.entries(aliasesOf(prefix))));
  return all.get(type) ?? type;
}

/** The line's name for a common block; the common name where the line has none. */
export const lineTypeOf = (prefix: LinePrefix, common: string): string =>
  Object.entries(aliasesOf(prefix)).find(([, each]) => each === common)?.[0] ?? common;
