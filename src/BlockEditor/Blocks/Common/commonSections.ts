/** The sections of the logic group that every palette has, under the line's own names for their blocks. */
import { i18n } from '../../../i18n';
import { type LinePrefix, lineTypeOf } from '../aliases';
import {
  aNumber,
  aValue,
  type Category,
  category,
  type Entry,
  type LogicSection,
  SEPARATOR,
} from '../toolbox';

/**
 * Entries are written with the shared block names and get the line's own here. Order and number
 * stay the same, so separators and groups keep their places.
 */
const underPrefix = (prefix: LinePrefix, entries: Entry[]): Entry[] =>
  entries.map((entry) => {
    // A bare string is a block type without preset values, so the whole entry is renamed.
    if (typeof entry === 'string') return lineTypeOf(prefix, entry);
    // The entry is copied, not changed in place, and its values and fields are carried over as
    // they are. Only the outer block gets a new name, not the blocks that fill its sockets. An
    // object without a block passes through untouched.
    return 'block' in entry ? { ...entry, block: lineTypeOf(prefix, entry.block) } : entry;
  });

/**
 * A block added here belongs inside the list given to underPrefix, under its shared name; outside
 * it, the palette would ask for the shared type instead of the line's own.
 */
export const controlSection = (prefix: LinePrefix): LogicSection => ({
  label: 'logic_sub_category_control',
  name: 'Control',
  id: 'controls',
  style: 'control_category',
  entries: underPrefix(prefix, [
    { block: 'control_wait', values: { DURATION: aNumber(1) } },
    // Four times "drive, turn 90 degrees" is a square.
    { block: 'control_repeat', values: { TIMES: aNumber(4) } },
    'control_forever',
    SEPARATOR,
    'control_if',
    'control_if_else',
    'control_if_elseif_else',
    SEPARATOR,
    'control_wait_until',
    'control_repeat_until',
    'control_while',
    SEPARATOR,
    'control_break',
    'control_stop_project',
  ]),
});

/**
 * Unlike the control and operator sections, this one takes no prefix and renames nothing. The
 * entries must already carry the line's names, as those from messageEntries do.
 */
export const eventsSection = (entries: Entry[]): LogicSection => ({
  label: 'logic_sub_category_events',
  name: 'events',
  id: 'event',
  style: 'event_category',
  entries,
});

/**
 * Returns bare entries instead of a section, so that a line can place them among its own events
 * before handing the whole list to eventsSection.
 */
export const messageEntries = (prefix: LinePrefix): Entry[] =>
  underPrefix(prefix, ['events_when_broadcasted', 'events_broadcast', 'events_broadcast_and_wait']);

/** The blocks for texts come with the robot's name. Young children are spared the arc tangent of two numbers. */
export const operatorsSection = (prefix: LinePrefix, name: string, { atan2 = true } = {}): LogicSection => ({
  label: 'logic_sub_category_operators',
  name: 'Operators',
  id: 'operators',
  style: 'operators_category',
  entries: underPrefix(prefix, [
    { block: 'operator_math', values: { NUM1: aNumber(1), NUM2: aNumber(1) } },
    { block: 'mibo_operator_random', values: { FROM: aNumber(1), TO: aNumber(6) } },
    SEPARATOR,
    { block: 'operator_comparison', values: { NUM1: aValue(1), NUM2: aValue(1) } },
    { block: 'operator_range', values: { NUM1: aNumber(1), NUM2: aNumber(5), NUM3: aNumber(10) } },
    'operator_logic',
    'operator_not',
    SEPARATOR,
    { block: 'mibo_operator_round', values: { NUM: aNumber(3.14), DECIMAL: aNumber(1) } },
    { block: 'mibo_operator_remainder', values: { NUM1: aNumber(10), NUM2: aNumber(3) } },
    { block: 'operator_function', values: { NUM: aNumber(9) }, fields: { OPERATOR: 'sqrt' } },
    ...(atan2 ? [{ block: 'operator_function_atan2', values: { X: aNumber(1), Y: aNumber(1) } }] : []),
    SEPARATOR,
    { block: 'operator_join', values: { STRING1: aValue(i18n.t('Hello ')), STRING2: aValue(name) } },
    { block: 'operator_find', values: { INDEX: aValue(1), STRING: aValue(name) } },
    { block: 'operator_length', values: { STRING: aValue(name) } },
    { block: 'operator_contains', values: { STRING1: aValue(name), STRING2: aValue(name.charAt(0)) } },
    { block: 'operator_convert', values: { VALUE: aValue(1) } },
  ]),
});

/** A print block that ends its row: printing in a loop would otherwise write everything into one line. */
export const printing = (block: string): Entry => ({
  block,
  values: { DATA: aValue(i18n.t('Hello')) },
  fields: { andsetcursortonextrow_mutator: 'true' },
});

/**
 * The types are put together directly, without underPrefix: "wendal" gives wendal_console_print.
 * So the line is passed without a closing underscore, which would otherwise be doubled, and a line
 * that uses this category needs all five blocks defined under its name. Only the print block goes
 * through printing, which presets its text and the move to the next row.
 */
export const consoleCategory = (line: string): Category =>
  category('console', 'Console', 'console', [
    printing(`${line}_console_print`),
    `${line}_console_next_row`,
    `${line}_console_clear`,
    SEPARATOR,
    `${line}_console_set_font_color`,
    `${line}_console_set_print_precision`,
  ]);
