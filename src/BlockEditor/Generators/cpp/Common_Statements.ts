/** Control, events, comments and the console. */
import { BlockEditor } from '../../BlockEditorAccess';
import { consoleTarget, precisionVariable } from '../../Blocks/developerVariables';
import { commentRows, controlRows } from '../cLike';
import { decimals, NEXT_ROW, withVirtual } from '../common';
import { getClearConsoleSequence, getConsoleColorSequences } from '../consoleHelpers';
import { messageRows, timerHat } from '../events';
import { cppPrinted } from '../printing';
import { loopDelay } from '../python/Common_Helpers';
import { defineGenerators, field, isSet, statement } from '../rows';

const { CPP } = BlockEditor;

/**
 * The pause in loops is given in milliseconds, whereas the wait block counts in seconds.
 */
export function defineCommonControlBlocksToCPP(): void {
  defineGenerators(CPP, [
    ...controlRows({
      pause: `wait(${loopDelay}, msec);`,
      counter: 'int',
      // The code may give a `double`, while the counter is an `int`. The cast drops the fraction:
      // 2.9 becomes 2.
      whole: (code) => `static_cast<int>(${code})`,
    }),
    statement('control_wait', 'wait({DURATION}, seconds);{comment}'),
    statement('control_stop_project', 'Brain.programStop();{comment}'),
  ]);
}

/**
 * A message is an `event` variable that the frame declares, so these endings are calls on that
 * variable.
 */
export function defineCommonEventBlocksToCPP(): void {
  defineGenerators(CPP, [
    ...messageRows('.broadcast();', '.broadcastAndWait();'),
    timerHat('events_when_timer', 'Brain.Timer.event'),
    timerHat('torra_events_when_timer', 'Brain.Timer.event', 'Brain_timer'),
  ]);
}

export const defineCommentBlocksToCPP = (): void => defineGenerators(CPP, commentRows());

/**
 * Printing and setting the precision both get their variable here, so it is declared as soon as
 * either block is used, and both work on the same one.
 */
const consolePrecision = (): string => CPP.declareVariable(precisionVariable(consoleTarget));

export function defineCommonConsoleBlocksToCPP(): void {
  defineGenerators(CPP, [
    statement(withVirtual('console_print'), 'printf({DATA});{comment}', {
      // The doubled backslash puts the two characters `\n` into the C++ source. A real line break
      // would split the string literal there. It is added only if the block is set to go on to the
      // next row.
      DATA: (block, ...more) =>
        cppPrinted(consolePrecision(), isSet(block, NEXT_ROW) ? '\\n' : '')(block, ...more),
    }),
    statement(withVirtual('console_next_row'), 'printf("\\n");{comment}'),
    statement(withVirtual('console_clear'), `printf("${getClearConsoleSequence('cpp')}");{comment}`),
    statement(withVirtual('console_set_print_precision'), '{variable} = {PRECISION};{comment}', {
      variable: consolePrecision,
      PRECISION: decimals,
    }),
    statement('console_set_font_color', 'printf("{COLOR}");{comment}', {
      COLOR: field((color) => getConsoleColorSequences(color.toLowerCase())),
    }),
  ]);
}
