/** What one pass over a workspace collects, for the frame that makes a program of it. */
import type { Blockly } from '../library';
import type { EditorVariable } from '../variables';

/** A variable that blocks need for themselves. Without a value it starts at 0. */
export interface DeveloperVariable {
  name: string;
  type?: string;
  initValue?: string;
}

export type HandlerKind = 'started' | 'system' | 'user' | 'auton' | 'driver';

/** The script under a hat, as a function. */
export interface Handler {
  kind: HandlerKind;
  block: Blockly.Block;
  /** A valid name that nothing else has. */
  name: string;
  /** Lines one level deep. */
  body: string;
  /** What the function is attached to: a device's event, or a message. */
  event?: string;
  argument?: string;
}

export interface Definition {
  text: string;
  /** A helper of the generators, which a view of the program may leave out. */
  isHelper: boolean;
}

export interface ProgramParts {
  workspace: Blockly.Workspace;
  variables: { name: string; variable: EditorVariable }[];
  developerVariables: DeveloperVariable[];
  definitions: Definition[];
  handlers: Handler[];
}
