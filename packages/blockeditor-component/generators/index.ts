/** The generator objects of the three languages. Settings stay in force until somebody writes them again. */
import { Generator, orders } from './generator';
import { cppWords, javaScriptWords, pythonWords } from './reservedWords';

export type { BlockToCode, Generator } from './generator';

export const JavaScript = Object.assign(new Generator('JavaScript', javaScriptWords), orders);

export const CPP = Object.assign(new Generator('CPP', cppWords), orders, {
  /** Code that the product line puts around remote-control tasks and before the program. */
  RC_TASK_START: '',
  RC_TASK_STOP: '',
  DRIVETRAIN_CALIBRATE: '',
});

export const Python = Object.assign(new Generator('Python', pythonWords), orders, {
  INDENT: '    ',
  PASS: '    pass\n',
  RC_TASK_START: '',
  RC_TASK_STOP: '',
  DRIVETRAIN_CALIBRATE: '',
  SHOW_HIDDEN_FUNCTIONS: true,
  /** Whether every loop waits a moment in each round. */
  INCLUDE_LOOP_WAIT: true,
  /** Answers the statement that starts a main function; the program sets it for its product line. */
  addMainFunctions: (func: string, _index: number): string => `${func}()`,
});
