/** Control, events, printing and My Blocks. */
import { BlockEditor } from '../../BlockEditorAccess';
import { commentRows, controlRows } from '../cLike';
import { decimals, NEXT_ROW, withVirtual } from '../common';
import { messageRows, timerHat } from '../events';
import { myBlockRows } from '../myBlocks';
import { printedBlock } from '../printing';
import { loopDelay } from '../python/Common_Helpers';
import { check, defineGenerators, quoted, statement, toggle } from '../rows';
import { readFrom } from './values';

const { JavaScript } = BlockEditor;

/** The runner has one console: it shows what is printed on a screen too. */
const printing = (looks: string, onConsole: string, onScreen: string): string[] => [
  `looks_${looks}`,
  `mibo_looks_${looks}`,
  ...withVirtual(`console_${onConsole}`),
  ...withVirtual(`screen_${onScreen}`),
];

/**
 * `console_precision` is a variable of the written program: the precision block assigns it and
 * each print call passes it on, so both templates must use the same name. The loop counter is
 * declared with `var` because the runner knows no `let`.
 */
export function defineCommonStatementsToJavaScript(): void {
  defineGenerators(JavaScript, [
    ...controlRows({
      pause: `wait(${loopDelay / 1000});`,
      counter: 'var',
      // Numbers in JavaScript may have a fraction, so 2.5 is cut to 2 here.
      whole: (code) => `Math.floor(${code})`,
    }),
    statement('control_wait', 'wait({DURATION});'),
    statement('control_stop_project', 'stopProject();'),

    ...messageRows('.broadcast();', '.broadcastAndWait();'),
    timerHat('events_when_timer', 'whenTimer'),

    statement(printing('print', 'print', 'print'), 'print({DATA}, console_precision);{next}', {
      printed: check(printedBlock),
      next: toggle(NEXT_ROW, '\nnextRow();'),
    }),
    statement(printing('next_row', 'next_row', 'cursor_next_row'), 'nextRow();'),
    statement(printing('clear_all_rows', 'clear', 'clear_all_rows'), 'clearConsole();'),
    statement(
      printing('set_print_precision', 'set_print_precision', 'set_print_precision'),
      'console_precision = {PRECISION};',
      { PRECISION: decimals },
    ),
    statement('console_set_font_color', 'setPrintColor({COLOR});', { COLOR: quoted }),
    ...commentRows(),
  ]);
}

export function defineCommonProceduresBlocksToJavaScript(): void {
  // Sharing `readFrom` with the variable blocks makes a parameter that holds words read just as
  // such a variable is.
  const rows = myBlockRows({
    define(name, parameters, body, hat) {
      // Parameters carry no types in JavaScript, so their identifiers are enough: two of them give
      // `name(a, b)`.
      const names = parameters.map(({ identifier }) => identifier).join(', ');
      // The definition is filed under the hat's id. The closing brace follows the body directly,
      // so the body has to bring its own last line break.
      JavaScript.addDefinition(hat.id, `function ${name}(${names}) {\n${body}}`, { name });
    },
    reporter: readFrom,
    falsehood: 'false',
    endOfStatement: ';',
  });
  defineGenerators(JavaScript, rows);
}
