/** The main window's names for what travels between it and its Python worker. */
export {
  InterpreterState as PyWorkerVMStateEnum,
  PyWorkerHighlightState,
  PyWorkerPrintColorEnum,
} from '@pelmora/python-runtime';

/** An arm names its error's class; the construction kit sends the whole failure. Empty when all went well. */
export type ErrorName = string | { name: string; message: string } | null;

export type CommandReply =
  | { command: 'CommandResult'; uuid: unknown; completed: boolean; error_name: ErrorName }
  | {
      command: 'CommandResultWithValue';
      uuid: unknown;
      completed: boolean;
      error_name: ErrorName;
      value: unknown;
    };
