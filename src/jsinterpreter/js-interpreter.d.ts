/** As much of the interpreter as its adapter uses; the package has no types. */
declare module 'js-interpreter' {
  type Value = number | string | boolean | undefined | null | ProgramObject;

  export interface ProgramObject {
    /**
     * `Sandbox` tells functions and lists from other objects by this text, 'Function' or 'Array'.
     */
    class: string;
    properties: Record<string, Value>;
  }

  export interface State {
    node: { type: string };
  }

  export default class Interpreter {
    static State: new (
      node: object,
      scope: unknown,
    ) => State;
    constructor(code: string);
    REGEXP_MODE: number;
    OBJECT_PROTO: ProgramObject;
    globalScope: unknown;
    globalObject: ProgramObject;
    /**
     * Before each step, `Sandbox` puts the stack of the script whose turn it is here, which is how
     * several scripts share one interpreter.
     */
    stateStack: State[];
    paused_: boolean;
    step(): boolean;
    parse_(code: string, sourceName: string): { type: string };
    createObjectProto(prototype: ProgramObject): ProgramObject;
    /**
     * The native gets a callback as its last argument, and the call has its result once that is
     * called.
     */
    createAsyncFunction(native: (...values: unknown[]) => void): ProgramObject;
    setProperty(owner: ProgramObject, name: string, value: Value): void;
  }
}
