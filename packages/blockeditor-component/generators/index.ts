/** The generator objects of the three languages. */
import { Generator } from './generator';
import { cOrders, pythonOrders } from './orders';
import { cppWords, javaScriptWords, pythonWords } from './reservedWords';

export { escapeText, type Generator } from './generator';
export type { Order } from './orders';
export type { Handler, ProgramParts } from './program';

const likeC = { orders: cOrders, indent: '  ', comment: '//' };

/** Code that the product line puts around remote-control tasks and before the program. */
const lineCode = { RC_TASK_START: '', RC_TASK_STOP: '', DRIVETRAIN_CALIBRATE: '' };

/** Only here do sums and differences have orders of their own, so that a sum in a sum needs no parentheses. */
export const JavaScript = Object.assign(
  new Generator({ ...likeC, name: 'js', reservedWords: javaScriptWords }, [
    ['ADDITION', 'ADDITION'],
    ['MULTIPLICATION', 'MULTIPLICATION'],
  ]),
  cOrders,
);

export const CPP = Object.assign(
  new Generator({ ...likeC, name: 'cpp', reservedWords: cppWords }),
  cOrders,
  lineCode,
);

export const Python = Object.assign(
  new Generator({
    name: 'python',
    orders: pythonOrders,
    reservedWords: pythonWords,
    indent: '    ',
    comment: '#',
  }),
  pythonOrders,
  {
    ...lineCode,
    PASS: '    pass\n',
    /** Whether the program holds the generators' own helper functions. */
    SHOW_HIDDEN_FUNCTIONS: true,
    /** Whether every loop waits a moment in each round. */
    INCLUDE_LOOP_WAIT: true,
    /** Answers the statement that starts a main function; the program sets it for its product line. */
    addMainFunctions: (func: string, _index: number): string => `${func}()`,
  },
);
