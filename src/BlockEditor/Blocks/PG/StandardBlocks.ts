/** The parts of the logic group that every playground robot's palette has. */
import { i18n } from '../../../i18n';
import { controlSection, eventsSection, messageEntries, operatorsSection } from '../Common/commonSections';
import {
  aPositiveNumber,
  type Category,
  commentSection,
  type Entry,
  type LogicSection,
  logicCategories,
  myBlocksSection,
  SEPARATOR,
  variablesSection,
} from '../toolbox';

/**
 * The sections are functions, so the operators' word for Robot is translated when a palette is
 * built, not when the module loads. The variables and myBlocks functions hand out one shared
 * section at each call, so a caller must not change what it gets.
 */
export const StandardBlocks = {
  controlsCategory: (): LogicSection => controlSection('pg'),
  operators: (): LogicSection => operatorsSection('pg', i18n.t('Robot')),
  variables: (): LogicSection => variablesSection,
  myBlocks: (): LogicSection => myBlocksSection,
  commentCategory: (): LogicSection => commentSection('sarvik_other_comment'),
  BLOCK_SEPARATOR: SEPARATOR,
};

/**
 * The prefix reaches only the reset and value blocks, while the event hat stays a pg one. With
 * 'dibbit' the section offers dibbit_sensing_reset_timer, dibbit_sensing_timer_value and
 * pg_events_when_timer, whose AMOUNT starts at 1.
 */
const timerSection = (prefix: string): LogicSection => ({
  label: 'logic_sub_category_timer',
  name: 'category_timer',
  id: 'timer',
  style: 'timer_category',
  entries: [
    `${prefix}_sensing_reset_timer`,
    `${prefix}_sensing_timer_value`,
    { block: 'pg_events_when_timer', values: { AMOUNT: aPositiveNumber(1) } },
  ] satisfies Entry[],
});

/** `timerPrefix` names the line whose timer blocks are offered. */
export const logicGroup = (timerPrefix: 'pg' | 'dibbit' = 'pg'): Category[] =>
  logicCategories([
    StandardBlocks.controlsCategory(),
    timerSection(timerPrefix),
    eventsSection(['pg_events_when_started', SEPARATOR, ...messageEntries('pg')]),
    StandardBlocks.operators(),
    StandardBlocks.variables(),
    StandardBlocks.myBlocks(),
    StandardBlocks.commentCategory(),
  ]);
