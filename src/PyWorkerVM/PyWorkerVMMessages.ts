/** The main window's names for what travels between it and its Python worker. */
import type { PyWorkerHighlightState, PyWorkerPrintColorEnum } from '@pelmora/python-runtime';

export {
  InterpreterState as PyWorkerVMStateEnum,
  PyWorkerHighlightState,
  PyWorkerPrintColorEnum,
} from '@pelmora/python-runtime';

/** What a robot's module may say beside its requests. None of them is answered. */
export type ModuleMessage =
  | { command: 'StopProgram' }
  | { command: 'SetPrintConsoleColor'; color: PyWorkerPrintColorEnum }
  | { command: 'HighlightBlock'; block: string; state: PyWorkerHighlightState };

/** An arm names its error's class; the construction kit sends the whole failure. Empty when all went well. */
export type ErrorName = string | { name: string; message: string } | null;

export function failureRecord(failure: unknown): ErrorName {
  const { name, message } = failure instanceof Error ? failure : new Error(String(failure));
  return { name, message: message || name };
}

export type CommandReply =
  | { command: 'CommandResult'; uuid: unknown; completed: boolean; error_name: ErrorName }
  | {
      command: 'CommandResultWithValue';
      uuid: unknown;
      completed: boolean;
      error_name: ErrorName;
      value: unknown;
    };
